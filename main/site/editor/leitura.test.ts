/*
 * Holds the tree that lerPagina makes against the one a real browser builds from the same markup,
 * then cuts the recorded places out of the source to see that they cover the right characters. The
 * last tests feed it extreme nesting, which must neither exhaust the stack nor take long. The
 * browser comparisons share one browser and one page, and each case replaces that page's content.
 */
import { readFileSync } from 'node:fs'
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { type Elemento, filhosDe, secoesDe } from '../../../shared/secoes'
import { abrirNavegador } from '../../../test/apoio/navegador'
import { contornoDe } from './contorno'
import { lerPagina, todosEm } from './leitura'

describe('the file and the page on screen agree on', () => {
  let browser: Browser
  let pagina: Page
  beforeAll(async () => {
    browser = await abrirNavegador()
    pagina = await browser.newPage()
  })
  afterAll(() => browser.close())

  // The part that both trees have in common, so that secoesDe and forma can take either of them.
  interface No extends Elemento<No> {
    atributos: Readonly<Record<string, string>>
    textos: readonly { texto: string }[]
  }

  /** What the browser makes of it. */
  async function naTela(html: string): Promise<No> {
    await pagina.setContent(html)
    // This function runs inside the browser, so it can use nothing of this module but types, and
    // its result has to come back as data.
    const lido = await pagina.evaluate(() => {
      const ler = ({ localName, classList, attributes, childNodes, children }: Element): No => ({
        localName,
        classes: [...classList],
        atributos: Object.fromEntries(Array.from(attributes, ({ name, value }) => [name, value])),
        textos: [...childNodes].filter(no => no instanceof Text).map(({ data }) => ({ texto: data })),
        children: [...children].map(ler),
      })
      return JSON.stringify(ler(document.body))
    })
    return JSON.parse(lido)
  }

  // Texts are joined because lerPagina gives two where a stray tag cuts one, while the browser
  // keeps a single text node. Where a text stands among the children is therefore not compared.
  const forma = (no: No): unknown[] => [
    no.localName,
    no.atributos,
    no.textos.map(({ texto }) => texto).join(''),
    ...filhosDe(no).map(forma),
  ]

  const novoSite = readFileSync(new URL('../scaffold/site/index.html', import.meta.url), 'utf8')

  // Each row has a name, the markup and the tags of the sections expected from it, in their order
  // on the page.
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
    [
      'whole sections beside the menu',
      '<nav></nav><div><hr><div><section></section><div></div><section></section></div><footer></footer></div><div></div>',
      'nav section div section footer div',
    ],
    [
      'an article that holds all others',
      '<header></header><main><article><section></section><section></section></article></main>',
      'header section section',
    ],
    [
      'a section whose parts stand beside each other',
      `<nav></nav><div><div></div><div></div></div>
        <div><div class="g-4 row"><section></section><section></section></div></div>`,
      'nav div div',
    ],
    [
      'a section of cards under a title',
      '<nav></nav><div><h2></h2><div><article></article><article></article></div></div>',
      'nav div',
    ],
    ['sections that something else holds', '<form><SECTION></SECTION><nav></nav></form>', 'section nav'],
    [
      'what only looks like markup',
      `<!-- <section> --><section title="a > b"><p onclick='x("<div>")'>a</p><svg><path d=""/><a></a></svg><p>b</p></section>
        <template><div></div></template><script>'<div></div>'</script><div data-x="</div>"><br/><p>c</div>`,
      'section div',
    ],
    ['a page without any', '<p>Em breve</p>', ''],
    [
      'a choice of more than words',
      `<nav><p><select><button>a</button><option><div>b</div><option>c<hr></div></select>d</p></nav>
        <div><table><td><select><template></template><b>a</b><input></td><td>b</table></div>`,
      'nav div',
    ],
    ['a choice that goes on', '<nav><select><option>a<p>b</nav><div>c<select>d</div>', 'nav'],
    ['more levels than a browser nests', `<nav></nav><div>${'<p><i>a<div>'.repeat(300)}`, 'nav div'],
  ])('%s', async (_nome, html, tags) => {
    const tela = await naTela(html)
    // A match without any hit gives null, which has to become an empty list for a page without
    // sections.
    expect(secoesDe(tela).map(({ localName }) => localName)).toEqual(tags.match(/\w+/g) ?? [])
    expect(forma(lerPagina(html))).toEqual(forma(tela))
  })
})

