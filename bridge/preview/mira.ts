// What the person sees at a point of the page. That needn't be what the browser says: a transparent link may lie over a whole
// card, a veil over the photograph that the pointer is on, and the label in a field lets the mouse through.
import { semNomes } from '../../shared/semNomes'
import { estaSob, type Ponto, textosDe, todosOsFilhos } from './dom'
import { pilhaEm } from './marcas'

const IMAGENS = 'img, video, canvas, svg'
const CHEIOS = `${IMAGENS}, iframe, object, embed, input, select, textarea, hr`

/** The element that the person sees at a point; `alvo` is what the browser says. */
export function vistoEm(alvo: Element, ponto: Ponto): Element {
  const { parentElement } = semNomes(alvo)
  const solto = parentElement && textoSolto(parentElement, ponto)
  if (solto) return solto
  const pilha = pilhaEm(ponto)
  for (const [i, elemento] of pilha.entries()) {
    if (semNomes(elemento).matches(CHEIOS) || temTextoSob(elemento, ponto)) return elemento
    if (cobre(elemento) && !pilha.slice(i + 1).some(foto => ehVeuDe(foto, elemento))) break
  }
  return alvo
}

const temTextoSob = (elemento: Element, ponto: Ponto) =>
  textosDe(elemento).some(texto => estaSob(texto, ponto))

function cobre(elemento: Element): boolean {
  const { backgroundColor, backgroundImage } = getComputedStyle(elemento)
  return backgroundImage !== 'none' || !/, 0\)$/.test(backgroundColor)
}

const FOLGA = 8

function ehVeuDe(foto: Element, veu: Element): boolean {
  const [a, b] = [foto, veu].map(um => semNomes(um).getBoundingClientRect()) as [DOMRect, DOMRect]
  const lados = ['left', 'top', 'right', 'bottom'] as const
  return semNomes(foto).matches(IMAGENS) && lados.every(lado => Math.abs(a[lado] - b[lado]) < FOLGA)
}

/** The text at a point that the mouse goes through, such as the label in a field. */
function textoSolto(pai: Element, ponto: Ponto): Element | undefined {
  for (const filho of todosOsFilhos(pai)) {
    const { left, top, right, bottom } = semNomes(filho).getBoundingClientRect()
    const { clientX: x, clientY: y } = ponto
    if (x < left || x > right || y < top || y > bottom) continue
    const achado = textoSolto(filho, ponto)
    if (achado) return achado
    if (
      getComputedStyle(filho).pointerEvents === 'none' &&
      temTextoSob(filho, ponto) &&
      semNomes(filho).checkVisibility({ opacityProperty: true, visibilityProperty: true })
    )
      return filho
  }
  return undefined
}
