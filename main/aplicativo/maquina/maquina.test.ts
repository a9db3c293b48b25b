/*
 * Checks how the application finds programs, measures its folders and sums up the machine's state.
 * Every test gets a fresh folder, fills it with small files through `por`, and points PATH, HOME
 * or the data folder there, so that the real search code runs over a made-up machine. The platform
 * and process.versions are changed to reach the branches of other systems. Modules that remember
 * an answer or a folder have to be reset and imported again, after which the data folder must be
 * set anew.
 */
import { chmod, mkdir, symlink, writeFile } from 'node:fs/promises'
import { dirname, join, relative } from 'node:path'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { comoNo } from '../../../test/apoio/sistema'
import { usarPastaDeDados } from '../../base/disco/dados'
import { findEditor } from './editor'
import { pesarPastas } from './espacoEmDisco'
import { findGit } from './git'
import { localizar } from './localizar'
import { estadoDaMaquina } from './maquina'
import { pastaDoApp } from './pastas'

let pasta = ''
vi.mock('electron', () => ({
  app: { getVersion: () => '1.2.3', isReady: () => false },
  safeStorage: {},
  session: { defaultSession: { getUserAgent: () => 'Mozilla/5.0 Chrome/156.0.0.0 Safari/537.36' } },
}))

beforeEach(async () => {
  pasta = await pastaDoTeste()
  usarPastaDeDados(join(pasta, 'dados'))
})
/**
 * process.versions can't simply be assigned, so the whole property is replaced and later put back
 * from this descriptor.
 */
const versions = Object.getOwnPropertyDescriptor(process, 'versions')!
afterEach(() => {
  vi.unstubAllEnvs()
  Object.defineProperty(process, 'versions', versions)
})

/** Has Mivo run over Electron, where it has no node of its own unless it carries one. */
const sobreElectron = () =>
  Object.defineProperty(process, 'versions', {
    ...versions,
    value: { ...versions.value, electron: '45.0.0' },
  })

async function por(rel: string, bytes = 1): Promise<string> {
  const arquivo = join(pasta, rel)
  await mkdir(dirname(arquivo), { recursive: true })
  // The mode makes each file count as a program. It applies when the file is created, so tests
  // that later write a script over it keep it executable.
  await writeFile(arquivo, 'x'.repeat(bytes), { mode: 0o755 })
  return arquivo
}

