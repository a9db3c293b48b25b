// What several public catalogs have in common.

/** Stands in for a missing picture: one or two letters on a hue. */
export interface Monograma {
  letras: string
  matiz: number
}

/** A well-known thing explained to someone who has never heard of it. */
export interface Verbete {
  titulo: string
  resumo: string
  ajuda: string[]
  exemplo: string
}

/** How popular something is on GitHub, in five bands. */
export type Faixa = 1 | 2 | 3 | 4 | 5

/** One page of a search, counted from 0. */
export interface PaginaDeBusca<Item> {
  total: number
  pagina: number
  paginas: number
  itens: Item[]
}
