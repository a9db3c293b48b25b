import { areaDe, corpo, estilo, paiDe } from './leitura'

export interface Area {
  left: number
  right: number
  top: number
  bottom: number
}

/**
 * Which part of an area of the element can be seen, as elements around it may cut it off, and whether it keeps its place
 * when the page scrolls.
 */
export function aVista(elemento: Element, { left, right, top, bottom }: Area): Area & { fixo: boolean } {
  let fixo = false
  for (let atual: Element | null = elemento; atual && atual !== corpo && !fixo; atual = paiDe(atual)) {
    fixo = estilo(atual).position === 'fixed'
    if (atual === elemento || estilo(atual).overflowX === 'visible') continue
    const corte = areaDe(atual)
    left = Math.max(left, corte.left)
    right = Math.min(right, corte.right)
    top = Math.max(top, corte.top)
    bottom = Math.min(bottom, corte.bottom)
  }
  return { left, right, top, bottom, fixo }
}