/** The stretches of the file that are its tag, its content and its own texts. */
const lugares = (html: string) =>
  todosEm(lerPagina(html).children).map(({ tag, conteudo, textos }) =>
    [tag, conteudo, ...textos].map(trecho => trecho && html.slice(trecho.inicio, trecho.fim)),
  )

// Each expected row is one element in reading order: its tag, its content, then its own texts. In
// <p>a</i>b</p> the content runs from 3 to 9, and the texts are 3 to 4 and 8 to 9, leaving out the
// stray tag between them. A null tag marks the b that the parser opens again in the second
// paragraph. The byte-order mark is replaced by one space before parsing, so the places after it
// don't shift.
test.each([
  [
    'line ends and references',
    '\uFEFF<p>\r\n&amp;a<!-- x -->b\r\n</p>',
    [['<p>', '\r\n&amp;a<!-- x -->b\r\n', '\r\n&amp;a', 'b\r\n']],
  ],
  ['a line break that is not read', '<pre>\r\n&lt;a</pre>', [['<pre>', '&lt;a', '&lt;a']]],
  ['a text that a stray tag cuts', '<p>a</i>b</p>', [['<p>', 'a</i>b', 'a', 'b']]],
  [
    'a text that leaves its table',
    '<h1>a<table>b</table></h1>',
    [
      ['<h1>', 'a<table>b</table>', 'a', 'b'],
      ['<table>', 'b'],
    ],
  ],
  [
    'a tag that holds on',
    '<p><b id="x">a<p>c',
    [
      ['<p>', '<b id="x">a'],
      ['<b id="x">', 'a', 'a'],
      ['<p>', 'c'],
      [null, 'c', 'c'],
    ],
  ],
  [
    'a form that ends inside what it holds',
    '<form><div>a</form>b</div>',
    [
      ['<form>', '<div>a</form>b</div>'],
      ['<div>', 'a</form>b', 'a', 'b'],
    ],
  ],
  ['a field that nothing ends', '<textarea>a', [['<textarea>', 'a', 'a']]],
])('everything has its place: %s', (_nome, html, esperados) => expect(lugares(html)).toEqual(esperados))

// The place covers name, value and quotes, and is found under the lower-case name even when the
// file has HREF. The line break before the closing bracket belongs to neither attribute.
test('an attribute has its place', () => {
  const html = '<a HREF=/x title="a > b"\n>a</a>'
  const { href, title } = lerPagina(html).children[0]!.tag!.atributos
  expect([href!, title!].map(({ inicio, fim }) => html.slice(inicio, fim))).toEqual([
    'HREF=/x',
    'title="a > b"',
  ])
})

// Nothing closes these tags, so the nesting grows with each round. The reader takes no children
// below MAX_FUNDURA; without that limit, structuredClone could run out of stack on its way down.
test('a page is never too deep to be handed on', () => {
  const html = Array.from({ length: 1500 }, (_, i) => `<a id="${i}"><div>`).join('')
  expect(() => structuredClone(contornoDe(lerPagina(html)))).not.toThrow()
})

// A browser makes a billion elements of the second and the third, and a tree that no recursion gets down.
test.each(['<i>', '<p><b id={}>', '<a id={}><div>', '<select><table><td>'])(
  '%s over and over is read at once',
  muitos => {
    // The numbered ids keep the tags different, as the parsing rules reopen no more than three
    // equal formatting elements. With different ones, each new p reopens every earlier b: 50,000
    // rounds would make about 1.25 billion elements.
    const html = Array.from({ length: 50_000 }, (_, i) => muitos.replace('{}', `${i}`)).join('')
    const comeco = process.cpuUsage()
    secoesDe(lerPagina(html))
    // CPU time is counted in microseconds, so the limit is 1.5 seconds of the process's own work;
    // waiting for other processes doesn't count.
    expect(process.cpuUsage(comeco).user / 1000).toBeLessThan(1500)
  },
)
