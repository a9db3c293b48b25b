/*
 * Checks edits of a page's markup as text: small, often irregular pages go in, and the exact page
 * or the refusal that comes out is compared. An edit answers with replacements or with a reason,
 * and `feita` turns both into one string, so a table's last column can hold either. `naSecao` puts
 * a page around a fragment and looks that nothing outside the section has changed. Elements are
 * addressed by the section's number and a path of child indexes, both counted from 0.
 */
import { describe, expect, test } from 'vitest'
import type { EnderecoDoNo } from '../../../shared/registros/editor'
import {
  editarAtributo,
  editarTextoDoElemento,
  inserirElemento,
  listarElementos,
  moverElemento,
} from './listaDaSecao'
import {
  arvoreDaPagina,
  digitarNo,
  duplicarNo,
  editarAtributosNo,
  editarTextoNo,
  lerNo,
  moverNo,
  removerNo,
} from './nos'
import { acharSecoes, duplicarSecao, inserirSecao, moverSecao, removerSecao, trocarTexto } from './secoes'
import { aplicar, type Edicao } from './trocas'

/** The page after an edit, or why it stays as it is. */
const feita = (html: string, edicao: Edicao) => (edicao.ok ? aplicar(html, edicao.trocas) : edicao.motivo)

/**
 * The refusal for markup that would be read as another tree after the edit than the one meant.
 * Texts, elements and sections share it.
 */
const IRREGULAR =
  'o código desta parte da página é irregular, e a mudança daria em outra coisa — peça no chat'

// A heading wins over the section's own id and class, and is cut at 40 characters. A footer has a
// fixed name even with text in it. Without any text, an id found inside, then the first class,
// then the tag's name is left.
test.each([
  ['<section id="a"><p>Aberto <b>todo</b> dia</p></section>', 'Aberto todo dia'],
  ['<footer>Santos</footer>', 'rodapé'],
  ['<section><img id="foto"></section>', '#foto'],
  [
    '<section class="a" id="b"><svg><g id="x"/></svg><h2>P&atilde;es <em>do dia</em></h2></section>',
    'Pães do dia',
  ],
  [`<section><h2>${'a'.repeat(50)}</h2></section>`, 'a'.repeat(40)],
  ['<section class="fundo escuro"><h2><img></h2></section>', '.fundo'],
  ['<section></section>', 'section'],
])('%s is called %s', (html, rotulo) => expect(acharSecoes(html)[0]!.rotulo).toBe(rotulo))

test('the page as a tree', () => {
  // Left open on purpose: the parser nests them, which gives a chain of eight levels at index 4 of
  // the section.
  const fundo = '<div>'.repeat(8)
  const html = `<nav></nav><section>
    <h2>P&atilde;es<br>
      do dia</h2>
    <ul class="a b"><li>Veja <a href=/x>isto</a> agora<script>x</script></li></ul>
    <img alt="Uma foto"><b id="c"></b>${fundo}</section>`
  const [, { rotulo, nos }] = arvoreDaPagina(html) as [unknown, ReturnType<typeof arvoreDaPagina>[number]]
  expect(rotulo).toBe('Pães do dia')
  // A `br` is a line break in the text but a space in the label. The item's own text leaves out
  // its link's words, “Veja agora”, while the list's label takes them in, “Veja isto agora”. The
  // script's content is in neither.
  expect(
    nos.map(no => [no.caminho.join('.'), no.tag, no.tipo, no.rotulo, no.texto, no.temFilhos]).slice(0, 6),
  ).toEqual([
    ['0', 'h2', 'titulo', 'Pães do dia', 'Pães\ndo dia', false],
    ['1', 'ul', 'lista', 'Veja isto agora', '', true],
    ['1.0', 'li', 'texto', 'Veja agora', 'Veja agora', true],
    ['1.0.0', 'a', 'botao', 'isto', 'isto', false],
    ['2', 'img', 'imagem', 'Uma foto', '', false],
    ['3', 'b', 'outro', '#c', '', false],
  ])
  expect(nos[3]!.atributos).toEqual({ href: '/x' })
  // Seven levels are listed; the eighth has an address all the same.
  expect(nos.at(-1)!.nivel).toBe(6)
  // Eight indexes lead to the innermost `div`, one level below the last that the tree lists.
  expect(lerNo(html, { secao: 1, caminho: [4, 0, 0, 0, 0, 0, 0, 0] })?.tag).toBe('div')
})

