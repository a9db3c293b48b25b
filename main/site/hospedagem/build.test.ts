/*
 * Runs real production builds of throwaway sites through buildProjeto and checks the result, the
 * log and the files left in "deploy". Sites with a build script of their own come from criar and
 * go through construir, while finished pages are written by publicarProntas, which calls construir
 * with the type "estatico" and then lists what was published. The first tests cover budgets,
 * failures, the queue and the output folder. The later ones cover which files go to visitors, the
 * first page, changes during a build, and the rewriting of addresses so that a site works in a
 * subfolder of a host. Steps within a test share one site folder, so their order matters.
 */
import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { type Arquivos, escrever, ligar, pastaDoTeste } from '../../../test/apoio/pasta'
import { sitesDoTeste } from '../../../test/apoio/sitesDoTeste'
import { findNodeRuntime } from '../../aplicativo/maquina/node'
import { arquivosEm } from '../../base/disco/arvore'
import { existe } from '../../base/disco/caminhos'
import { anotarComando, type Versao } from '../projetos/mudancas'
import { buildProjeto } from './build'

const KB = 1_024

/** A site with this script for its build, which may call `escrever(name, bytes)`. */
async function criar(script: string | null, pacote: object = {}): Promise<string> {
  // The site is a subfolder, so a test can put a package.json of somebody else's in the folder
  // above it.
  const site = join(await pastaDoTeste(), 'site')
  // The folder "deploy" exists and is empty before the first build, so a script may write into it
  // or remove it without making it first.
  await mkdir(join(site, 'deploy'), { recursive: true })
  // Null leaves a site without any package.json, which is another case than an empty script: that
  // one runs, succeeds and writes nothing.
  if (script === null) return site
  await writeFile(
    join(site, 'package.json'),
    JSON.stringify({ scripts: { build: 'node build.mjs' }, ...pacote }),
  )
  const escrever = `
    import fs from 'node:fs'
    import { dirname } from 'node:path'
    const escrever = (nome, bytes = 1) => {
      fs.mkdirSync(dirname(nome), { recursive: true })
      fs.writeFileSync(nome, Buffer.alloc(bytes))
    }`
  // The helper is pasted in front of the script, so both are one module, and fs and dirname are
  // there for the script too. npm runs it in the site's folder, which is why the scripts use paths
  // such as "deploy/index.html".
  await writeFile(join(site, 'build.mjs'), `${escrever}\n${script}`)
  return site
}

/**
 * The same numbers before and after a build mean that nobody else touched the site. As `comandos`
 * is a number and not null, a build script may even write among the sources without causing a
 * second build.
 */
const PARADO: Versao = { mudancas: 0, comandos: 0 }

/**
 * Calls buildProjeto as the program would, and gathers all that it logs into one string. Without a
 * `versao` of the test's own, the site counts as unchanged during the build.
 */
async function construir(
  realRoot: string,
  site: { tipo?: 'estatico'; entrada?: string } = {},
  versao = async () => PARADO,
) {
  let log = ''
  const resultado = await buildProjeto(
    { realRoot, ...site },
    (await findNodeRuntime())!,
    versao,
    texto => (log += texto),
  )
  return { ...resultado, log }
}

