// What is measured of a site that the person likes. Only types: the functions that run in its page are compiled apart, and
// speak of the same records. Sizes are in px.

export interface Secao {
  tag: string
  /** Its ARIA role. */
  papel: string
  /** How many windows high it is. */
  alturas: number
  colunas: number
  /** Cards and the like. */
  repetidos: number
  titulo: string
  /** Of the heading that has the title; 0 for none. */
  nivel: number
  /** An image or a gradient fills it. */
  comFundo: boolean
}

export interface MedidasDaReferencia {
  titulo: string
  larguraJanela: number
  /** Of the column that holds the contents; 0 when there is none. */
  larguraDoMiolo: number
  secoes: Secao[]
  /** From the largest letters to the smallest. */
  escala: number[]
  fontes: string[]
  cores: string[]
  /** Between one section and the next. */
  respiros: number[]
  navGrudada: boolean
  itensDeNav: number
  cantos: number
}
