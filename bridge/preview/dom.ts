const { get: lerFilhos } = Object.getOwnPropertyDescriptor(Element.prototype, 'children')!

/** A form with a field called "children" gives that field for them. */
export const todosOsFilhos = (elemento: Element | null): Element[] =>
  elemento ? [...(lerFilhos!.call(elemento) as HTMLCollection)] : []

/** An element's own texts, without the white space between others. */
export const textosDe = ({ childNodes }: Element): Text[] =>
  [...childNodes].filter(no => no instanceof Text).filter(({ data }) => data.trim())

export type Ponto = Pick<MouseEvent, 'clientX' | 'clientY'>

/** Whether what a node says lies under a point of the screen. */
export function estaSob(no: Node, { clientX: x, clientY: y }: Ponto): boolean {
  const alcance = document.createRange()
  alcance.selectNodeContents(no)
  return [...alcance.getClientRects()].some(
    ({ left, top, right, bottom }) => x >= left && x <= right && y >= top && y <= bottom,
  )
}