test('a site may be as heavy as the budget, and each limit that it passes is told', async () => {
  // The page names "fotos/" only as a beginning, which is enough to hold both photos in it to the
  // limit for images. The picture of 500 KB that nothing names is over that limit, yet isn't
  // reported.
  const site = await criar(`
    const [mais = 0] = fs.existsSync('mais') ? [1] : []
    fs.writeFileSync('deploy/index.html', '<script>foto.src = "fotos/" + nome</script>'.padEnd(1024))
    escrever('deploy/a.js', ${200 * KB})
    escrever('deploy/partes/b.MJS', ${250 * KB} + mais)
    escrever('deploy/a.js.map', ${900 * KB})
    escrever('deploy/estilo.css', ${150 * KB} + 600 * mais)
    escrever('deploy/fotos/fachada.JPG', ${400 * KB} + 5000 * mais)
    escrever('deploy/fotos/balcao.webp', ${400 * KB})
    escrever('deploy/que-ninguem-ve.png', ${500 * KB})
    escrever('deploy/Thumbs.db', ${900 * KB})`)
  // A link in "deploy" to a big script outside it must not be weighed: the expected JS stays at
  // 200 + 250 = 450 KB, without these 900.
  await writeFile(join(site, 'grande.js'), Buffer.alloc(900 * KB))
  await ligar(join(site, 'grande.js'), join(site, 'deploy', 'atalho.js'))

  const cabe = await construir(site)
  // JS, CSS and both photos weigh exactly their limits here, so a limit itself still passes.
  expect(cabe).toMatchObject({ ok: true, estouros: [] })
  expect(cabe.peso).toMatchObject({ js: 450 * KB, css: 150 * KB, total: 2_801 * KB })
  expect(cabe.log).toMatch(
    /^\n\[build de produção\]\n.+\n\[peso\] js 450 KB · css 150 KB · total 2801 KB\n$/s,
  )

  // The script looks for this file and then writes a little more: one byte of JS, 600 bytes of CSS
  // and 5000 bytes of image.
  await writeFile(join(site, 'mais'), '')
  const passa = await construir(site)
  // The comparison is made in bytes and the message is rounded, so one byte too many reads as 450
  // KB of 450. The others come to about 150.6 and 404.9 KB, told as 151 and 405.
  const estouros = [
    'JS em 450 KB (teto 450 KB)',
    'CSS em 151 KB (teto 150 KB)',
    'imagem fachada.JPG em 405 KB (teto 400 KB)',
  ]
  expect(passa).toMatchObject({ ok: false, estouros })
  expect(passa.log).toContain(`\n[orçamento estourado]\n  ${estouros.join('\n  ')}\n`)
})

test('the viewer of a 3D model comes after the page, and isn’t counted against its budget; all other scripts are', async () => {
  const comVisor = (aoRolar: string) =>
    criar(`
      escrever('deploy/modelos/cadeira/textures/tecido.png', ${900 * KB})
      fs.writeFileSync('deploy/modelos/cadeira/cadeira.gltf', '{"uri":"textures/tecido.png"}')
      fs.writeFileSync('deploy/index.html', '<script type="module" src="/a.js"></script>')
      fs.writeFileSync('deploy/a.js', ${JSON.stringify(aoRolar)})
      const visor = 'customElements.define("model-viewer",V);new URL("./draco.js",import.meta.url)'
      fs.writeFileSync('deploy/visor-Bx1.js', visor.padEnd(${900 * KB}))
      for (const nome of ['draco', 'mapa']) escrever('deploy/' + nome + '.js', ${440 * KB})`)
  // A dynamic import inside a listener loads the viewer only after the page, in contrast to the
  // static import tried below.
  const depois = 'addEventListener("scroll",()=>import("./visor-Bx1.js"))'
  // Only "mapa.js" with its 440 KB and this short script count. The viewer's 900 KB stay out, and
  // so does "draco.js", which only the viewer names. The texture of 900 KB in the model's folder
  // isn't reported as too heavy an image either.
  expect(await construir(await comVisor(depois))).toMatchObject({
    ok: true,
    peso: { js: 440 * KB + depois.length },
  })
  // Once the page's own script asks for "draco.js", that file counts again: 440 + 440 = 880 KB.
  // With a static import the viewer is part of the page, and all three count: 900 + 440 + 440 =
  // 1780 KB.
  for (const [aoRolar, kb] of [
    [`${depois};import("./draco.js")`, 880],
    ['import"./visor-Bx1.js"', 1780],
  ] as const)
    expect((await construir(await comVisor(aoRolar))).estouros).toEqual([`JS em ${kb} KB (teto 450 KB)`])
})

