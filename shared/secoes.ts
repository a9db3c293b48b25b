// How the visual editor names an element: by the place of its section in the page, then child by child. The text of a
// page's file and the page on screen are both read by these rules, so that an address means the same element in both.

export interface Elemento<E> {
  readonly localName: string
  readonly classes: readonly string[]
  readonly children: ArrayLike<E>
}

const SECOES = new Set(['section', 'header', 'footer', 'article', 'aside', 'nav', 'main', 'div'])

/** Neither these elements nor what is in them counts: the file and the page on screen needn't agree on them. */
const IGNORADAS = new Set(['script', 'style', 'template', 'noscript', 'svg', 'path', 'defs'])

export const conta = ({ localName }: { localName: string }): boolean => !IGNORADAS.has(localName)

export const filhosDe = <E extends Elemento<E>>({ children }: Pick<E, 'children'>): E[] =>
  Array.from(children).filter(conta)

const maisDeFora = <E extends Elemento<E>>(pai: Pick<E, 'children'>): E[] =>
  filhosDe(pai).flatMap(filho => (SECOES.has(filho.localName) ? [filho] : maisDeFora(filho)))

const PARTES = /^(?:section|article|header|footer)$/
/**
 * Elements that may be there only to hold sections, with what they then hold two of. A `div` or a menu in them says nothing,
 * as it may be a column of one section, and an article has a header and a footer of its own.
 */
const ENVOLVEM = new Map([
  ['main', PARTES],
  ['div', PARTES],
  ['article', /^section$/],
])

/** In the classes of boxes whose parts stand side by side: a section and its columns. */
const EM_COLUNAS = /\b(?:row|columns|grid-cols)\b/

const CONTEUDO = /^(?:h[1-6]|p|[uod]l|blockquote|table|img|picture|figure|video)$/

/** Whether more than sections is read in an element: where they took its place, the rest would be in none of them. */
const dizMais = <E extends Elemento<E>>(pai: E): boolean =>
  filhosDe(pai).some(
    filho => !SECOES.has(filho.localName) && (CONTEUDO.test(filho.localName) || dizMais(filho)),
  )

/** `soSecoes` says that these are whole sections, one below the other, and all that there is. */
function dividir<E extends Elemento<E>>(pai: E): { secoes: E[]; soSecoes: boolean } {
  const achadas = maisDeFora(pai)
  let soSecoes = !dizMais(pai) && !pai.classes.some(classe => EM_COLUNAS.test(classe))
  const secoes = achadas.flatMap(secao => {
    const { localName } = secao
    const partes = ENVOLVEM.get(localName)
    if (!partes) return [secao]
    const dentro = dividir(secao)
    const envolve =
      localName === 'main' ||
      (localName === 'div' && achadas.length === 1) ||
      (dentro.soSecoes && dentro.secoes.filter(um => partes.test(um.localName)).length > 1)
    if (!envolve || dentro.secoes.length < 2) return [secao]
    soSecoes &&= dentro.soSecoes
    return dentro.secoes
  })
  return { secoes, soSecoes }
}

/**
 * The sections of a page are its outermost section elements. Some of them only hold others and give way to these, when there
 * are two or more: a `main`, a `div` with everything in it, and whatever holds nothing but whole sections.
 */
export const secoesDe = <E extends Elemento<E>>(pagina: E): E[] => dividir(pagina).secoes

/** How many characters of a label the editor's column gets. */
export const MAX_ROTULO = { secao: 40, no: 44 } as const

const MAX_TEXTO = 60

/** What an element is known by beside its names: how its own text begins, or the picture that it shows. */
export const comecoDoTexto = (textos: readonly string[], src: string | null | undefined): string =>
  (textos.join('').trim() || src || '').replace(/\s+/g, ' ').slice(0, MAX_TEXTO)

/** What the person calls an element on the page. The editor's column knows more tags: see `main/site/editor/tipos.ts`. */
export function tipoDe(tag: string) {
  if (/^h[1-6]$/.test(tag)) return 'titulo'
  if (/^(p|span)$/.test(tag)) return 'texto'
  if (/^(a|button)$/.test(tag)) return 'botao'
  if (/^(img|picture|figure|video)$/.test(tag)) return 'imagem'
  if (/^[uo]l$/.test(tag)) return 'lista'
  return 'outro'
}

/** How the person is shown each kind. */
export const TIPOS = {
  titulo: { sinal: 'H', nome: 'título' },
  texto: { sinal: '¶', nome: 'texto' },
  botao: { sinal: '▭', nome: 'botão' },
  imagem: { sinal: '▣', nome: 'imagem' },
  lista: { sinal: '☰', nome: 'lista' },
  container: { sinal: '◫', nome: 'contêiner' },
  outro: { sinal: '·', nome: 'elemento' },
} as const
