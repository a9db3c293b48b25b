import type { Envio } from '../contrato'

export interface FamiliaDe3D {
  id: string
  nome: string
  resumo: string
  subs: { id: string; nome: string }[]
}

export interface Objeto3D {
  fonte: 'sketchfab' | 'polyhaven'
  precisaToken: boolean
  uid: string
  nome: string
  autor: string
  autorUrl: string
  licenca: string
  exigeCredito: boolean
  faces: number
  curtidas: number
  animado: boolean
  destaque: boolean
  thumb: string
  pagina: string
  tags: string[]
  formatos: { id: Envio<'TRESD_BAIXAR'>['formato']; bytes: number }[]
}

export interface ResultadoDe3D {
  itens: Objeto3D[]
  /** Where the next page begins, 0 when there is none. */
  proximo: number
  /** The English words that were searched. */
  consulta: string
  /** One of the collections didn't answer. */
  incompleto: boolean
}

/** One of the files that make up a model. */
export interface ArquivoDe3D {
  /** Its path from the model's main file, which comes first and names the others. */
  rel: string
  bytes: Uint8Array
}

/** How far the download of a model has come. */
export interface ProgressoDe3D {
  uid: string
  /** Whether the model comes only to be looked at, and isn't kept. */
  paraVer: boolean
  bytes: number
  /** 0 while the size isn't known. */
  total: number
}

export interface Baixado3D {
  id: string
  nome: string
  arquivos: number
  bytes: number
  fonte: 'polyhaven' | 'sketchfab' | 'desconhecida'
}
