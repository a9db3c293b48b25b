/**
 * How wide the site is laid out, in the order of the buttons. How much room the preview has beside the chat is another
 * matter: that width is the chat's (`shared/larguraDoChat.ts`).
 */
export const LARGURAS = [
  { valor: 'mobile', texto: '375', teto: '375px' },
  { valor: 'tablet', texto: '768', teto: '768px' },
  { valor: 'cheio', texto: 'cheio', teto: '100%' },
] as const

export type LarguraId = (typeof LARGURAS)[number]['valor']
