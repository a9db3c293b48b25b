import { corpo, estilo } from './leitura'

export interface Area {
  left: number
  right: number
  top: number
  bottom: number
}

/** What is left of an area of the element after what cuts off its overflow, and whether it follows the scroll. */
export function aVista(elemento: Element, { left, right, top, bottom }: Area): Area & { fixo: boolean } {
  let fixo = false
  for (let atual: Element | null = elemento; atual && atual !== corpo && !fixo; atual = atual.parentElement) {
    fixo = estilo(atual).position === 'fixed'
    if (atual === elemento || estilo(atual).overflowX === 'visible') continue
    const corte = atual.getBoundingClientRect()
    left = Math.max(left, corte.left)
    right = Math.min(right, corte.right)
    top = Math.max(top, corte.top)
    bottom = Math.min(bottom, corte.bottom)
  }
  return { left, right, top, bottom, fixo }
}