/** Gives a section with `dentro` in it to an edit, and answers what is in it then. */
function naSecao(dentro: string, editar: (html: string) => Edicao): string {
  // The byte order mark, the CRLFs and the unquoted upper-case attribute would be lost if the page
  // were written anew from its tree. An edit has to leave them as they are.
  const [antes, depois] = ['\uFEFF<header></header>\r\n<section CLASS=a>', '</section>\r\n<footer></footer>']
  const html = antes + dentro + depois
  const depoisDisso = feita(html, editar(html))
  // If the surroundings have changed, the whole page is answered, so the comparison fails and
  // shows it. A refusal comes through here too, as it doesn't begin like the page.
  return depoisDisso.startsWith(antes) && depoisDisso.endsWith(depois)
    ? depoisDisso.slice(antes.length, -depois.length)
    : depoisDisso
}

/**
 * Section 1, because the pages used with it have a `header` or `nav` in front as section 0.
 */
const em = (...caminho: number[]) => ({ secao: 1, caminho })

describe('a text', () => {
  // Only what differs is rewritten: from 5 to 6 the entities and the line break around it stay.
  // What is typed is text, so `<b>` is escaped, except in a `textarea`, where it begins no element
  // anyway. The `$&` would insert the matched text if it ever reached `String.replace` as a
  // pattern.
  test.each([
    ['words', '<p>R$&nbsp;5,\r\n  cada &rarr;</p>', 'R$ 6, cada →', '<p>R$&nbsp;6,\r\n  cada &rarr;</p>'],
    [
      'at its end',
      '<a href=/>\n Ver <!-- x -->tudo </a>',
      'Ver tudo aqui',
      '<a href=/>\n Ver <!-- x -->tudo aqui </a>',
    ],
    ['beside an icon', '<a><svg><g/></svg> Pedir</a>', 'Comprar já', '<a><svg><g/></svg> Comprar já</a>'],
    ['with lines', '<p>a<br>\n b<br></p>', 'a\nc\nb', '<p>a<br>c<br>\n b<br></p>'],
    ['all of it', '<p>a</i> b</p>', '<b> & &amp; $&', '<p>&lt;b&gt; &amp; &amp;amp; $&amp;</p>'],
    ['where there was none', '<p></p>', 'a', '<p>a</p>'],
    ['as it is written', '<pre>\r\na\r\n  b\r\n</pre>', 'a\n  c\n d', '<pre>\r\na\r\n  c\r\n d\r\n</pre>'],
    ['of a field', '<textarea><b>a</textarea>', '<b>c', '<textarea><b>c</textarea>'],
  ])('changes: %s', (_nome, dentro, novo, depois) => {
    const mudado = naSecao(dentro, html => editarTextoNo(html, em(0), novo))
    expect(mudado).toBe(depois)
    // Writing the same text again must change nothing, and reading it must give back just what was
    // typed.
    expect(naSecao(mudado, html => editarTextoNo(html, em(0), novo))).toBe(depois)
    expect(lerNo(`<nav></nav><section>${mudado}</section>`, em(0))!.texto).toBe(novo)
  })

  // An empty path names the section itself, which can't be edited as an element. Text put straight
  // into a `table` would be moved out in front of it by the HTML parser, so that one is refused as
  // irregular.
  test.each([
    ['an element that is not there', '<p>a</p>', [1], 'elemento não encontrado'],
    ['the section itself', '<p>a</p>', [], 'elemento não encontrado'],
    ['a picture', '<img alt="a">', [0], 'elemento sem conteúdo de texto'],
    [
      'other elements',
      '<p>a<b></b></p>',
      [0],
      'este elemento tem outros dentro — selecione o de dentro para editar o texto',
    ],
    [
      'an icon',
      '<p>a <svg></svg> b</p>',
      [0],
      'há um desenho ou um script no meio deste texto — peça a mudança no chat',
    ],
    ['a table, where it would leave it', '<table></table>', [0], IRREGULAR],
  ])('is not written over %s', (_nome, dentro, caminho, motivo) =>
    expect(naSecao(dentro, html => editarTextoNo(html, em(...caminho), 'novo'))).toBe(motivo),
  )

  const OUTRO =
    'o texto na tela não é o do arquivo (algum script da página o escreve) — peça a mudança no chat'
  const REPETIDO = 'este texto aparece mais de uma vez aqui — peça a mudança no chat'
  // `antes` is what the screen showed, so it is compared with entities decoded and white space
  // folded. It picks the text among several in the element, and may stand deeper than the address:
  // `em(0)` is the `div`, while the “a” is in the `b` two levels down.
  test.each([
    ['all of it', '<p>\n P&atilde;o\n bom </p>', 'Pão bom', '<p>\n novo </p>'],
    [
      'beside a link',
      '<p>Veja <a>isto</a>\n hoje <i></i></p>',
      'hoje',
      '<p>Veja <a>isto</a>\n novo <i></i></p>',
    ],
    [
      'beside a script',
      '<p>&copy; <script>x</script>, de <b>A</b></p>',
      '©',
      '<p>novo <script>x</script>, de <b>A</b></p>',
    ],
    ['deeper than addresses go', '<div><i><b>a</b></i>c</div>', 'a', '<div><i><b>novo</b></i>c</div>'],
    ['that a script writes', '<p>a</p>', 'b', OUTRO],
    ['that is there twice', '<p>a <b>x</b> a</p>', 'a', REPETIDO],
  ])('typed in the site: %s', (_nome, dentro, antes, depois) =>
    expect(naSecao(dentro, html => digitarNo(html, em(0), 'novo', antes))).toBe(depois),
  )

  test('is found by what it says, when it is there only once', () => {
    const trocar = (dentro: string, antigo: string) =>
      naSecao(dentro, html => trocarTexto(html, antigo, 'X & Y'))
    // Part of a text is enough, so “Um” stays. The same words in the script don't count; if they
    // did, this would be refused as there twice.
    expect(trocar('<p>Um p&atilde;o\n bom</p><script>"pão bom"</script>', ' pão bom ')).toBe(
      '<p>Um X &amp; Y</p><script>"pão bom"</script>',
    )
    expect(trocar('<p>a b a</p>', 'a')).toBe('texto aparece mais de uma vez; edite pelo chat')
    expect(trocar('<p>a</p>', 'b')).toBe('texto não encontrado no arquivo')
  })
})

