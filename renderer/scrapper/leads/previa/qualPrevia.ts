// Whose preview is to be seen: that of the card under the pointer, or of the one with the keyboard's focus, whichever came last.
// The cards only say whose they are, and aren't drawn for it.
import type { RefObject } from 'react'
import { vaiPara } from './rumoDoPonteiro'
import { CARD, devolverFoco, type Lugar, lugarDe, seguir } from './teclado'

/** A lead, and where its card lies in the window. */
export interface Alvo {
  id: string
  esq: number
  dir: number
  y: number
}

/** How long a preview stays when the pointer leaves its card, as to cross the gap between them. */
const CARENCIA_MS = 260
/** A pointer that hasn't moved for so long has come to rest. */
const REPOUSO_MS = 120
/** Two notches of a wheel that is turned calmly lie less than this apart. */
const ENTRE_VOLTAS_MS = 350
/** The pointer's place so long ago tells where it is going. */
const RASTRO_MS = 80

/** Follows pointer and keyboard until `parar`. */
export function vigiar(previa: RefObject<HTMLElement | null>, mostrar: (alvo: Alvo | null) => void) {
  let aberto: Lugar | null = null
  let comTeclado = false
  /** The card under the pointer, or the preview. */
  let ponteiro: Element | null = null
  /** The pointer's last places, the newest first. */
  let rastro = [{ x: -1, y: -1, quando: 0 }]
  let saida = 0
  let repouso = 0

  function onde(alvo: EventTarget | null): Element | null {
    if (!(alvo instanceof Element)) return null
    return previa.current?.contains(alvo) ? previa.current : alvo.closest(CARD)
  }

  function ir(lugar: Element | null): void {
    clearTimeout(saida)
    saida = lugar ? 0 : sair()
    if (lugar && lugar !== previa.current) abrir(lugar as HTMLElement)
  }
  function abrir(card: HTMLElement): void {
    if (aberto && aberto.card !== card) devolverFoco(previa.current, aberto)
    aberto = lugarDe(card)
    const { left, right, top } = card.getBoundingClientRect()
    mostrar({ id: card.dataset.lead!, esq: Math.round(left), dir: Math.round(right), y: Math.round(top) })
  }
  function fechar(): void {
    if (aberto) devolverFoco(previa.current, aberto)
    aberto = null
    clearTimeout(saida)
    saida = 0
    mostrar(null)
  }

  /** Closes the preview after a moment, unless the pointer is on its way there, however long that takes. */
  const sair = (): number =>
    window.setTimeout(() => {
      const [agora] = rastro
      const anda = performance.now() - agora!.quando < CARENCIA_MS
      const volta =
        anda && previa.current && vaiPara(previa.current.getBoundingClientRect(), rastro.at(-1)!, agora!)
      if (volta) saida = sair()
      else fechar()
    }, CARENCIA_MS)

  /** The pointer may only be passing by: where it comes to rest tells which card it means. */
  function descansar(espera = REPOUSO_MS): void {
    clearTimeout(repouso)
    repouso = window.setTimeout(() => {
      const { x, y } = rastro[0]!
      ir((ponteiro = onde(document.elementFromPoint(x, y))))
    }, espera)
  }

  const fim = new AbortController()
  const quando = <T extends keyof DocumentEventMap>(tipo: T, escuta: (evento: DocumentEventMap[T]) => void) =>
    document.addEventListener(tipo, escuta, { capture: true, signal: fim.signal })

  // Only a moving pointer points at a card, not a resting one under which a card comes to lie.
  quando('pointermove', ({ target, clientX, clientY, timeStamp }) => {
    const antes = rastro.findIndex(({ quando }) => timeStamp - quando > RASTRO_MS)
    rastro = [
      { x: clientX, y: clientY, quando: timeStamp },
      ...rastro.slice(0, antes < 0 ? undefined : antes + 1),
    ]
    const lugar = onde(target)
    if (lugar === ponteiro) return
    comTeclado = false
    if (lugar?.matches(CARD)) return descansar()
    clearTimeout(repouso)
    ir((ponteiro = lugar))
  })
  quando('pointerout', ({ relatedTarget }) => {
    if (relatedTarget || !ponteiro) return
    ir((ponteiro = null))
  })
  quando('pointerdown', ({ target }) => onde(target) || ir(null))
  quando('focusin', ({ target, relatedTarget }) => {
    if (!(target as Element).matches(':focus-visible') || onde(target) === onde(relatedTarget)) return
    comTeclado = true
    ir(onde(target))
  })
  quando('keydown', evento => aberto && previa.current && seguir(evento, previa.current, aberto))

  // While cards run along under the pointer, none is pointed at.
  quando('wheel', () => {
    comTeclado = false
  })
  quando('scroll', ({ target }) => {
    if (!(target as ParentNode).querySelector(CARD)) return
    if (comTeclado) return void (aberto?.card.isConnected && abrir(aberto.card))
    saida ||= sair()
    descansar(ENTRE_VOLTAS_MS)
  })
  window.addEventListener('resize', fechar, { signal: fim.signal })

  return {
    fechar,
    parar() {
      fim.abort()
      clearTimeout(saida)
      clearTimeout(repouso)
    },
  }
}
