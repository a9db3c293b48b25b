/** A piece of the public UI collection. */
export interface Peca {
  id: string
  nome: string
  tipo: string
  tags: string[]
  autor: string
  markup: string
  css: string
}

export interface PecaDaGaleria extends Peca {
  licenca: string
  fonte: string
}

/** What the last download of the collection brought. */
export interface EstadoDoIndiceDePecas {
  sha: string
  baixadoEm: string
  guardadas: number
  /** How many pieces were set aside, by reason. */
  descartadas: Partial<Record<'caminho' | 'grande-demais' | 'sem-css' | 'vazia', number>>
  porTipo: Partial<Record<string, number>>
}

export interface EstadoDasPecas {
  temAcervo: boolean
  guardadas: number
  baixadoEm: string | null
  /** Whether the collection has changed since; null when nobody could be asked. */
  precisaAtualizar: boolean | null
  foraSemCss: number
  foraGrandes: number
  tipos: { id: string; nome: string; resumo: string; quantas: number }[]
}

export interface ProgressoDasPecas {
  fase: 'conferindo' | 'baixando' | 'lendo' | 'gravando' | 'pronto'
  feitos: number
  total: number
}