describe('an attribute', () => {
  // Names match in any case, and a value is taken literally, so each `&` in it is escaped. A blank
  // value removes the attribute with the space before it, and a space is put in where `"x"id=c`
  // had none. A value equal to the one read leaves even its quotes alone.
  test.each([
    [
      'is replaced',
      '<a HREF=/x/>a</a>',
      'href',
      '/?a=1&copy=2&amp;',
      '<a href="/?a=1&amp;copy=2&amp;amp;">a</a>',
    ],
    ['is added', '<img src=a.png/ />', 'ALT', "d'água", '<img src=a.png/ alt="d\'água" />'],
    ['goes', '<a class="b"\n href="x"id=c>a</a>', 'href', ' ', '<a class="b" id=c>a</a>'],
    ['goes before the end', '<img class=b alt="a"/>', 'alt', '', '<img class=b />'],
    ['stays as it is written', "<a href='?a&copy=2'>a</a>", 'href', '?a&copy=2', "<a href='?a&copy=2'>a</a>"],
  ])('%s', (_nome, dentro, nome, valor, depois) => {
    expect(naSecao(dentro, html => editarAtributosNo(html, em(0), { [nome]: valor }))).toBe(depois)
    const lido = lerNo(`<nav></nav><section>${depois}</section>`, em(0))!.atributos[nome.toLowerCase()]
    expect(lido).toBe(valor.trim() || undefined)
  })

  // Browsers drop leading spaces and line breaks inside an address, so ` java\nScript:x` would
  // still run as a script.
  test.each([
    ['onClick', 'x', 'atributo onClick não é editável'],
    ['href', ' java\nScript:x', 'endereço não permitido'],
    ['title', 'a "b"', 'valor com caractere que quebraria a tag'],
    ['id', 'fale conosco', 'o id não pode ter espaço. use hífen'],
  ])('%s is not set to %s', (nome, valor, motivo) =>
    expect(naSecao('<a>a</a>', html => editarAtributosNo(html, em(0), { [nome]: valor }))).toBe(motivo),
  )
})