// The first case has an empty list of reasons and yet must fail: construir takes any list that
// isn't null for a failure, even an empty one. No reason is logged then, so the case gives its own
// end of the log, which is the script's error without its colour codes.
test.each<[string, string | null, string[], string?]>([
  [
    'the script fails, and told why after much else',
    `console.log('x'.repeat(3e6)); console.error('\\u001b[31mfalta a logo\\u001b[0m'); process.exitCode = 2`,
    [],
    'falta a logo\n',
  ],
  ['it leaves nothing', '', ['o build não deixou nenhum arquivo na pasta "deploy"']],
  [
    'it takes the folder away',
    `fs.rmdirSync('deploy')`,
    ['o build não deixou nenhum arquivo na pasta "deploy"'],
  ],
  [
    'there is no script, but one in a folder above',
    null,
    ['o site não tem um script de build. peça um ao agente'],
  ],
])('a build has not passed when %s', async (_, script, estouros, fim = `[${estouros[0]}]\n`) => {
  const site = await criar(script)
  // Run from the folder above, this would leave a page in the site's "deploy" and the build would
  // seem to pass. That is what npm would do for a site without a package, so temBuild has to stop
  // it first.
  const build = `node -e "fs.writeFileSync('site/deploy/index.html', 'alheio')"`
  await writeFile(join(site, '..', 'package.json'), JSON.stringify({ scripts: { build } }))
  const { log, ...resultado } = await construir(site)
  expect(resultado).toMatchObject({ ok: false, estouros, peso: null })
  expect(log.endsWith(fim)).toBe(true)
  // The script prints three million characters, but the log keeps only the last 4000 of the
  // output, besides its own few lines.
  expect(log.length).toBeLessThan(5_000)
})

test('of two builds of a site that never ran the second waits, and its packages are installed once', async () => {
  // The script writes "de " at its start and "ate " 200 ms later, so builds that overlap would
  // leave "de de ate ate ". The import fails unless the package is installed. It comes from a
  // folder of the site, so no registry is needed for it.
  const site = await criar(
    `fs.appendFileSync('passos', 'de ')
     await import('vitrine')
     setTimeout(() => { escrever('deploy/index.html'); fs.appendFileSync('passos', 'ate ') }, 200)`,
    { dependencies: { vitrine: 'file:vitrine' } },
  )
  await escrever(site, {
    'vitrine/package.json': '{"name":"vitrine","version":"1.0.0","main":"index.js"}',
    'vitrine/index.js': '',
  })
  const [um, outro] = await Promise.all([construir(site), construir(site)])
  expect([um.ok, outro.ok]).toEqual([true, true])
  // Two pairs also show that neither build was repeated, though each one changes "passos" among
  // the sources.
  expect(await readFile(join(site, 'passos'), 'utf8')).toBe('de ate de ate ')
  expect(um.log).toContain('[dependências prontas]')
  expect(outro.log).not.toContain('[dependências prontas]')
})

test('a build that leaves the site elsewhere takes the place of the one before', async () => {
  const site = await criar(`escrever('dist/index.html', 7)`)
  // An old page without an index.html beside it. foiPara sees that "deploy" has no fresh
  // index.html while "dist" has one, and copiarSite empties "deploy" before it copies, so this
  // page must vanish.
  await writeFile(join(site, 'deploy', 'velha.html'), 'antes')
  expect(await construir(site)).toMatchObject({ ok: true, peso: { total: 7 } })
  expect(await readdir(join(site, 'deploy'))).toEqual(['index.html'])
})

/** Publishes a site of finished pages. Answers what visitors get, and what the log says. */
async function publicarProntas(arquivos: Arquivos, entrada?: string) {
  const site = join(await pastaDoTeste(), 'site')
  await escrever(site, arquivos)
  const build = await construir(site, { tipo: 'estatico', entrada })
  const deploy = join(site, 'deploy')
  // A refused site may have no "deploy" at all, as nothing is copied then. It answers an empty
  // list instead of failing.
  const vao = (await existe(deploy)) ? await arquivosEm(deploy, []) : []
  return { ...build, vao: vao.sort(), ler: (rel: string) => readFile(join(deploy, rel), 'utf8') }
}

const PAGINA = '<style></style><h1>Padaria</h1>'

const vazios = (...nomes: string[]) => Object.fromEntries(nomes.map(nome => [nome, '']))

