import { type RefObject, useLayoutEffect } from 'react'
import { acharLugar, type Caixa, caixaEm, type Janela, seTocam } from './lugar'
import { type Ocupado, olharJanela } from './ocupados'

/** In a narrow gap the text takes more lines. */
const LARGURAS = [380, 290, 200]
/** Text arrives, lists scroll and dialogs open while a notice is there. */
const OLHAR_MS = 200

/**
 * Keeps the notices in `area` where nothing is read or pressed; there may be no such place in a full window. On another
 * `tela` each looks for its place anew.
 */
export function useLugar(
  area: RefObject<HTMLElement | null>,
  avisos: readonly unknown[],
  tela: string | undefined,
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: see `tela`
  useLayoutEffect(() => {
    if (!avisos.length || !area.current) return
    const { current } = area
    acomodar(current, true)
    const relogio = setInterval(acomodar, OLHAR_MS, current)
    const apontar = (evento: PointerEvent) => darPassagem(current, evento)
    window.addEventListener('pointermove', apontar)
    return () => {
      clearInterval(relogio)
      window.removeEventListener('pointermove', apontar)
    }
  }, [area, avisos, tela])
}

const avisosEm = (area: HTMLElement) => area.querySelectorAll<HTMLElement>('.aviso:not(.de-saida)')

const tamanhoDe = ({ offsetWidth: largura, offsetHeight: altura }: HTMLElement) => ({ largura, altura })

/** Without the movement it may be in. */
const caixaDe = (aviso: HTMLElement) => caixaEm(aviso.offsetLeft, aviso.offsetTop, tamanhoDe(aviso))

/** The oldest first: those above it fall when it goes. `todos` moves those as well that are in nobody's way. */
function acomodar(area: HTMLElement, todos = false): void {
  const { janela, ocupados } = olharJanela(area)
  for (const aviso of avisosEm(area)) {
    const atual = caixaDe(aviso)
    const fica = !todos && !ocupados.some(ocupado => seTocam(atual, ocupado))
    if (!fica) por(aviso, acharLivre(aviso, janela, ocupados))
    ocupados.push({ ...caixaDe(aviso), peso: 3 })
  }
}

/** In a full window it may lie over text, and at worst over controls: then it gives way to the pointer. */
function acharLivre(aviso: HTMLElement, janela: Janela, ocupados: readonly Ocupado[]): Caixa {
  for (const minimo of [0, 1, 2, 3]) {
    const contam = ocupados.filter(({ peso }) => peso >= minimo)
    const cobre = minimo > 1
    aviso.toggleAttribute('data-cede', cobre)
    for (const largura of LARGURAS) {
      aviso.style.maxWidth = `${largura}px`
      const lugar = acharLugar(tamanhoDe(aviso), janela, contam, cobre)
      if (lugar) return lugar
    }
  }
  return caixaEm(8, 8, tamanhoDe(aviso))
}

const CURVA = 'cubic-bezier(0.2, 0.8, 0.2, 1)'

function por(aviso: HTMLElement, lugar: Caixa): void {
  const [left, top] = [Math.round(lugar.left), Math.round(lugar.top)]
  const [x, y] = [aviso.offsetLeft - left, aviso.offsetTop - top]
  const chegou = aviso.style.left !== ''
  aviso.style.left = `${left}px`
  aviso.style.top = `${top}px`
  if (chegou && (x || y))
    aviso.animate({ translate: [`${x}px ${y}px`, '0 0'] }, { duration: 160, easing: CURVA })
}

/** One that lies over something fades under the pointer: whoever points there reads, scrolls or presses that. */
function darPassagem(area: HTMLElement, { clientX: x, clientY: y }: PointerEvent): void {
  for (const aviso of avisosEm(area))
    aviso.toggleAttribute('data-apontado', seTocam(caixaDe(aviso), caixaEm(x, y, { largura: 0, altura: 0 })))
}
