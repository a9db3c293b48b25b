// A page's text as a tree of elements that remember where they stand, so that an edit changes their span and leaves
// every other character as the person or the agent wrote it. It reads tags, not documents: where a browser would mend
// the markup the two may differ, which those who edit have to notice.
import type { Elemento } from '../../shared/secoes'

export interface ElementoDoTexto extends Elemento<ElementoDoTexto> {
  readonly parentElement: ElementoDoTexto | null
  readonly children: ElementoDoTexto[]
  /** From the "<" of its start tag to just past its end tag. */
  readonly inicio: number
  fim: number
  /** What lies between its two tags. Without an end tag it ends where `fim` is. */
  readonly inicioDoConteudo: number
  fimDoConteudo: number
}

const VAZIAS = new Set([
  ...['img', 'br', 'hr', 'input', 'source', 'meta', 'link'],
  ...['area', 'base', 'col', 'embed', 'param', 'track', 'wbr'],
])

/** Far more than a page has that somebody can edit. What stands deeper isn't read. */
const MAX_ABERTOS = 512

/** A value in quotes may hold a ">". */
const ATRIBUTOS = `(?:=\\s*"[^"]*"?|=\\s*'[^']*'?|[^>])*`

/** What isn't closed reaches to the end of the page, as in a browser: so no character is read twice. */
const PEDACOS = new RegExp(
  [
    '<!--.*?(?:-->|$)',
    `<(script|style)(?=[\\s>])${ATRIBUTOS}>?.*?(?:</\\1\\s*>|$)`,
    `<(?<fecha>/?)(?<nome>[a-z][a-z\\d-]*)${ATRIBUTOS}>?`,
  ].join('|'),
  'gis',
)

/** The page as a whole is the element without a name. */
export function lerElementos(html: string): ElementoDoTexto {
  const pagina = novo('', null, 0, 0, html.length)
  const abertos = [pagina]
  for (const { 0: tag, index, groups } of html.matchAll(PEDACOS)) {
    const nome = groups?.nome?.toLowerCase()
    if (!nome) continue
    const depois = index + tag.length
    if (groups?.fecha) fechar(abertos, nome, index, depois)
    else if (abertos.length < MAX_ABERTOS) {
      const pai = abertos.at(-1)!
      const vazia = VAZIAS.has(nome)
      const filho = novo(nome, pai, index, depois, vazia ? depois : html.length)
      pai.children.push(filho)
      if (!vazia) abertos.push(filho)
    }
  }
  return pagina
}

const novo = (
  localName: string,
  parentElement: ElementoDoTexto | null,
  inicio: number,
  inicioDoConteudo: number,
  fim: number,
): ElementoDoTexto => ({
  localName,
  parentElement,
  children: [],
  inicio,
  inicioDoConteudo,
  fimDoConteudo: fim,
  fim,
})

/** An end tag also ends what was left open inside its element. One that ends nothing doesn't count. */
function fechar(abertos: ElementoDoTexto[], nome: string, inicio: number, fim: number): void {
  const lugar = abertos.findLastIndex(({ localName }) => localName === nome)
  if (lugar < 0) return
  const fechados = abertos.splice(lugar)
  for (const fechado of fechados) fechado.fim = fechado.fimDoConteudo = inicio
  fechados[0]!.fim = fim
}