test('finished pages go with all that they need, and without what visitors mustn’t see', async () => {
  // What must be published, each by another way of naming. The encoded link is decoded to
  // "cardápio (2).pdf", the film's subtitles name "cena.jpg", and "dados/seg.json", itself found
  // through a script, leads on to "pratos/seg.webp". 'slide' + i + '.jpg' finds "slide1.jpg" by
  // what comes before its number, and 'bolo' finds "bolo.jpg" because the script asks for that
  // extension elsewhere.
  const vao = {
    'index.html': `${PAGINA}<a href="card%C3%A1pio%20(2).pdf">Cardápio</a> <b>docs/</b> "docs/"
      <a href="contratos/">Contratos</a><form action="envia.php"></form><img src="img/fachada.jpg">
      <model-viewer src="modelos/vaso/vaso.gltf"></model-viewer><video><track src="filme.vtt"></video>`,
    ...vazios('cardápio (2).pdf', 'contratos/index.html', 'img/fachada.jpg'),
    'modelos/vaso/vaso.gltf':
      '{"buffers":[{"uri":"vaso.bin"}],"images":[{"uri":"cores\\/azul%20claro.png"}]}',
    ...vazios('modelos/vaso/vaso.bin', 'modelos/vaso/cores/azul claro.png', 'modelos/vaso/CREDITO.md'),
    'filme.vtt': 'WEBVTT\n\n00:00.000 --> 00:01.000\ncena.jpg#xywh=0,0,9,9',
    ...vazios('cena.jpg'),
    'js/a.js': `fetch('dados/' + dia + '.json'); foto.src = 'slide' + i + '.jpg'; abrir('bolo')
      const prefixo = "vistas"; ver(prefixo + "/{z}/{x}.webp"); const tag = 'docs'; tecla(loja.key)`,
    'dados/seg.json': '{"foto":"pratos/seg.webp"}',
    ...vazios('pratos/seg.webp', 'dados/ter.txt', 'slide1.jpg', 'bolo.jpg', 'vistas/1/2.webp'),
    'envia.php': `<?php require 'inc/config.php'; include 'inc/topo.inc'; include 'partes/' . $p . '.php';`,
    'inc/config.php': '<?php $senha = 1;',
    ...vazios('inc/topo.inc', 'partes/um.php'),
    'robots.txt': 'Disallow: /clientes.csv',
    ...vazios('.htaccess', 'LICENSE', 'favicon.ico'),
  }
  // What must stay, though much of it seems to be named. The link to "contratos/" gives away only
  // the page in it, and 'docs' as a mere word gives no .docx. `loja.key` in a script is a property
  // and not a file, and naming "dados/" doesn't give away keys, databases or backups in it. The
  // names in "enviar.js" don't count, since no page leads to that script.
  const ficam = {
    ...vazios('contrato.pdf', 'senhas.txt', 'clientes.csv', 'fotos/fachada.jpg', 'festa.mp4', 'velho.php'),
    ...vazios('docs/proposta.docx', 'contratos/ana.pdf', 'vistas/notas.txt', 'loja.key', 'dados/.env'),
    ...vazios('dados/loja.sqlite', 'dados/seg.json.bak', 'dados/chave.pem'),
    'enviar.js': `const fs = require('fs'); ftp('senha', 'docs/', 'contrato.pdf')`,
  }
  const nossos = vazios('.env', '.mcp.json', 'CLAUDE.md', '.claude/a.md', 'deploy/velha.html')
  // The page is finished all the same: this build is only its author's.
  const pacote = { 'package.json': '{"scripts":{"build":"gulp"}}' }
  const publicado = await publicarProntas({ ...vao, ...ficam, ...nossos, ...pacote })
  expect(publicado).toMatchObject({ ok: true, vao: Object.keys(vao).sort() })
  // The log names five files and counts the others, so five names and "e mais 9" stand for 14.
  expect(publicado.log).toMatch(
    /\[fora da publicação, porque nada no site os cita: (?:[^,]+, ){4}[^,]+ e mais 9\]\n/,
  )
})

// The include is found like any other name, but a file .inc with PHP in it would be sent to
// visitors as text. copiarProntas answers with the reason before it copies anything.
test('a host would show the code of some programs: their site isn’t published', async () => {
  const { ok, estouros } = await publicarProntas({
    'index.html': `${PAGINA}<a href="a.php">`,
    'a.php': '<?php include("config.inc");',
    'config.inc': '<?php $senha = 1;',
  })
  expect({ ok, estouros }).toEqual({ ok: false, estouros: [expect.stringContaining('"config.inc"')] })
})

