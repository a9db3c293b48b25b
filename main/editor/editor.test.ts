/*
 * Checks how a page's HTML is split into sections, first against what a real browser builds from
 * the same markup, then on plain strings for labels, moves and text edits. The browser is shared
 * by the first group alone. The other tests call the functions directly and compare whole results,
 * so a stray change elsewhere in the markup fails them too.
 */
import { readFileSync } from 'node:fs'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { type Elemento, filhosDe, secoesDe } from '../../shared/secoes'
import { abrirNavegador } from '../../test/navegador'
import { lerElementos } from './elementos'
import { editarTextoNo } from './nos'
import { acharSecoes, moverSecao } from './secoes'

describe('the file and the page on screen agree on', () => {
  let browser: Browser
  let pagina: Page
  beforeAll(async () => {
    browser = await abrirNavegador()
    pagina = await browser.newPage()
  })
  afterAll(() => browser.close())

  type No = Elemento<No>
  type Forma = [tag: string, ...filhos: Forma[]]
  // Keeps tag names and nesting only, so that a tree from the file and one from the browser can be
  // compared with `toEqual`.
  const forma = <E extends Elemento<E>>(no: E): Forma => [no.localName, ...filhosDe(no).map(forma)]

  /** What the browser makes of it. */
  async function naTela(html: string): Promise<No> {
    await pagina.setContent(html)
    // The function runs inside the page, where nothing of this module exists, so `ler` is defined
    // within it. It returns plain objects because live elements can't be handed back.
    return pagina.evaluate(() => {
      const ler = ({ localName, children }: Element): No => ({ localName, children: [...children].map(ler) })
      return ler(document.body)
    })
  }

  const novoSite = readFileSync(new URL('../scaffold/site/index.html', import.meta.url), 'utf8')

  test.each([
    ['a new site', novoSite, 'header section section section section'],
    [
      'what stands beside the main',
      '<header></header><main><section></section><div></div></main><footer></footer>',
      'header section div footer',
    ],
    ['a main with one section', '<header></header><main><section></section></main>', 'header main'],
    [
      'one wrapper in another',
      '<div><main><div><section></section><section></section></div></main></div>',
      'section section',
    ],
    ['a wrapper beside others', '<div><section></section><section></section></div><div></div>', 'div div'],
    ['sections that something else holds', '<form><SECTION></SECTION><nav></nav></form>', 'section nav'],
    [
      'what only looks like markup',
      `<!-- <section> --><section title="a > b"><p onclick='x("<div>")'>a</p><svg><path d=""/><a></a></svg><p>b</p></section>
        <template><div></div></template><script>'<div></div>'</script><div data-x="</div>"><br/><p>c</div>`,
      'section div',
    ],
    ['a page without any', '<p>Em breve</p>', ''],
  ])('%s', async (_nome, html, tags) => {
    const viva = secoesDe(await naTela(html)).map(forma)
    // The browser's sections are held against the expected tags first; otherwise both sides could
    // agree on a wrong list.
    expect(viva.map(([tag]) => tag).join(' ')).toBe(tags)
    expect(secoesDe(lerElementos(html)).map(forma)).toEqual(viva)
  })
})

// The cases go from an id inside the section to its heading, its first class and at last its tag
// name. A heading of 50 letters is cut to 40, and one that holds just a picture gives no text, so
// `fundo escuro` yields `.fundo`.
test.each([
  ['<section><p id="sobre">Sobre</p></section>', '#sobre'],
  ['<section class="a"><h2>P&atilde;es <em>do dia</em></h2></section>', 'Pães do dia'],
  [`<section><h2>${'a'.repeat(50)}</h2></section>`, 'a'.repeat(40)],
  ['<section class="fundo escuro"><h2><img></h2></section>', '.fundo'],
  ['<section>Olá</section>', 'section'],
])('%s is called %s', (html, rotulo) => expect(acharSecoes(html)[0]!.rotulo).toBe(rotulo))

// Tags left open or unfinished, 50,000 times over: a reader that searched the rest of the text
// again for each one would take far longer than the second allowed. The `nav` and the `section`
// must still be the two that are found.
test.each(['<div><p>a</i>', '<h2 ', '<svg >', '<a title="'])('%s over and over is read at once', aberto => {
  const comeco = performance.now()
  expect(acharSecoes(`<nav></nav><section>${aberto.repeat(50_000)}`)).toHaveLength(2)
  expect(performance.now() - comeco).toBeLessThan(1000)
})

