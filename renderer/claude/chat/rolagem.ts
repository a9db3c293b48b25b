// Keeps the conversation scrolled to its end while the person is there. Whatever makes it grow, a ResizeObserver tells of it
// after the layout and before the paint, so to follow costs no layout of its own.
import type { KeyboardEvent, WheelEvent } from 'react'
import { Observavel } from '../../base/observavel'

/** Who is no further from the end than this, in pixels, counts as being there. */
const PERTO_DO_FIM = 48
/** How many frames the way back to the end takes. */
const DESCIDA = 16
/** Keys that may scroll up. Tab does so when it moves the focus to something further up. */
const TECLAS_QUE_SOBEM = ['ArrowUp', 'PageUp', 'Home', 'Tab']
/** How many milliseconds after it was used a key, the wheel or a finger has begun to scroll. */
const ARRANQUE = 150

export class Rolagem {
  /** The person is reading further up. */
  readonly longe = new Observavel(false)
  #caixa!: HTMLElement
  #topo = 0
  /** A scroll that is under way. Until it ends, new text doesn't scroll to the end. */
  #movimento: 'subindo' | 'descendo' | null = null
  /** Until this time new text doesn't scroll either: it would stop a scroll that the person is just beginning. */
  #livreAte = 0
  /**
   * The button of the pointer is held down: on the scroll bar, or in a selection that is drawn beyond the edge, it scrolls
   * all the while.
   */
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
    // The end has moved up because a card has disappeared, and something new may have come below it.
    else if (acima) this.#seguir()
    // The person leaves the end only by scrolling up. If it is far without that, something has just been added.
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

  /** Scrolls back to the end, gliding over the last stretch only: what lies further up needn't be drawn for it. */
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

  /** One step of the glide, each smaller than the last. The end may move meanwhile; a person who scrolls up stops it. */
  #deslizar(quadros: number): void {
    if (this.#movimento !== 'descendo') return
    this.#descer(1 - (1 - 1 / quadros) ** 2)
    if (quadros === 1) this.#movimento = null
    else requestAnimationFrame(() => this.#deslizar(quadros - 1))
  }

  /** Scrolls over this part of the way that is left. */
  #descer(parte: number): void {
    this.#caixa.scrollTop += this.#falta() * parte
    this.#topo = this.#caixa.scrollTop
  }

  #falta(): number {
    const { scrollTop, scrollHeight, clientHeight } = this.#caixa
    return scrollHeight - scrollTop - clientHeight
  }
}
