/** How wide the site may be laid out, in the order of the buttons. */
export const LARGURAS = [
  { valor: 'mobile', texto: '375', teto: '375px' },
  { valor: 'tablet', texto: '768', teto: '768px' },
  { valor: 'cheio', texto: 'cheio', teto: '100%' },
] as const

export type LarguraId = (typeof LARGURAS)[number]['valor']
