// How wide the chat column is. All sites have the same width, and it is kept over restarts.
import { CHAT_MAX, CHAT_MIN, CHAT_PADRAO } from '../../../shared/larguraDoChat'
import { Observavel } from '../../base/observavel'

export const larguraDoChat = new Observavel(CHAT_PADRAO)

export function lerLargura(): void {
  mivo.layout.get().then(
    ({ chatW }) => larguraDoChat.mudar(chatW),
    () => undefined,
  )
}

export function guardarLargura(): void {
  mivo.layout.set(larguraDoChat.valor).catch(() => undefined)
}

/**
 * The width nearest to the wanted one that the column may have in a window of that width. The preview keeps its share,
 * and in a zoomed window room for its controls.
 */
export const larguraPossivel = (pedida: number, janela: number) =>
  Math.round(Math.min(Math.max(pedida, CHAT_MIN), CHAT_MAX, janela * 0.72, janela - 270))

/** The width that shows, as a CSS length, which follows the window's width by itself. */
export const larguraVisivel = (escolhida: number) => `min(${escolhida}px, 72vw, 100vw - 270px)`
