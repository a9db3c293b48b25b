/** How wide the site may be laid out, in the order of the buttons. */
export const LARGURAS = [
  { valor: 'mobile', texto: '375', px: 375 },
  { valor: 'tablet', texto: '768', px: 768 },
  { valor: 'cheio', texto: 'cheio', px: null },
] as const

export type LarguraId = (typeof LARGURAS)[number]['valor']