describe('a section moves', () => {
  // Sections count through the wrapper: the header is 0, A, B and C are 1 to 3, and the footer is
  // 4.
  const site = (meio: string) => `<header>H</header>\n<main>\n  ${meio}\n</main>\n<footer>F</footer>`
  const html = site('<!-- 1 --><div>A</div>\n\n  <section>B</section> <div>C</div>')

  test('among those beside it, and what stands between them stays', () => {
    // A goes from 1 to 3, so B and C move up. The blank line stays between the first and the
    // second place and the single space between the second and the third, which is why the move
    // back restores the exact text.
    const movida = site('<!-- 1 --><section>B</section>\n\n  <div>C</div> <div>A</div>')
    expect(moverSecao(html, 1, 3)).toEqual({ ok: true, html: movida })
    expect(moverSecao(movida, 3, 1)).toEqual({ ok: true, html })
  })
  // The header and the footer stand outside `main`, so nothing moves to or from them; 5 and -1 are
  // no places at all.
  test.each([
    [1, 4],
    [0, 1],
    [1, 5],
    [-1, 0],
  ])('not from %i to %i', (de, para) =>
    expect(moverSecao(html, de, para)).toEqual({ ok: false, motivo: 'posicao fora da lista' }),
  )
  test('not past one whose end is missing', () =>
    expect(moverSecao('<div><nav>A</nav><section>B</div>', 0, 1).ok).toBe(false))
})

describe('a text', () => {
  // `caminho` holds child positions from the section down: `[0, 0]` is the first child of its
  // first child. The section is number 1, after the header. The result is what stands inside the
  // section, or the reason for a refusal.
  const editar = (dentro: string, caminho: number[], antes: string, novo = 'novo') => {
    const html = `<header></header><section>${dentro}</section>`
    const edicao = editarTextoNo(html, { secao: 1, caminho }, novo, antes)
    return edicao.ok
      ? edicao.html.slice('<header></header><section>'.length, -'</section>'.length)
      : edicao.motivo
  }

  // `antes` is the text as the screen shows it: spaces run together, references decoded and `<br>`
  // as a line break. It has to match although the file spells it differently.
  test.each([
    [
      '<h2>A</h2><a href="/" title="x > y">\n Ver\n tudo </a>',
      [1],
      'Ver tudo',
      '<h2>A</h2><a href="/" title="x > y">novo</a>',
    ],
    ['<div><p>P&atilde;o&nbsp;&amp; mel &rarr;</p></div>', [0, 0], 'Pão & mel →', '<div><p>novo</p></div>'],
    ['<p>R$ 5 (cada)<br>todo dia</p>', [0], 'R$ 5 (cada)\ntodo dia', '<p>novo</p>'],
  ])('is written in place of %s', (dentro, caminho, antes, depois) =>
    expect(editar(dentro, caminho, antes)).toBe(depois),
  )

  // `$&` would bring back the matched text if the new one were used as a replacement pattern.
  test('is only text', () =>
    expect(editar('<p>a</p>', [0], 'a', '<b> & $&\nfim')).toBe('<p>&lt;b&gt; &amp; $&amp;<br>fim</p>'))

  test.each([
    ['an element that is not there', '<p>a</p>', [1], 'elemento não encontrado'],
    ['the section itself', '<p>a</p>', [], 'elemento não encontrado'],
    ['a picture', '<img alt="a">', [0], 'elemento sem conteúdo de texto'],
    [
      'a text with elements in it',
      '<p>a<b></b></p>',
      [0],
      'este elemento tem outros dentro — selecione o de dentro para editar o texto',
    ],
    [
      'another text than the person saw',
      '<p>b</p>',
      [0],
      'o texto na tela não é o do arquivo (algum script da página o escreve) — peça a mudança no chat',
    ],
  ])('is not written over %s', (_nome, dentro, caminho, motivo) =>
    expect(editar(dentro, caminho, 'a')).toBe(motivo),
  )

  // The two differ in the last character alone, the worst case for a comparison that tries several
  // readings of each `&amp;`.
  test('of many references is told from another one at once', () =>
    expect(editar(`<p>${'&amp;'.repeat(99)}a</p>`, [0], '&'.repeat(100))).toContain('não é o do arquivo'))
})