// The last column is what the added index.html must contain. A page in the root can be given as it
// is, but one in a folder is reached by a redirect with its address encoded, "loja%201/a.html".
// Null means that no index.html may be added, because index.php already answers as the first page.
test.each<[string, string | undefined, string[], string | null]>([
  ['another name', 'inicio.html', ['inicio.html', 'contato.html'], PAGINA],
  ['a name of old systems, which nobody has told', undefined, ['index.htm'], PAGINA],
  ['a place in a folder', 'loja 1/a.html', ['loja 1/a.html'], 'url=loja%201/a.html"'],
  ['a program before it', 'inicio.html', ['inicio.html', 'index.php'], null],
])('visitors find the first page of a site that has %s', async (_, entrada, nomes, primeira) => {
  const { vao, ler } = await publicarProntas(Object.fromEntries(nomes.map(nome => [nome, PAGINA])), entrada)
  expect(vao).toEqual([...nomes, ...(primeira ? ['index.html'] : [])].sort())
  if (primeira) expect(await ler('index.html')).toContain(primeira)
})

test('a build sees one state of the site: it is made anew when the site changes meanwhile, and refused if that goes on', async () => {
  // It has copied one page when the site changes, and the other one after that.
  const site = await criar(`
    escrever('deploy/index.html')
    fs.copyFileSync('um.html', 'deploy/um.html')
    fs.writeFileSync('deploy/metade', '')
    while (!fs.existsSync('deploy/siga')) Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 10)
    fs.copyFileSync('dois.html', 'deploy/dois.html')
    fs.rmSync('deploy/metade')`)
  // Writes the same text into both sources, so two different texts in the built pages show that
  // the build mixed two states.
  const por = (texto: string) =>
    Promise.all(['um.html', 'dois.html'].map(nome => writeFile(join(site, nome), texto)))
  let trabalha = false
  const sites = sitesDoTeste(() => ({ realRoot: site }), { agenteTrabalha: () => trabalha })
  // Does a step while the script stands between its two copies: "metade" tells that the first is
  // done, and "siga" lets the script go on. Both lie in "deploy", which the comparison of the
  // sources skips, so these signals themselves don't count as a change.
  const noMeio = async (passo: () => Promise<unknown>) => {
    await vi.waitUntil(() => existe(join(site, 'deploy/metade')), { timeout: 60_000 })
    await passo()
    await writeFile(join(site, 'deploy/siga'), '')
  }
  const construirEnquanto = async (passo: () => Promise<unknown>) => {
    // Left from an earlier round, "siga" would let the script run through without waiting. Within
    // one round it stays, so a second build doesn't wait for a step that won't come again.
    await rm(join(site, 'deploy/siga'), { force: true })
    const [{ ok, log }] = await Promise.all([construir(site, {}, () => sites.versao('loja')), noMeio(passo)])
    const lidas = ['um.html', 'dois.html'].map(nome => readFile(join(site, 'deploy', nome), 'utf8'))
    return { ok, paginas: await Promise.all(lidas), deNovo: log.includes('construindo de novo') }
  }

  await por('antes')
  const depois = { ok: true, paginas: ['depois', 'depois'], deNovo: true }
  // The change is noted by `sites.mudar`, so the numbers of the version differ and the first
  // result, "antes" and "depois", is thrown away.
  expect(await construirEnquanto(() => sites.mudar('loja', () => por('depois')))).toEqual(depois)
  // A command of the agent's that began before the build and ends after it.
  trabalha = true
  const doAgente = { ...depois, paginas: ['do agente', 'do agente'] }
  // These files are written without `sites.mudar`. The change shows only in the files' marks,
  // which count because the agent is at work.
  expect(await construirEnquanto(() => por('do agente'))).toEqual(doAgente)
  // A command that runs during the build but changes no file costs no second build: equal marks
  // are enough.
  expect(await construirEnquanto(async () => anotarComando(site)())).toEqual({ ...doAgente, deNovo: false })

  // The number rises with each call, so the first attempt sees 0 and 1, the second 2 and 3, and
  // both are refused. "siga" is still there from the round before, or the script would wait until
  // its time limit.
  let mudancas = 0
  const sempreOutra = async () => ({ ...PARADO, mudancas: mudancas++ })
  expect(await construir(site, {}, sempreOutra)).toMatchObject({
    ok: false,
    estouros: [expect.stringContaining('o site mudou')],
  })
})

