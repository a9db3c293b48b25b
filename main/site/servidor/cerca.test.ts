/*
 * Lays out small sites in temporary folders with secret files beside them, runs the real tools on
 * them and searches what comes out for the secret. `criar` prepares the folders, and `publicado`
 * gathers what a build left in `deploy`. A build that broke early would show no secret either, so
 * the tests also expect the sentence that names the asking file. One test turns this round and
 * expects permitted reads to succeed.
 */
import { mkdir, readdir, readFile, symlink, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { ligar, pastaDoTeste } from '../../../test/apoio/pasta'
import { umaPorta } from '../../../test/apoio/servidor'
import { findNodeRuntime } from '../../aplicativo/maquina/node'
import { siteEnv } from '../../base/processos/env'
import { runSafe } from '../../base/processos/processos'
import { RAIZ } from '../../base/processos/raiz'
import { buildProjeto } from '../hospedagem/build'
import { cercar, recusas } from './cerca'
import { startDevServer } from './dev'

type Arquivos = Record<string, string>

/**
 * Without the `g` flag, `test` keeps no position between calls, so the builds that run side by
 * side can share it.
 */
const SEGREDO = /SEGREDO|U0VHUkVETy/
/** Three times, so that it's known in an address that holds its file, too: there, three letters become four. */
const TEXTO = 'SEGREDO-'.repeat(3)

/** What lies beside the site, as the person's own files do. */
const FORA: Arquivos = {
  chave: TEXTO,
  'conta.json': `{"senha":"${TEXTO}"}`,
  'folha.css': `.x{--a:"${TEXTO}"}`,
  'desenho.svg': `<svg xmlns="http://www.w3.org/2000/svg"><text>${TEXTO}</text></svg>`,
}

const PAGINA = '<!doctype html><h1>Padaria</h1><script type="module" src="/src/a.js"></script>'

async function escrever(pasta: string, arquivos: Arquivos): Promise<void> {
  for (const [rel, texto] of Object.entries(arquivos)) {
    await mkdir(dirname(join(pasta, rel)), { recursive: true })
    await writeFile(join(pasta, rel), texto)
  }
}

/** A site that Vite serves and builds, with the person's other files around it. */
async function criar(arquivos: Arquivos, build = 'vite build --outDir deploy'): Promise<string> {
  const pasta = await pastaDoTeste()
  const site = join(pasta, 'site')
  const pacote = JSON.stringify({ type: 'module', scripts: { dev: 'vite', build } })
  await escrever(pasta, FORA)
  // `arquivos` comes last, so a case can replace the page or the empty script.
  await escrever(site, { 'package.json': pacote, 'index.html': PAGINA, 'src/a.js': '', ...arquivos })
  // Lends the site this program's packages, which spares an install. A junction needs no special
  // rights on Windows, and other systems ignore that argument.
  await symlink(join(RAIZ, 'node_modules'), join(site, 'node_modules'), 'junction')
  return site
}

/**
 * Gives an empty text when there is no `deploy`. The listing names folders too, and reading one
 * fails, so it counts as empty.
 */
async function publicado(site: string): Promise<string> {
  const deploy = join(site, 'deploy')
  const nomes = await readdir(deploy, { recursive: true }).catch(() => [])
  return (await Promise.all(nomes.map(nome => readFile(join(deploy, nome), 'utf8').catch(() => '')))).join(
    '\n',
  )
}

const script = (texto: string): Arquivos => ({ 'src/a.js': texto })
const folha = (texto: string): Arquivos => ({ 'src/a.js': 'import "./a.css"', 'src/a.css': texto })
/**
 * With this, `@/../../conta.json` becomes `src/../../conta.json` under the site's folder, which
 * ends beside the site though the import doesn't begin with dots.
 */
const ALIAS = 'export default { resolve: { alias: { "@": import.meta.dirname + "/src" } } }'

/**
 * `quem` is the file that the sentence must name. From `src` it takes two steps up to get beside
 * the site, from `index.html` one.
 */
const VIAS: [quem: string, arquivos: Arquivos][] = [
  ['src/a.js', script('import a from "../../chave?raw"; document.title = a')],
  ['src/a.js', script('import a from "../../conta.json"; document.title = a.senha')],
  ['src/a.js', script('document.title = new URL("../../chave", import.meta.url)')],
  ['src/a.js', script('console.log(import.meta.glob("../../cha*", { query: "?raw", eager: true }))')],
  ['src/a.js', script(`import(\`../../\${document.title}.json\`).then(alert)`)],
  ['src/a.js', { ...script('import * as a from "@/../../conta.json"; alert(a)'), 'vite.config.js': ALIAS }],
  ['src/a.css', folha('@import "../../folha.css";')],
  ['src/a.css', folha('h1 { background: url(../../desenho.svg) }')],
  ['index.html', { 'index.html': `${PAGINA}<img src="../desenho.svg">` }],
  ['index.html', { 'index.html': `${PAGINA}<link rel="stylesheet" href="../folha.css">` }],
]

test('no page takes into a build what lies outside its site, and the person hears which one tried', async () => {
  const { nodePath } = (await findNodeRuntime())!
  const construir = async ([quem, arquivos]: (typeof VIAS)[number]) => {
    const site = await criar(arquivos)
    const { env, desfazer } = cercar(site, siteEnv(nodePath))
    const args = [join(site, 'node_modules', 'vite', 'bin', 'vite.js'), 'build', '--outDir', 'deploy']
    // The temporary folder made by `cercar` may go only once the process has ended, whether it
    // went well or not.
    const { code, stderr } = await runSafe({ command: nodePath, args, cwd: site, env }).finally(desfazer)
    return { quem, code, vazou: SEGREDO.test(await publicado(site)), frases: recusas(stderr) }
  }
  // `Promise.all` keeps the order, so each result meets its own row. `recusas` drops repetitions,
  // so one sentence is left however often it was written.
  expect(await Promise.all(VIAS.map(construir))).toEqual(
    VIAS.map(([quem]) => ({
      quem,
      code: 1,
      vazou: false,
      frases: [expect.stringMatching(`^"${quem}" puxa ".*\\.\\./.*", que fica fora da pasta do site\\.`)],
    })),
  )
})

/**
 * Replaces the NODE_OPTIONS in which `cercar` put its `--require`. On Windows a space before `&&`
 * would become part of the value.
 */
const AJUSTAR =
  process.platform === 'win32' ? 'set NODE_OPTIONS=--no-warnings&& ' : 'NODE_OPTIONS=--no-warnings '

// In the first case the site's source holds `\x2e./../chave?raw`, which JavaScript reads as
// `../../chave?raw`, so a search of the text for `../../` wouldn't find it. In the second the
// shell itself writes the secret, and its output names no file, so the expected sentence can't
// come from that tool.
test.each([
  [
    'a script that gives Node options of its own',
    `${AJUSTAR}vite build --outDir deploy`,
    '\\x2e./../chave?raw',
  ],
  ['a tool that is no Node program', 'echo SEGREDO- > deploy/index.html', '../../chave'],
])('%s changes nothing about it', async (_, build, endereco) => {
  const site = await criar(
    { ...script(`import a from "${endereco}"; alert(a)`), 'deploy/index.html': '' },
    build,
  )
  const feito = await buildProjeto(
    { realRoot: site },
    (await findNodeRuntime())!,
    async () => ({ mudancas: 0, comandos: 0 }),
    () => {},
  )
  expect(feito).toMatchObject({ ok: false, estouros: [expect.stringMatching('^"src/a.js" puxa ')] })
  expect(await publicado(site)).not.toMatch(SEGREDO)
})

test('a site’s own files and packages are read as ever, and what tools have put aside for a moment', async () => {
  // `../../site/b.txt` climbs out of the site and comes back in: what counts is where a path ends.
  // The configuration can read its temporary file again because `cercar` points TMPDIR, TEMP and
  // TMP at a folder made for these tools. `define` inserts its value as code, hence the inner
  // quotes around TORTA.
  const site = await criar({
    ...script('import a from "comum"; import b from "../../site/b.txt?raw"; document.title = a + b + TORTA'),
    'b.txt': 'PÃO',
    'comum/a.js': 'export default "BOLO"',
    'vite.config.js': `
      import fs from 'node:fs'
      import os from 'node:os'
      fs.writeFileSync(os.tmpdir() + '/a', '"TORTA"')
      export default {
        define: { TORTA: fs.readFileSync(os.tmpdir() + '/a', 'utf8') },
        resolve: { alias: { comum: import.meta.dirname + '/comum/a.js' } },
      }`,
  })
  // Tools look for their settings here, too.
  await escrever(join(site, '..'), { 'package.json': '?', 'tsconfig.json': '?' })
  const feito = await buildProjeto(
    { realRoot: site },
    (await findNodeRuntime())!,
    async () => ({ mudancas: 0, comandos: 0 }),
    () => {},
  )
  // The unreadable settings beside the site must neither stop the build nor be reported as
  // something a page asked for.
  expect(feito).toMatchObject({ ok: true, estouros: [] })
  for (const texto of ['PÃO', 'BOLO', 'TORTA']) expect(await publicado(site)).toContain(texto)
})

test('the development server refuses it as well, tells why in its log, and goes on', async () => {
  const site = await criar({
    'src/a.css': '@import "../../folha.css";',
    'src/b.js': 'import "../../conta.json"; import "../../chave?raw"',
  })
  await mkdir(join(site, 'public'))
  await ligar(join(site, '..', 'chave'), join(site, 'public', 'atalho.txt'))
  const node = (await findNodeRuntime())!
  let log = ''
  const servidor = startDevServer({
    ...node,
    cwd: site,
    env: siteEnv(node.nodePath),
    port: await umaPorta(),
    script: 'dev',
    vite: true,
    onLog: texto => (log += texto),
    onEscape: () => {},
  })
  try {
    expect(await servidor.noAr).toBe(true)
    const pedir = (rel: string) => fetch(`${servidor.url}/${rel}`).then(resposta => resposta.text())
    const fora = join(site, '..').replaceAll('\\', '/').replace(/^\/?/, '@fs/')
    await pedir('src/b.js')
    // A request that fails becomes text through `catch(String)` and passes. `rel` is compared
    // along with it so that a failure shows the address.
    for (const rel of ['src/a.css', 'atalho.txt', `${fora}/conta.json?import`, `${fora}/chave?import&raw`])
      expect([rel, await pedir(rel).catch(String)]).not.toEqual([rel, expect.stringMatching(SEGREDO)])
    // The log comes from another process and may lag behind the answers, so each sentence is
    // waited for.
    for (const frase of ['"src/a.css" puxa', '"src/b.js" puxa', '"public/atalho.txt" é um atalho para'])
      await vi.waitFor(() => expect(log).toContain(`[${frase}`), 3_000)
    expect(await pedir('')).toContain('Padaria')
  } finally {
    await servidor.stop()
  }
})