describe('an element', () => {
  // The first item has no end tag, so it reaches up to the next `<li`, and its line break and
  // space move along with it.
  const lista = '<ul> <li>A\n <li id=b data-mivo="s1">B<i data-mivo="s2">i</i></li><!-- x --><li>C</li></ul>'
  test.each([
    [
      'moves',
      (html: string) => moverNo(html, em(0, 0), 1),
      '<ul> <li id=b data-mivo="s1">B<i data-mivo="s2">i</i></li><li>A\n <!-- x --><li>C</li></ul>',
    ],
    [
      'is duplicated with its looks and an id of its own',
      (html: string) => duplicarNo(html, em(0, 1)),
      lista.replace('<!--', '\r\n      <li id="b-copia" data-mivo="s1">B<i data-mivo="s2">i</i></li><!--'),
    ],
    ['goes', (html: string) => removerNo(html, em(0, 2)), lista.replace('<li>C</li>', '')],
    ['has nowhere to go', (html: string) => moverNo(html, em(0, 2), 1), 'não há para onde mover'],
  ])('%s', (_nome, editar, depois) => expect(naSecao(lista, editar)).toBe(depois))

  // The unclosed `canvas` would take in its own copy, the `tbody` at `[0, 0]` is made by the
  // parser, the open `b` is opened again in the next paragraph, and the `p` stands before its
  // table in the tree but inside it in the file.
  test.each([
    ['that takes in what follows it', '<canvas><p>a</p>', [0], duplicarNo],
    ['that no tag stands for', '<table><tr><td>a</table>', [0, 0], duplicarNo],
    ['that goes on in the next one', '<p><b>a<p>b</p>', [0], removerNo],
    [
      'that the browser takes out of a table',
      '<table><p>a</p><tr><td>b</table>',
      [0],
      (html: string, onde: EnderecoDoNo) => moverNo(html, onde, 1),
    ],
  ])('%s stays', (_nome, dentro, caminho, editar) =>
    expect(naSecao(dentro, html => editar(html, em(...caminho)))).toBe(IRREGULAR),
  )
})

describe('a section', () => {
  // The children of `main` count as sections beside the header and footer: H is 0, A, B and C are
  // 1 to 3, F is 4.
  const site = (meio: string) => `<header>H</header>\n<main>\n  ${meio}\n</main>\n<footer>F</footer>`
  const html = site('<!-- 1 --><div>A</div>\n\n  <section>B</section> <div>C</div>')

  // The sections change places while the comment and the gaps keep theirs, so moving back from 3
  // to 1 gives the very same page.
  test('moves among those beside it, and what stands between them stays', () => {
    const movida = site('<!-- 1 --><section>B</section>\n\n  <div>C</div> <div>A</div>')
    expect(feita(html, moverSecao(html, 1, 3))).toBe(movida)
    expect(feita(movida, moverSecao(movida, 3, 1))).toBe(html)
  })
  // Number 4 exists, but the footer is outside `main` and so not beside A. Number 5 is past the
  // end.
  test.each([
    [1, 4, 'não há para onde mover'],
    [0, 1, 'não há para onde mover'],
    [1, 5, 'posição fora da lista'],
    [-1, 0, 'posição fora da lista'],
  ])('does not move from %i to %i', (de, para, motivo) =>
    expect(feita(html, moverSecao(html, de, para))).toBe(motivo),
  )
  test('does not move past one whose end is missing', () => {
    // B ends only with the `</div>`, so a `nav` put behind it would become a part of it.
    const aberta = '<div><nav>A</nav><section>B</div>'
    expect(feita(aberta, moverSecao(aberta, 0, 1))).toBe(IRREGULAR)
  })

  test('is duplicated with its looks and ids of its own, by which its parts find each other', () => {
    // References follow the ids: `for` and `href` get the same suffix, or the copy's label would
    // lead to the first field. `data-mivo` is kept, for the looks. The second copy finds “-copia”
    // taken and gets “-copia-2”.
    const secao = (sufixo = '') =>
      `<div id="a${sufixo}" data-mivo="s1"><label for="b${sufixo}">B</label><input id="b${sufixo}"><a href="#a${sufixo}">A</a></div>`
    const antes = site(`${secao()}<div>C</div>`)
    const uma = feita(antes, duplicarSecao(antes, 1))
    expect(uma).toBe(site(`${secao()}\n${secao('-copia')}<div>C</div>`))
    expect(feita(uma, duplicarSecao(uma, 1))).toContain(secao('-copia-2'))
  })
  test('goes', () =>
    expect(feita(html, removerSecao(html, 2))).toBe(html.replace('<section>B</section>', '')))

  const bloco = '  <section>\n    <h2>Novo</h2>\n  </section>'
  test('is inserted after another, or at the end of the main', () => {
    expect(feita(html, inserirSecao(html, bloco, 1))).toBe(html.replace('A</div>', `A</div>\n${bloco}`))
    expect(feita(html, inserirSecao(html, bloco, null))).toBe(html.replace('</main>', `${bloco}\n  </main>`))
    expect(feita('<div>A</div>', inserirSecao('<div>A</div>', bloco, null))).toBe('o arquivo não tem <main>')
  })
})

