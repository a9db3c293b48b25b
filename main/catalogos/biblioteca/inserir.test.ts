/*
 * Puts pieces into a site that lies in a folder of the test's own, then reads the files back and
 * compares them. `por` writes the page and sheets that a case begins with, one of the `inserir`
 * functions changes them, and `ler` shows what is on disk afterwards. `site` is shared by the
 * tests and made anew before each. Insertions are awaited one after the other, because the later
 * one has to find the page and sheet as the earlier one left them.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { ligar, pastaDoTeste } from '../../../test/apoio/pasta'
import { usarPastaDeDados } from '../../base/disco/dados'
import { OUTRO_CODIGO } from '../../site/editor/arquivoDaPagina'
import { lerPagina, todosEm } from '../../site/editor/leitura'
import type { ProjectRecord } from '../../site/projetos/projeto'
import { scaffoldProject } from '../../site/scaffold/scaffold'
import { type AssetEmbutido, TODOS } from './blocos'
import { inserirEmbutido, inserirMarkup, inserirSalvo } from './inserir'
import { salvos } from './kitsEBlocos'
import { salvarSecao } from './salvarSecao'

let site: ProjectRecord
// The record has neither `entrada` nor `id`. Without the first, pieces go into index.html. Without
// the second, a saved section that names no `site` counts as this site's own, since both are
// undefined, and its `arquivos` are passed over.
beforeEach(async () => {
  site = { realRoot: join(await pastaDoTeste(), 'site'), tipo: 'estatico' } as ProjectRecord
  await mkdir(site.realRoot)
})

/**
 * Folders on the way are made as needed. A Buffer goes to disk byte by byte, which lets a test
 * write a page that isn't UTF-8.
 */
async function por(rel: string, texto: string | Buffer) {
  const lugar = join(site.realRoot, rel)
  await mkdir(dirname(lugar), { recursive: true })
  await writeFile(lugar, texto)
}
/**
 * A file that can't be read gives null, so a test can also state that none was written.
 */
const ler = (rel: string) => readFile(join(site.realRoot, rel), 'utf8').catch(() => null)

const PECA = '<section>peça</section>'
/** A page, and what it becomes or why nothing is put into it. */
test.each([
  ['the last of two mains', '<main>1</main><main>2\n</main>', `<main>1</main><main>2\n${PECA}\n  </main>`],
  ['a main in capitals', '<MAIN>1</MAIN><footer>3</footer>', `<MAIN>1${PECA}\n  </MAIN><footer>3</footer>`],
  ['a main in a comment', '<div>1</div><!-- </main> -->', `<div>1</div>\n${PECA}<!-- </main> -->`],
  [
    'no main',
    '<header>1</header><section>2</section><footer>3</footer>',
    `<header>1</header><section>2</section>\n${PECA}<footer>3</footer>`,
  ],
  [
    'all in one box',
    '<div><section>1</section><section>2</section><nav>3</nav></div>',
    `<div><section>1</section><section>2</section>\n${PECA}<nav>3</nav></div>`,
  ],
  ['nothing but its frame', '<header>1</header><nav>2</nav><footer>3</footer>', 'o arquivo não tem <main>'],
  ['other line ends', '<main>\r\n</main>', `<main>\r\n${PECA}\r\n  </main>`],
])('a page with %s', async (_, html, esperado) => {
  await por('index.html', html)
  // A refusal is compared by its reason, so one column of the table serves for changed pages and
  // for refused ones. The page with only header, menu and footer is refused because `noFim` finds
  // no section to put the piece after.
  const posto = await inserirMarkup(site, PECA)
  expect(posto.ok ? await ler('index.html') : posto.motivo).toBe(esperado)
})

