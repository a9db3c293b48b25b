import { semNomes } from '../../shared/semNomes'

/** The site's document. Its pictures and forms may bear any name, so nothing here asks the global one. */
export const documento = semNomes(document)

export const todosOsFilhos = (elemento: Element | null): Element[] =>
  elemento ? [...semNomes(elemento).children] : []

/** An element's own texts, without the white space between others. */
export const textosDe = (elemento: Element): Text[] =>
  [...semNomes(elemento).childNodes].filter(no => no instanceof Text).filter(({ data }) => data.trim())

export type Ponto = Pick<MouseEvent, 'clientX' | 'clientY'>

/** Whether what a node says lies under a point of the screen. */
export function estaSob(no: Node, { clientX: x, clientY: y }: Ponto): boolean {
  const alcance = documento.createRange()
  alcance.selectNodeContents(no)
  return [...alcance.getClientRects()].some(
    ({ left, top, right, bottom }) => x >= left && x <= right && y >= top && y <= bottom,
  )
}
