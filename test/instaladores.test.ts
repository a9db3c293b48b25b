// What keeps an application that lacks a program from becoming an installer: scripts/check-package.mjs.
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { parse } from 'yaml'
import { resolveClaudeBinary } from '../main/aplicativo/maquina/claude'
import { findNodeRuntime } from '../main/aplicativo/maquina/node'
import { bashEmbarcado, gitEmbarcado } from '../main/base/processos/embarcados'
// @ts-expect-error: the commands of package.json are plain JavaScript
import { foreignLibraries, missing, missingPackages, trialPrograms } from '../scripts/check-package.mjs'
import { pastaDoTeste } from './apoio/pasta'

/**
 * Shared by both Windows entries; the two bytes that each of them appends tell the machines apart.
 */
const PE = `4d5a9000${'00'.repeat(308)}50450000`

/** How Node's program for each machine begins. */
const COMECOS = {
  'linux-x64': '7f454c4602010103000000000000000002003e00',
  'linux-arm64': '7f454c460201010300000000000000000200b700',
  'darwin-x64': 'cffaedfe07000001',
  'darwin-arm64': 'cffaedfe0c000001',
  'win32-x64': `${PE}6486`,
  'win32-arm64': `${PE}64aa`,
}

/**
 * Taken from the table, so a new entry there adds both a test run and a round to the loop inside
 * every run.
 */
type Maquina = keyof typeof COMECOS

/**
 * For example, "linux-x64" becomes missing(recursos, 'linux', 'x64').
 */
const faltamEm = (recursos: string, maquina: string): string[] => missing(recursos, ...maquina.split('-'))

async function por(recursos: string, caminhos: string[], maquina: Maquina): Promise<void> {
  for (const caminho of caminhos) {
    await mkdir(join(recursos, dirname(caminho)), { recursive: true })
    await writeFile(join(recursos, caminho), Buffer.from(COMECOS[maquina], 'hex'))
  }
}

test.each(Object.keys(COMECOS) as Maquina[])('for %s only programs that run there count', async maquina => {
  const recursos = await pastaDoTeste()
  // With the folder still empty, the check names everything that it wants for this machine; that
  // list then says which files to make.
  const todos = faltamEm(recursos, maquina)
  for (const feitos of Object.keys(COMECOS) as Maquina[]) {
    // Writes over the files of the round before, so the folder holds programs of a single machine
    // at a time.
    await por(recursos, todos, feitos)
    // Windows on ARM also runs x64 programs, by emulation; this does not hold the other way round.
    const servem = feitos === maquina || (maquina === 'win32-arm64' && feitos === 'win32-x64')
    expect(faltamEm(recursos, maquina), feitos).toEqual(servem ? [] : todos)
  }
})

// Compares two lists that are kept apart in the code: what the check demands, and what the
// application's own finders come up with. A path that is added to or changed in one of them must
// follow in the other.
test('an installer must have just what the application finds in it', async () => {
  const recursos = await pastaDoTeste()
  const daqui = `${process.platform}-${process.arch}` as Maquina
  const todos = faltamEm(recursos, daqui)
  await por(recursos, todos, daqui)
  const pacote = todos.find(caminho => caminho.includes('claude'))!
  await writeFile(join(recursos, dirname(pacote), 'package.json'), '{}')

  // Electron sets this property and plain Node does not. It is put back even if the test fails, so
  // that later code in this process does not look for programs here.
  Object.assign(process, { resourcesPath: recursos })
  onTestFinished(() => void Object.assign(process, { resourcesPath: undefined }))
  const node = await findNodeRuntime()
  // The script need not exist: its path just tells Node from which folder to search upwards for
  // packages.
  const claude = resolveClaudeBinary(createRequire(join(recursos, 'app/out/main/index.js')).resolve)
  const achados = [node?.nodePath, node?.npmCliPath, gitEmbarcado(), bashEmbarcado(), claude].filter(Boolean)
  // The image library's files aren't looked for by us: it finds them itself.
  const nossos = todos.filter(caminho => !caminho.includes('@img'))
  expect(achados.sort()).toEqual(nossos.map(caminho => join(recursos, caminho)).sort())
})

/** A Mac's program as it begins: its head, and a command for each library that it loads. */
function programaDeMac(...bibliotecas: string[]): Buffer {
  const comandos = bibliotecas.map(nome => {
    // A head of 24 bytes, then the name with a closing zero byte, filled up to a multiple of 8.
    // For "/usr/lib/libz.1.dylib", 21 characters, that is 24 + 24 = 48.
    const comando = Buffer.alloc(24 + Math.ceil((nome.length + 1) / 8) * 8)
    // Three numbers of four bytes each, at 0, 4 and 8; the second is the command's whole length
    // and the third is where its name begins.
    for (const [i, valor] of [0xc, comando.length, 24].entries()) comando.writeUInt32LE(valor, i * 4)
    comando.write(nome, 24)
    return comando
  })
  const comeco = Buffer.alloc(32)
  comeco.write('cffaedfe0c000001', 'hex')
  // Must equal the number of commands that follow, as it tells a reader how far to go.
  comeco.writeUInt32LE(comandos.length, 16)
  return Buffer.concat([comeco, ...comandos])
}

test('a git that only runs on the Mac where it was built is found out', async () => {
  const git = await pastaDoTeste()
  await mkdir(join(git, 'libexec'))
  // A foreign path in a plain text does not count, since the file is no program.
  await writeFile(join(git, 'LEIA.txt'), '/opt/homebrew/lib/libiconv.2.dylib')
  await writeFile(join(git, 'git'), programaDeMac('/usr/lib/libiconv.2.dylib', '/System/Library/CF'))
  expect(foreignLibraries(git)).toEqual([])
  const daqui = '/opt/homebrew/opt/libiconv/lib/libiconv.2.dylib'
  // Lies in a subfolder, so the search has to go down, and loads one library of the system next to
  // the foreign one, of which just the latter may be reported.
  await writeFile(join(git, 'libexec', 'git-remote-http'), programaDeMac('/usr/lib/libz.1.dylib', daqui))
  expect(foreignLibraries(git)).toEqual([daqui])
})

test('what takes the place of an outside host, an update or the page is built, but not packed', async () => {
  const { files } = parse(await readFile('electron-builder.yml', 'utf8')) as { files: string[] }
  const pastas = files.flatMap(padrao => /^(out\b[^*]*)\/\*\*$/.exec(padrao)?.[1] ?? [])
  // Guards the next line, which would also pass if no folder had been found at all. The last line
  // does the same for the search itself, and needs a finished build.
  expect(pastas).toContain('out/main')
  expect(pastas.flatMap(trialPrograms)).toEqual([])
  expect(trialPrograms('out')).toContain(join('out', 'ensaio', 'index.js'))
})

test('packages are taken for whole as npm installs them', () => {
  // Looks at this project's real node_modules, so they must have been installed for the machine
  // that runs the test.
  expect(missingPackages('node_modules', process.platform, process.arch)).toEqual([])
})
