// A page's text as a tree of elements that remember where they stand, so that an edit changes their span and leaves
// every other character as the person or the agent wrote it. It reads tags, not documents: where a browser would mend
// the markup the two may differ, which those who edit have to notice.
import { type Elemento, IGNORADAS } from '../../shared/secoes'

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

/** A value in quotes may hold a ">". */
const ATRIBUTOS = `(?:"[^"]*"|'[^']*'|[^'">])*`

const PEDACOS = new RegExp(
  [
    '<!--.*?(?:-->|$)',
    `<(${IGNORADAS.join('|')})(?=[\\s>])${ATRIBUTOS}>.*?</\\1\\s*>`,
    `<(?<fecha>/?)(?<nome>[a-z][a-z\\d-]*)${ATRIBUTOS}>`,
  ].join('|'),
  'gis',
)

/** The page as a whole is the element without a name. */
export function lerElementos(html: string): ElementoDoTexto {
  const pagina = novo('', null, 0, 0, html.length)
  let aberto = pagina
  for (const { 0: tag, index, groups } of html.matchAll(PEDACOS)) {
    const nome = groups?.nome?.toLowerCase()
    if (!nome) continue
    const depois = index + tag.length
    if (groups?.fecha) aberto = fechar(aberto, nome, index, depois)
    else if (VAZIAS.has(nome)) aberto.children.push(novo(nome, aberto, index, depois, depois))
    else {
      const filho = novo(nome, aberto, index, depois, html.length)
      aberto.children.push(filho)
      aberto = filho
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

/** Ends the innermost open element of this name, and with it those that were left open inside. */
function fechar(aberto: ElementoDoTexto, nome: string, inicio: number, fim: number): ElementoDoTexto {
  let alvo: ElementoDoTexto | null = aberto
  while (alvo && alvo.localName !== nome) alvo = alvo.parentElement
  if (!alvo?.parentElement) return aberto
  for (let dentro = aberto; dentro !== alvo; dentro = dentro.parentElement!)
    dentro.fim = dentro.fimDoConteudo = inicio
  alvo.fimDoConteudo = inicio
  alvo.fim = fim
  return alvo.parentElement
}