describe.skipIf(process.platform === 'win32')('programs', () => {
  /**
   * Folders that are searched on every Mac. At the end of the path, they don't hide a test's programs behind those of this
   * machine.
   */
  const DO_MAC = '/opt/homebrew/bin:/usr/local/bin'

  test('are found on the path, also where the system has no finder; a missing one is null', async () => {
    // Makes a folder with the program's name. Folders pass the check for execute permission too,
    // so it is isFile that turns this one down.
    await por('pasta/ferramenta/leia.txt')
    // A plain file without execute permission, which the search has to pass over.
    await chmod(await por('texto/ferramenta'), 0o644)
    await por('daqui/ferramenta')
    const programa = await por('a/ferramenta')
    await por('b/ferramenta')
    const daqui = relative('.', join(pasta, 'daqui'))
    const pastas = ['nada', 'pasta', 'texto', 'a', 'b'].map(nome => join(pasta, nome))
    // The empty entry and the relative folder come first but are skipped for not being absolute,
    // though the latter holds a program. Of the rest, `a` wins over `b` by order.
    vi.stubEnv('PATH', ['', daqui, ...pastas].join(':'))
    expect(await localizar('ferramenta')).toBe(programa)
    expect(await localizar('outra')).toBeNull()
  })

  test('on Windows are never the script of other systems that lies beside them', async () => {
    await por('VS Code/bin/code')
    const programa = await por('VS Code/bin/code.cmd')
    // Windows allows quotes around a folder in PATH, and the search takes them off. Left on, the
    // folder wouldn't count as absolute.
    vi.stubEnv('PATH', `"${dirname(programa)}"`)
    comoNo('win32')
    // The endings are tried in order, .exe, .com and then .cmd, which exists. The bare name isn't
    // tried on Windows.
    expect(await localizar('code')).toBe(programa)
  })

  /** Forgets what was found before, as at the start of a run. */
  const inicio = async () => {
    // node.ts keeps its first answer in a module variable, even a null one, so a new search needs
    // a new copy of the module.
    vi.resetModules()
    return (await import('./node')).findNodeRuntime
  }

  test('the machine’s node comes with the npm installed beside it, and is looked for once', async () => {
    sobreElectron()
    const nodePath = await por('sistema/bin/node')
    vi.stubEnv('PATH', dirname(nodePath))
    // From sistema/bin this is reached through ../lib/node_modules/npm, the third place that is
    // tried.
    const npmCliPath = await por('sistema/lib/node_modules/npm/bin/npm-cli.js')
    const findNodeRuntime = await inicio()
    expect(await findNodeRuntime()).toEqual({ nodePath, npmCliPath })
    // With an empty path a new search would find no node here, so the same answer shows that the
    // first was kept.
    vi.stubEnv('PATH', '')
    expect(await findNodeRuntime()).toEqual({ nodePath, npmCliPath })
  })

  test('npm is found wherever the command beside node leads', async () => {
    sobreElectron()
    const nodePath = await por('debian/bin/node')
    const npmCliPath = await por('debian/share/nodejs/npm/bin/npm-cli.js')
    // None of the usual places beside node fits this layout. The link's real path does, as it ends
    // in npm-cli.js.
    await symlink(npmCliPath, join(pasta, 'debian/bin/npm'))
    vi.stubEnv('PATH', dirname(nodePath))
    expect(await (await inicio())()).toEqual({ nodePath, npmCliPath })
  })

  test('the node that Mivo itself runs on needs no path', async () => {
    vi.stubEnv('PATH', '')
    // Needs an npm installed beside the node that runs the tests, since a node without one is
    // answered with null.
    expect(await (await inicio())()).toMatchObject({ nodePath: process.execPath })
  })

  test('a node without npm beside it counts as none, also when another has it', async () => {
    sobreElectron()
    await por('nu/bin/node')
    await por('completo/bin/node')
    await por('completo/lib/node_modules/npm/bin/npm-cli.js')
    // The search stops at the first node on the path, the one without npm, and doesn't go on to
    // the complete one.
    vi.stubEnv('PATH', `${join(pasta, 'nu/bin')}:${join(pasta, 'completo/bin')}`)
    expect(await (await inicio())()).toBeNull()
  })

  test('on macOS the terminal is asked for a node that only it knows', async () => {
    sobreElectron()
    const nodePath = await por('.nvm/v22/bin/node')
    const npmCliPath = await por('.nvm/v22/lib/node_modules/npm/bin/npm-cli.js')
    const terminal = await por('zsh')
    // Four lines, of which two look like the path of a node: /bin/node and nodePath. The last such
    // line is taken, so greetings before and after do no harm.
    const dizer = `echo bem-vinda; echo /bin/node; echo ${nodePath}; echo até logo`
    await writeFile(
      terminal,
      `#!/bin/sh\n[ "$1" = -ilc ] && [ "$2" = 'node -p process.execPath' ] && ${dizer}`,
    )
    vi.stubEnv('SHELL', terminal)
    // This node has no npm beside it, which is what makes the search turn to the terminal.
    vi.stubEnv('PATH', [dirname(await por('nu/node')), DO_MAC].join(':'))
    comoNo('linux')
    expect(await (await inicio())()).toBeNull()
    comoNo('darwin')
    // Imported anew, since the module above would go on answering null.
    expect(await (await inicio())()).toEqual({ nodePath, npmCliPath })
  })

  test('on macOS the git that every machine has stands for the one of the developer tools, or for none', async () => {
    const apple = { git: await por('usr/bin/git'), xcodeSelect: await por('xcode-select') }
    vi.stubEnv('PATH', [dirname(apple.git), DO_MAC].join(':'))
    comoNo('darwin')
    await writeFile(apple.xcodeSelect, `#!/bin/sh\necho ${pasta}/CommandLineTools`)
    // xcode-select names a folder, but no git lies in it yet, so its answer alone isn't enough.
    expect(await findGit(apple)).toBeNull()
    const git = await por('CommandLineTools/usr/bin/git')
    expect(await findGit(apple)).toBe(git)
    // With another path given as Apple's, the git found is an ordinary one and is returned without
    // asking xcode-select.
    expect(await findGit({ ...apple, git: '/outro/git' })).toBe(apple.git)
  })

  test('on macOS the code editor is found inside its application', async () => {
    vi.stubEnv('PATH', pasta)
    vi.stubEnv('HOME', pasta)
    const code = await por('Applications/Visual Studio Code.app/Contents/Resources/app/bin/code')
    expect(await findEditor()).toBe(code)
  })

  test('the node that the application carries goes before the machine’s', async () => {
    const nodePath = await por('recursos/node/bin/node')
    const npmCliPath = await por('recursos/node/bin/npm-runtime/npm/bin/npm-cli.js')
    Object.assign(process, { resourcesPath: join(pasta, 'recursos') })
    try {
      expect(await (await inicio())()).toEqual({ nodePath, npmCliPath })
    } finally {
      // Clearing the environment after each test doesn't reach this property, and later tests
      // would find the carried node.
      Object.assign(process, { resourcesPath: undefined })
    }
  })
})