test('an exported site of Next goes with the texts that its links ask for', async () => {
  const vao = ['_next/a.js', 'index.html', 'index.txt', 'sobre/__next._tree.txt']
  const { vao: foram } = await publicarProntas({ ...vazios(...vao, 'senhas.txt'), 'index.html': PAGINA })
  expect(foram).toEqual(vao)
})

/**
 * Names the same targets in different ways: from the root, with and without an extension, with a
 * fragment, in a style element and in a style attribute. Only "contato" is relative, so its target
 * depends on the page's folder.
 */
const PAGINA_NA_RAIZ =
  '<head><link href="/estilo.css"><style>p { background: url(/g.webp) }</style></head><body style="background: url(/g.webp)"><a href="/">1</a><a href="/sobre#a">2</a><a href="contato">3</a><img src="/img/a.webp"></body>'

/** What a page or a sheet of the built site names, when a host shows it at "/loja/". */
const nomeados = (texto: string, rel: string) =>
  Array.from(
    texto.matchAll(/(?:href="|src="|url\()([^")]+)/g),
    ([, um]) => new URL(um!, `http://host.test/loja/${rel}`).pathname,
  )

test('finished pages find the site’s files in whatever folder of a host they lie', async () => {
  // Two pages share the name "contato.html", so a wrong choice of folder shows. The rule in
  // .htaccess only redirects to a full address, and mustn't keep the pages from being changed.
  const paginas = ['index.html', 'sobre.html', 'contato.html', 'blog/contato.html', '404.html']
  const { ler } = await publicarProntas({
    ...Object.fromEntries(paginas.map(rel => [rel, PAGINA_NA_RAIZ])),
    'blog/estilo.css': 'a { background: url(/img/a.webp) } b { background: url(/outro-sistema/b.webp) }',
    '.htaccess': 'RewriteRule (.*) https://padaria.example/$1 [R=301,L]',
    ...vazios('estilo.css', 'g.webp', 'img/a.webp'),
  })
  // The addresses are resolved as a browser would for a site at "/loja/". One that still began at
  // the root would come out without that folder and fail the comparison.
  const daqui = (...rels: string[]) => rels.map(rel => `/loja/${rel}`)
  const nomeadosEm = async (rel: string) => nomeados(await ler(rel), rel)
  const comuns = ['estilo.css', 'g.webp', 'g.webp', '', 'sobre.html']
  expect(await nomeadosEm('index.html')).toEqual(daqui(...comuns, 'contato.html', 'img/a.webp'))
  expect(await nomeadosEm('blog/contato.html')).toEqual(daqui(...comuns, 'blog/contato.html', 'img/a.webp'))
  // No file of the site lies at "/outro-sistema/b.webp", so that address belongs to something else
  // on the host and stays.
  expect(await nomeadosEm('blog/estilo.css')).toEqual([...daqui('img/a.webp'), '/outro-sistema/b.webp'])
  // A host shows this page at whatever address was missing, where a relative address would begin
  // in an unknown folder. It keeps those from the root.
  expect(await ler('404.html')).toBe(PAGINA_NA_RAIZ)
})

const MENU = '<a href="/sobre.html">Sobre</a><img src="/img/a.webp">'
/**
 * Compares the attribute as it is written with the path of the page. A link made relative would no
 * longer equal it, and the mark would be lost.
 */
const MARCA = "for (const a of links) if (a.getAttribute('href') === location.pathname) a.className = 'aqui'"

// In each case a shorter address would break something. A changed sheet, for instance, no longer
// fits its `integrity`, and browsers refuse it. The third column names the file to compare when it
// isn't index.html.
test.each<[string, Arquivos, string?]>([
  ['the host shows a page at other addresses', { '.htaccess': 'RewriteRule . /index.html' }],
  ['so it does with one about errors', { '.htaccess': 'ErrorDocument 404 /erro.html' }],
  ['a script does', { 'a.js': 'addEventListener("popstate", mostrar)' }],
  ['a script puts the menu into all pages', { 'index.html': MENU }],
  [
    'a script looks for the link to this page',
    { 'a.js': MARCA, 'index.html': '<body><a href="/sobre.html">' },
  ],
  ['a style does', { 'a.css': 'a[href="/"] { color: red }', 'index.html': '<body><a href="/">' }],
  ['a style sheet uses the variable', { 'index.html': '<body style="--foto: url(/img/a.webp)">' }],
  [
    'a page has the style sheet’s fingerprint',
    {
      'index.html': '<link href="a.css" integrity="sha256-x">',
      'a.css': 'a { background: url(/img/a.webp) }',
    },
    'a.css',
  ],
])('an address stays as it is when %s', async (_, arquivos, rel = 'index.html') => {
  // The files of the case come last, so an index.html of its own replaces the one with the menu.
  const site = { ...vazios('sobre.html', 'img/a.webp'), 'index.html': `<body>${MENU}`, ...arquivos }
  expect(await (await publicarProntas(site)).ler(rel)).toBe(site[rel as keyof typeof site])
})

/** Answers what Vite's build of the site is asked for. `feito` is what it leaves. */
async function construirComVite(fontes: Arquivos, feito: Arquivos = { 'index.html': '' }, pacote = {}) {
  // The script only stands in for Vite: "vite build" are mere arguments to it, but they make the
  // command look like Vite's. They are the arguments 2 and 3 of the process, so slice(4) leaves
  // what buildProjeto has added, and "opcoes" keeps it.
  const site = await criar(
    `for (const [nome, texto] of Object.entries(${JSON.stringify(feito)})) {
      escrever('deploy/' + nome)
      fs.writeFileSync('deploy/' + nome, texto)
    }
    fs.writeFileSync('deploy/opcoes', process.argv.slice(4).join())`,
    { scripts: { build: 'node build.mjs vite build' }, ...pacote },
  )
  await escrever(site, { 'index.html': '', ...fontes })
  await construir(site)
  return (rel: string) => readFile(join(site, 'deploy', rel), 'utf8')
}

test('so do pages that Vite builds, but for what has no place of its own', async () => {
  const ler = await construirComVite(
    { 'sobre/index.html': '' },
    {
      'a.css': '',
      'sobre/index.html': '<body style="--f: url(../a.css)"><link href="../a.css"><a href="/">',
      '404.html': '<body><link href="./a.css"><a href="/">',
    },
  )
  expect(await ler('opcoes')).toBe('--base=./')
  // Vite's own relative link stays, and the link to the root becomes "../". The address in the
  // variable goes the other way, to "/a.css", because a style sheet that uses it may lie in
  // another folder.
  expect(await ler('sobre/index.html')).toBe(
    '<body style="--f: url(/a.css)"><link href="../a.css"><a href="../">',
  )
  // Here the relative address that Vite made is turned back into one from the root, since this
  // page may be shown at any depth.
  expect(await ler('404.html')).toBe('<body><link href="/a.css"><a href="/">')
})

// Sites for which a relative base would be wrong or has been decided already. With "./" as its
// base, for example, a script that asks for BASE_URL in a page of folder "a" would look in "a/"
// instead of the root.
test.each<[string, Arquivos, object?]>([
  [
    'has routes',
    { 'rotas/package.json': '{"name":"preact-iso","version":"1.0.0"}' },
    { 'preact-iso': 'file:rotas' },
  ],
  ['has routes of its own', { 'src/a.js': 'onpopstate = mostrar' }],
  ['is shown by its host at any address', { 'public/_redirects': '/* /index.html 200' }],
  ['has chosen its base', { 'vite.config.js': 'export default { base: "/loja/" }' }],
  ['has chosen it in a page', { 'index.html': '<base href="/">' }],
  ['asks for its base in a folder', { 'a/index.html': '', 'src/a.ts': 'fetch(import.meta.env.BASE_URL)' }],
])('Vite builds a site as ever that %s', async (_, fontes, dependencies = {}) => {
  const ler = await construirComVite(fontes, { 'index.html': '<body><a href="/">' }, { dependencies })
  // Empty means that the build got no option at all, and the next line shows that its pages aren't
  // rewritten afterwards either. Both depend on the same answer of aceitaBase.
  expect(await ler('opcoes')).toBe('')
  expect(await ler('index.html')).toBe('<body><a href="/">')
})