describe('the flat list of a section', () => {
  // The two outer `div`s hold nothing but the heading and are left out. The one with a text of its
  // own is listed as a group, without the `p` in it, which leaves indexes 0 to 3.
  const dentro = '<div><div><h2>A</h2></div></div>\n<div>b <p>B</p></div><img alt="C"><p>D <b>d</b></p>'
  const html = `<nav></nav><section>${dentro}</section>`

  test('leaves out groups that add nothing', () =>
    expect(listarElementos(html, 1).map(({ tag, tipo, rotulo }) => [tag, tipo, rotulo])).toEqual([
      ['h2', 'titulo', 'A'],
      ['div', 'grupo', 'b B'],
      ['img', 'imagem', 'C'],
      ['p', 'texto', 'D d'],
    ]))

  // The heading goes from 0 to 2, and the others move up into the places left: the group now
  // stands inside the two wrappers. Quotes in a value are escaped here, while `editarAtributosNo`
  // refuses them.
  test.each([
    [
      'moves',
      (html: string) => moverElemento(html, 1, 0, 2),
      '<div><div><div>b <p>B</p></div></div></div>\n<img alt="C"><h2>A</h2><p>D <b>d</b></p>',
    ],
    [
      'gets a new one',
      (html: string) => inserirElemento(html, 1, '<i>N</i>', null),
      `${dentro}\r\n      <i>N</i>`,
    ],
    ['has texts', (html: string) => editarTextoDoElemento(html, 1, 0, 'N'), dentro.replace('A', 'N')],
    ['has pictures', (html: string) => editarTextoDoElemento(html, 1, 2, 'N'), 'imagem não tem texto'],
    [
      'has attributes',
      (html: string) => editarAtributo(html, 1, 2, 'title', '"N"'),
      dentro.replace('"C"', '"C" title="&quot;N&quot;"'),
    ],
    [
      'has none that run',
      (html: string) => editarAtributo(html, 1, 2, 'onload', 'x'),
      'onload não pode ser editado aqui',
    ],
  ])('%s', (_nome, editar, depois) => expect(naSecao(dentro, editar)).toBe(depois))

  test('takes a new one also when it is empty', () =>
    expect(naSecao('', html => inserirElemento(html, 1, '<i>N</i>', 3))).toBe('\r\n      <i>N</i>'))

  // The new element goes behind the `nav`, not into it. Its line break is a plain one, as this
  // page has no CRLF.
  test('has a new one after it, if it is a menu', () => {
    const menu = '<nav><div><ul></ul></div></nav>'
    expect(feita(menu, inserirElemento(menu, 0, '<i>N</i>', null))).toBe(`${menu}\n      <i>N</i>`)
  })
})

// Each piece is repeated 50,000 times in a table that is never closed, so work that grew with the
// square of the length would show.
test.each(['<li>a', '<td>a', '</i>a', 'a<br>', '<h2 ', '<a title="', '&amp;'])(
  '%s over and over is edited at once',
  muitos => {
    const html = `<nav></nav><section><h1>a</h1><table>${muitos.repeat(50_000)}`
    const comeco = process.cpuUsage()
    arvoreDaPagina(html)
    expect(feita(html, editarTextoNo(html, em(0), 'b'))).toContain('<h1>b</h1>')
    // `cpuUsage` counts microseconds, hence the division. Time of the process itself is measured,
    // not of the clock, so that a busy machine doesn't fail the test.
    expect(process.cpuUsage(comeco).user / 1000).toBeLessThan(3000)
  },
)
