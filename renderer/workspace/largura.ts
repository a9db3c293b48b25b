import { CHAT_MAX, CHAT_MIN } from '../../shared/larguraDoChat'

/** Leaves the preview its share of the window, and in a zoomed one room for its controls. */
export const larguraMaxima = (janela: number) => Math.min(CHAT_MAX, Math.round(janela * 0.72), janela - 270)

/** The width nearest to the wanted one that the chat column may have in a window of that width. */
export const larguraPossivel = (pedida: number, janela: number) =>
  Math.round(Math.min(Math.max(pedida, CHAT_MIN), larguraMaxima(janela)))
