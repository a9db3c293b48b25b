// The keyboard's way over the board: the buttons of a card, those of its preview, the next card. The preview lies behind all
// cards, so Tab is helped over.
import { focarTitulo } from '../../../base/controles/foco'

/** A card and where it stands, or stood: an analysis may take its lead to another column. */
export interface Lugar {
  card: HTMLElement
  coluna: Element
  posicao: string
}

export const CARD = '[data-lead]'

export const lugarDe = (card: HTMLElement): Lugar => ({
  card,
  coluna: card.closest('section')!,
  posicao: card.ariaPosInSet!,
})

/** The card, or else the one that has taken its place in the column. */
const cardEm = ({ card, coluna, posicao }: Lugar) =>
  card.isConnected
    ? card
    : (coluna.querySelector<HTMLElement>(`[aria-posinset="${posicao}"]`) ??
      coluna.querySelector<HTMLElement>(`${CARD}:last-child`))

/** What Tab stops at, within a card or a preview; a text only when it scrolls. */
const paradas = (dentro: Element | null) =>
  [
    ...(dentro?.querySelectorAll<HTMLElement>('input:checked, .lead-previa-texto, button:enabled') ?? []),
  ].filter(alvo => alvo.tabIndex >= 0 || alvo.scrollHeight > alvo.clientHeight)

/** Gives the focus back to the card when its preview closes, or goes on to another lead. */
export function devolverFoco(previa: HTMLElement | null, lugar: Lugar): void {
  if (!previa?.contains(document.activeElement)) return
  cardEm(lugar)?.focus({ preventScroll: true })
  if (previa.contains(document.activeElement)) focarTitulo()
}

/**
 * Has Tab go from a card into its preview, and on to the next card. The focus is put right before the next
 * place, since the browser then moves it on by one.
 */
export function seguir(evento: KeyboardEvent, previa: HTMLElement, lugar: Lugar): void {
  if (evento.key !== 'Tab') return
  const { activeElement } = document
  const card = cardEm(lugar)
  const saida = paradas(card).at(-1)
  if (evento.shiftKey) {
    if (activeElement !== previa && activeElement !== paradas(previa)[0]) return
    evento.preventDefault()
    saida?.focus()
  } else if (activeElement === saida) previa.focus()
  else if (activeElement === paradas(previa).at(-1)) {
    if (card !== lugar.card) card?.focus()
    // After the last card, Tab leaves the board from the preview as it would from the card.
    else if (card !== [...document.querySelectorAll(CARD)].at(-1)) saida?.focus()
  }
}
