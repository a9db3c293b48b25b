// The width of the chat column, in pixels. One width holds for every site.
export const CHAT_PADRAO = 420
export const CHAT_MIN = 320
export const CHAT_MAX = 1_200