// The preparations are functions because the table is built when the file loads, before
// `beforeEach` has given `site` a folder.
test.each([
  [
    'is missing',
    () => undefined,
    'não achei o index.html na raiz do site; crie a página antes de inserir a peça',
  ],
  [
    'is in an old encoding',
    () => por('index.html', Buffer.from('<main>\xe9</main>', 'latin1')),
    OUTRO_CODIGO,
  ],
  [
    'lies elsewhere',
    async () => ligar(join(await pastaDoTeste(), 'index.html'), join(site.realRoot, 'index.html')),
    'o index.html deste site não está onde eu esperava — confira a pasta do projeto',
  ],
])('says why a page that %s stays as it is', async (_, preparar, motivo) => {
  await preparar()
  // The third argument offers styles. They are asked for only after the page has taken the piece,
  // so a refusal must not leave a sheet behind.
  expect(await inserirMarkup(site, PECA, () => '.a {}')).toEqual({ ok: false, motivo })
  expect(await ler('src/style.css')).toBeNull()
})

test('a page that begins under another name gets the piece, in line ends of its own', async () => {
  await por('inicio.html', '<main>\r\n</main>')
  // The piece's own \r\n becomes \n before it goes in. Otherwise a change to the page's line ends
  // could double the \r.
  await inserirMarkup({ ...site, entrada: 'inicio.html' }, '<p>\r\n1</p>')
  expect(await ler('inicio.html')).toBe('<main>\r\n<p>\r\n1</p>\r\n  </main>')
})

/**
 * The first line of the styles is the mark by which `inserirEmbutido` sees that a sheet has them
 * already. The cast is enough because it reads nothing of a block but `markup` and `css`.
 */
const bloco = (markup: string) =>
  ({ markup, css: '/* Mivo: peça */\n.peca {\n  color: red;\n}\n' }) as AssetEmbutido

test('a block comes with its styles, which are there once, whatever has become of their line ends', async () => {
  await por('index.html', '<link rel="stylesheet" href="src/style.css"><main></main>')
  await por('src/style.css', 'p {}\r\n')
  // The second round finds the mark in the sheet and adds no styles, while the markup goes in
  // again: two sections, one rule. The mark has no line end in it, so the sheet's \r\n can't hide
  // it.
  for (let i = 0; i < 2; i++)
    expect(await inserirEmbutido(site, bloco('<p>1</p>'))).toMatchObject({ ok: true })
  expect((await ler('index.html'))!.match(/<section>\s+<p>1<\/p>\s+<\/section>/g)).toHaveLength(2)
  expect(await ler('src/style.css')).toBe('p {}\r\n\r\n/* Mivo: peça */\r\n.peca {\r\n  color: red;\r\n}\r\n')
})

