// How the visual editor names an element: by the place of its section in the page, then child by child. The text of a
// page's file and the page on screen are both read by these rules, so that an address means the same element in both.

/** The fields are named as in the DOM, whose elements therefore fit as they are. */
export interface Elemento<E> {
  readonly localName: string
  readonly children: ArrayLike<E>
}

const SECOES = new Set(['section', 'header', 'footer', 'article', 'aside', 'nav', 'main', 'div'])

/** Neither these elements nor what is in them counts: the file and the page on screen needn't agree on it. */
const IGNORADAS = new Set(['script', 'style', 'template', 'noscript', 'svg', 'path', 'defs'])

export const conta = ({ localName }: { localName: string }): boolean => !IGNORADAS.has(localName)

export const filhosDe = <E extends Elemento<E>>({ children }: Pick<E, 'children'>): E[] =>
  Array.from(children).filter(conta)

const maisDeFora = <E extends Elemento<E>>(pai: Pick<E, 'children'>): E[] =>
  filhosDe(pai).flatMap(filho => (SECOES.has(filho.localName) ? [filho] : maisDeFora(filho)))

/**
 * The sections of a page are its outermost section elements. A `main`, or a `div` that holds everything, gives way to
 * the sections inside it when there are two or more.
 */
export function secoesDe<E extends Elemento<E>>(pagina: Pick<E, 'children'>): E[] {
  const achadas = maisDeFora(pagina)
  return achadas.flatMap(secao => {
    const involucro = secao.localName === 'main' || (secao.localName === 'div' && achadas.length === 1)
    const dentro = involucro ? secoesDe(secao) : []
    return dentro.length > 1 ? dentro : [secao]
  })
}

/** How many characters of an element's label the column gets. */
export const MAX_ROTULO = { secao: 40, no: 44 } as const

const MAX_TEXTO = 60

/** What an element is known by beside its names: how its own text begins, or the picture that it shows. */
export const comecoDoTexto = (textos: readonly string[], src: string | null | undefined): string =>
  (textos.join('').trim() || src || '').replace(/\s+/g, ' ').slice(0, MAX_TEXTO)

/** What the person calls an element on the page. */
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
