// Keeps the conversation scrolled to its end while the person is there. What grows is heard of after the page has been
// laid out and before it is painted, so to follow costs no layout of its own, whatever the reason: text, a card, another
// width.
import type { KeyboardEvent, WheelEvent } from 'react'
import { Observavel } from '../../base/observavel'

/** Whoever is this near to the end, in pixels, is there. */
const PERTO_DO_FIM = 48
/** How many frames the way back to the end takes. */
const DESCIDA = 16
/** With Tab, the page goes to where the focus is. */
const TECLAS_QUE_SOBEM = ['ArrowUp', 'PageUp', 'Home', 'Tab']
/** By then, in milliseconds, a key, the wheel or a finger has begun to scroll. */
const ARRANQUE = 150

export class Rolagem {
  /** The person is reading further up. */
  readonly longe = new Observavel(false)
  #caixa!: HTMLElement
  #topo = 0
  /** Until this movement is over, what grows doesn't pull at it. */
  #movimento: 'subindo' | 'descendo' | null = null
  /** To follow what grows would end a scroll that the person is just beginning. */
  #livreAte = 0
  /** The scroll bar, and a selection that is drawn beyond the edge, scroll for as long as the button is held down. */
  #apertado = false

  /** For the `ref` of the scrolling box, whose first child holds the conversation. */
  readonly ligar = (caixa: HTMLElement | null) => {
    if (!caixa) return
    this.#caixa = caixa
    this.#topo = 0
    this.longe.mudar(false)
    const tamanho = new ResizeObserver(() => this.#seguir())
    tamanho.observe(caixa)
    tamanho.observe(caixa.firstElementChild!)
    return () => tamanho.disconnect()
  }

  readonly rolou = (): void => {
    const falta = this.#falta()
    const { scrollTop } = this.#caixa
    const acima = scrollTop < this.#topo && falta >= 1
    const subiu = acima && this.#pelaPessoa()
    this.#topo = scrollTop
    if (subiu) this.#movimento = 'subindo'
    // A card that goes takes the end up with it, and something else may have come since.
    else if (acima) this.#seguir()
    // Only moving up leaves the end: otherwise something has just been added below it.
    if (subiu || falta <= PERTO_DO_FIM) this.longe.mudar(falta > PERTO_DO_FIM)
  }

  readonly parou = (): void => {
    if (this.#movimento !== 'subindo') return
    this.#movimento = null
    this.longe.mudar(this.#falta() > PERTO_DO_FIM)
  }

  readonly teclou = ({ key, shiftKey }: KeyboardEvent): void => {
    if (TECLAS_QUE_SOBEM.includes(key) || (key === ' ' && shiftKey)) this.arrastou()
  }

  readonly girou = ({ deltaY }: WheelEvent): void => {
    if (deltaY < 0) this.arrastou()
  }

  readonly arrastou = (): void => {
    this.#livreAte = performance.now() + ARRANQUE
  }

  readonly apertou = (): void => {
    this.#apertado = true
    for (const fim of ['pointerup', 'pointercancel']) addEventListener(fim, this.#soltar, { once: true })
  }

  readonly #soltar = (): void => {
    this.#apertado = false
  }

  /** Glides over the last stretch only: what lies further up is neither read on the way nor drawn. */
  readonly acompanhar = (): void => {
    const caixa = this.#caixa
    this.longe.mudar(false)
    this.#movimento = 'descendo'
    caixa.scrollTop = Math.max(caixa.scrollTop, caixa.scrollHeight - 2 * caixa.clientHeight)
    this.#deslizar(matchMedia('(prefers-reduced-motion: reduce)').matches ? 1 : DESCIDA)
    caixa.focus({ preventScroll: true })
  }

  #pelaPessoa(): boolean {
    return this.#movimento === 'subindo' || this.#apertado || performance.now() < this.#livreAte
  }

  #seguir(): void {
    const livre = this.longe.valor || this.#movimento || performance.now() < this.#livreAte
    if (!livre) this.#descer(1)
  }

  /** Slows down towards the end, wherever that is by then. Whoever scrolls up meanwhile stops it. */
  #deslizar(quadros: number): void {
    if (this.#movimento !== 'descendo') return
    this.#descer(1 - (1 - 1 / quadros) ** 2)
    if (quadros === 1) this.#movimento = null
    else requestAnimationFrame(() => this.#deslizar(quadros - 1))
  }

  /** Goes this part of the way that is left. */
  #descer(parte: number): void {
    this.#caixa.scrollTop += this.#falta() * parte
    this.#topo = this.#caixa.scrollTop
  }

  #falta(): number {
    const { scrollTop, scrollHeight, clientHeight } = this.#caixa
    return scrollHeight - scrollTop - clientHeight
  }
}