test('where the page doesn’t use the site’s sheet, the styles lie in one that it gets', async () => {
  await por('index.html', '<head></head><main></main>')
  await por('src/style.css', 'p {}')
  // The site has a src/style.css, but this page doesn't link to it, so rules written there would
  // not show. The second round must use the sheet and the link that the first one made.
  for (let i = 0; i < 2; i++) await inserirEmbutido(site, bloco('<p>1</p>'))
  expect((await ler('index.html'))!.match(/<link [^>]+>/g)).toEqual([
    '<link rel="stylesheet" href="mivo-estilos.css" />',
  ])
  expect((await ler('mivo-estilos.css'))!.match(/\.peca \{/g)).toHaveLength(1)
  expect(await ler('src/style.css')).toBe('p {}')
})

test('a kept section brings its look along once, which holds for it alone', async () => {
  await por('index.html', '<main><section id="contato" class="faixa"></section></main>')
  const html = '<section id="contato" class="faixa"></section>'
  const salvo = (css: string) => ({ id: 'contato', nome: 'Contato', origem: 'A', html, css, criadoEm: '' })
  // The class comes from a hash of the styles: black twice gives one class and one rule, white
  // gives another of each, though id and name of the section stay the same.
  for (const cor of ['black', 'black', 'white'])
    expect(await inserirSalvo(site, salvo(`#contato.faixa { background: ${cor} }`))).toMatchObject({
      ok: true,
    })
  const nomes = (await ler('index.html'))!.match(/(?<=<section id="contato-\d" class="faixa )[^"]+/g)!
  const [preta, , branca] = nomes
  expect(nomes).toEqual([preta, preta, branca])
  // The id in the selector also matches forms such as "contato-2", since the piece had to give up
  // an id that the page has. The last `:is()` takes in the section itself as well as what is
  // inside.
  expect((await ler('mivo-estilos.css'))!.match(/^.*background.*$/gm)).toEqual([
    `:is(#contato, [id|="contato"]).faixa:is(.${preta}, .${preta} *) { background: black }`,
    `:is(#contato, [id|="contato"]).faixa:is(.${branca}, .${branca} *) { background: white }`,
  ])
})

// The styles are the same text both times and only `arquivos` differs. The addresses are changed
// before the hash is taken, so the new picture leads to a new class; with a hash of the text as
// saved, the second rule would be left out.
test('a section that was saved anew, with another picture at the same address, shows that one', async () => {
  await por('index.html', '<main></main>')
  const salvo = { id: 'a', nome: 'A', origem: 'A', site: 'a', html: '<p class="a">1</p>', criadoEm: '' }
  for (const foto of ['velha.jpg', 'nova.jpg'])
    await inserirSalvo(site, {
      ...salvo,
      css: '.a { background: url(/a.jpg) }',
      arquivos: { '/a.jpg': foto },
    })
  expect((await ler('mivo-estilos.css'))!.match(/img\/\w+/g)).toEqual(['img/velha', 'img/nova'])
})

test('ids that the page has are others in the piece, and all that points to them follows', async () => {
  // The word "nome" also stands as a class, as text and in a link to the site's start page, which
  // must all keep it. "cor" becomes "cor-3" because the piece itself has a "cor-2".
  const campo = `<label for="nome" class="nome">nome</label><input id='nome' aria-describedby="nota nome"><p id="nota">#nome</p>
<a href="#nome">1</a><a href="/#nome">2</a><svg><g id=cor-2></g><path id="cor" fill="url(#cor)"/></svg>`
  await por('index.html', '<p id="nome"></p><i id="cor"></i><main></main>')
  await inserirMarkup(site, campo)
  expect(await ler('index.html')).toContain(
    `<label for="nome-2" class="nome">nome</label><input id="nome-2" aria-describedby="nota nome-2"><p id="nota">#nome</p>
<a href="#nome-2">1</a><a href="./#nome">2</a><svg><g id=cor-2></g><path id="cor-3" fill="url(#cor-3)"/></svg>`,
  )
})

/** What a page or a sheet of the site names, when the site lies in a folder of a host. */
const enderecosEm = async (rel: string) =>
  Array.from(
    (await ler(rel))!.matchAll(/(?:href|src)="([^"]*)|url\("?([^")]+)|([^\s",]+) \dx/g),
    ([, ...um]) => new URL(um.join(''), `http://host.test/loja/${rel}`).href,
  )

// Addresses are compared as a browser would resolve them, so the page in a folder may write them
// differently. A "/d.webp" left as it was would lead to the host's root, outside of /loja/, and
// fail.
test.each(['index.html', 'site/inicio.html'])(
  'wherever the site lies, %s finds what it got',
  async entrada => {
    site = { ...site, entrada }
    // The library is kept in the data folder, which has to be set before a section is saved or
    // listed. Here it is the folder around the site.
    usarPastaDeDados(dirname(site.realRoot))
    await por('blog/capa.css', '.capa { background: url("../fundo.webp") }')
    await por(
      'blog/a.html',
      `<link rel="stylesheet" href="capa.css"><section class="capa" style="background: url(b.webp)">
      <a href="2026/c.html#x">1</a><a href="#x">2</a><a href="tel:1">3</a><img src="/d.webp" srcset="e.webp 1x, ../f.webp 2x" alt=""></section>`,
    )
    await por(entrada, '<head></head><main></main>')
    expect(await salvarSecao(site, 'blog/a.html', 0, 'Capa')).toEqual({ ok: true })
    await inserirSalvo(site, (await salvos.listar())[0]!)
    await inserirEmbutido(site, bloco('<a href="/">1</a><img src="/img/foto-sala.svg">'))

    const rels = [
      'blog/b.webp',
      'blog/2026/c.html#x',
      `${entrada}#x`,
      'tel:1',
      'd.webp',
      'blog/e.webp',
      'f.webp',
    ]
    // The order is that of the text: the page's link to its sheet, the saved section, the block,
    // then the sheet's own picture. The empty entry is the block's link to "/", and "#x" belongs
    // to the page that received the section.
    const esperados = ['mivo-estilos.css', ...rels, '', 'img/foto-sala.svg', 'fundo.webp']
    expect([...(await enderecosEm(entrada)), ...(await enderecosEm('mivo-estilos.css'))]).toEqual(
      esperados.map(rel => new URL(rel, 'http://host.test/loja/').href),
    )
    expect(await ler('img/foto-sala.svg')).toContain('<svg')
  },
)

test.each([
  ['<h1>T</h1>', '<h1 class="a">1</h1><h3>2</h3>', 'h2 h3'],
  ['<p>T</p>', '<h1 class="a">1</h1><h3>2</h3>', 'h1 h2'],
  ['<h1>T</h1>', '<h3 class="a">1</h3><h3>2</h3>', 'h2 h2'],
  ['<h1>T</h1><h2>T</h2>', '<h3>1</h3>', 'h3'],
])('after %s, the headings of %s are %s', async (pagina, markup, titulos) => {
  // In the first case the page's h1 turns the block's h1 into h2; that h2 then keeps the h3 as it
  // is. In the third neither side has an h2, so both h3 move up. The class checks opening tags
  // with attributes, which are replaced separately.
  await por('index.html', `${pagina}<main></main>`)
  await inserirEmbutido(site, bloco(markup))
  const [, posto] = (await ler('index.html'))!.split('<main>')
  expect(Array.from(posto!.matchAll(/<(h\d)/g), ([, titulo]) => titulo).join(' ')).toBe(titulos)
})

test('a page can have any block twice: each finds its own parts and the pictures that it shows', async () => {
  // Counts the references over all blocks. If none were found, the comparisons with an empty list
  // would pass without having checked anything.
  let apontam = 0
  for (const bloco of TODOS) {
    await por('index.html', '<main></main>')
    for (let i = 0; i < 2; i++)
      expect(await inserirEmbutido(site, bloco), bloco.id).toMatchObject({ ok: true })
    const nos = todosEm([lerPagina((await ler('index.html'))!)])
    // Values are split at spaces, since an attribute such as `aria-describedby` may name several
    // ids.
    const valores = (...nomes: string[]) =>
      nos.flatMap(({ atributos }) => nomes.flatMap(nome => atributos[nome]?.split(' ') ?? []))
    const ids = valores('id')
    expect(ids.filter((id, i) => ids.indexOf(id) < i)).toEqual([])
    const apontados = valores('for', 'aria-controls', 'aria-labelledby', 'aria-describedby')
    expect(apontados.filter(id => !ids.includes(id))).toEqual([])
    apontam += apontados.length
    for (const src of new Set(valores('src')))
      if (src.startsWith('/')) expect(await ler(src), src).toContain('<svg')
  }
  expect(apontam).toBeGreaterThan(0)
})

test('in a new site, each link of a block to another part of the page finds one', async () => {
  await scaffoldProject(site.realRoot, 'Padaria')
  for (const bloco of TODOS) await inserirEmbutido(site, bloco)
  const nos = todosEm([lerPagina((await ler('index.html'))!)])
  const ids = nos.map(({ atributos }) => atributos.id)
  const ancoras = nos.map(({ atributos: { href = '' } }) => href).filter(href => href.startsWith('#'))
  // Makes sure that there are links to check, as an empty list would pass the next line.
  expect(ancoras.length).toBeGreaterThan(10)
  expect(ancoras.filter(href => !ids.includes(href.slice(1)))).toEqual([])
})