test('disk use counts files of any depth, no links, and leaves out what is empty', async () => {
  // Spreads 100 files of 10 bytes over seven folders, 1,000 bytes in all.
  for (let i = 0; i < 100; i++) await por(`dados/projetos/site/${i % 7}/arquivo-${i}`, 10)
  await por('dados/uso/2025-01.jsonl', 50)
  // This folder isn't among those counted. Its 5,000 bytes would show up under `uso` if the links
  // below were followed.
  await por('dados/outra/grande', 5_000)
  await mkdir(join(pasta, 'dados/logos'))
  await symlink(join(pasta, 'dados/outra'), join(pasta, 'dados/uso/elo'), 'junction')
  // On Windows only administrators may link to files.
  if (process.platform !== 'win32')
    await symlink(join(pasta, 'dados/outra/grande'), join(pasta, 'dados/uso/elo-de-arquivo'))
  const contados: unknown[] = []
  const [pesos, osMesmos] = await Promise.all([
    pesarPastas(ateAgora => contados.push(ateAgora)),
    pesarPastas(() => expect.unreachable()),
  ])
  expect(contados.at(-1)).toBe(pesos)
  expect(osMesmos).toBe(pesos)
  expect(pesos).toEqual([
    { pasta: 'projetos', bytes: 1_000 },
    { pasta: 'uso', bytes: 50 },
  ])
  expect(pastaDoApp('projetos')).toBe(join(pasta, 'dados', 'projetos'))
  expect(pastaDoApp('logs')).toBeNull()
})

test('the diagnosis answers on a machine that has nothing', async () => {
  sobreElectron()
  vi.stubEnv('PATH', pasta)
  // Drops the node remembered by earlier tests. The new copy of dados knows no folder yet, so it
  // is set before the diagnosis runs.
  vi.resetModules()
  const dados = await import('../../base/disco/dados')
  dados.usarPastaDeDados(join(pasta, 'dados'))
  const { estadoDaMaquina } = await import('./maquina')
  const estado = await estadoDaMaquina('brave', { executavel: null, pasta: '/home/ana/.claude' })
  expect(estado).toMatchObject({
    versao: '1.2.3',
    casca: 'Electron 45.0.0',
    pastaDeDados: join(pasta, 'dados'),
  })
  expect(estado.transcritos).toBe(join('/home/ana/.claude', 'projects'))
  // The details of missing things are empty, except for the browser, whose chosen name is shown
  // even when it isn't installed.
  expect(estado.achados.map(({ nome, ok, detalhe }) => [nome, ok, detalhe])).toEqual([
    ['Claude Code', false, ''],
    ['git', false, ''],
    ['Node', false, ''],
    ['cofre do sistema', false, ''],
    ['navegador escolhido', false, 'brave'],
  ])
})

test('the diagnosis names what it found', async () => {
  // No file `claude` has to exist: a path that isn't null counts as found, and its last part is
  // shown. An empty browser name means the system's default, which passes without a look at the
  // installed ones.
  const { achados, casca } = await estadoDaMaquina('', { executavel: join(pasta, 'claude'), pasta })
  expect(casca).toBe('Chromium 156')
  expect(achados[0]).toMatchObject({ ok: true, detalhe: 'claude' })
  expect(achados[4]).toMatchObject({ ok: true, detalhe: 'padrão do sistema' })
})
