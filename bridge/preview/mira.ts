// What the person sees at a point of the page. That needn't be what the browser says: a transparent link may lie over a whole
// card, and the label in a field or on a disabled button lets the mouse through.
import { estaSob, filhosDe, type Ponto, textosDe } from './dom'

/** `alvo` is what the browser says. */
export function vistoEm(alvo: Element, ponto: Ponto): Element {
  const solto = alvo.parentElement && textoSolto(alvo.parentElement, ponto)
  if (solto) return solto
  for (const elemento of document.elementsFromPoint(ponto.clientX, ponto.clientY)) {
    if (elemento.matches(CHEIOS) || textosDe(elemento).some(texto => estaSob(texto, ponto))) return elemento
    const { backgroundColor, backgroundImage } = getComputedStyle(elemento)
    if (backgroundImage !== 'none' || !/(, 0\)|^transparent)$/.test(backgroundColor)) break
  }
  return alvo
}

const CHEIOS = 'img, svg, video, canvas, iframe, object, embed, input, select, textarea, hr'

/** A text that the mouse goes through. */
function textoSolto(pai: Element, ponto: Ponto): Element | undefined {
  for (const filho of filhosDe(pai)) {
    const { left, top, right, bottom } = filho.getBoundingClientRect()
    const { clientX: x, clientY: y } = ponto
    if (x < left || x > right || y < top || y > bottom) continue
    const achado = textoSolto(filho, ponto)
    if (achado) return achado
    if (
      textosDe(filho).some(texto => estaSob(texto, ponto)) &&
      getComputedStyle(filho).pointerEvents === 'none' &&
      filho.checkVisibility({ opacityProperty: true, visibilityProperty: true })
    )
      return filho
  }
  return undefined
}
