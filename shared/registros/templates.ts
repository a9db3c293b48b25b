import type { Monograma, PaginaDeBusca } from './catalogo'
import type { Resultado } from './resultado'

/** What it takes to run a template: nothing, an install and a build, or an engine that isn't run here. */
export type Motor = 'estatico' | 'node' | 'outro'

/** A site template on GitHub. */
export interface TemplateDeSite {
  id: string
  repo: string
  autor: string
  foto: string
  nome: string
  resumo: string
  estrelas: number
  linguagem: string
  licenca: string
  /** A site made of it may be delivered to a client without asking the author. */
  livre: boolean
  ramo: string
  demo: string
  motor: Motor
  nicho: string
  tags: string[]
  kb: number
  atualizadoEm: string
  curado?: true
  /** `demo` leads only to a page about the template. */
  ficha?: true
  /** Whether the demo answers; absent until it was first checked. */
  vivo?: boolean
}

export interface Contado<Id extends string = string> {
  id: Id
  quantos: number
}

export interface PaginaDeTemplates extends PaginaDeBusca<TemplateDeSite> {
  /** How many templates each filter would show, with all else as it is chosen. */
  nichos: Contado[]
  motores: Contado<Motor>[]
  casas: Contado[]
  /** How many more the search would show without the filter on licences. */
  semLicenca: number
  /** How many templates the whole catalog has for a search that finds no hand-picked one. */
  noCatalogo: number
}

/** Why a preview doesn't open where this machine reaches nothing: then neither its author nor its site is to blame. */
export const SEM_INTERNET = 'sem internet, a prévia não abre'

/** What the last download of the template index brought. */
export interface EstadoDoIndiceDeTemplates {
  baixadoEm: string
  guardados: number
  livres: number
  estaticos: number
  /** The search with which the next download goes on; null when the index is complete. */
  continuaEm: number | null
}

export interface EstadoDosTemplates {
  temIndice: boolean
  guardados: number
  escondidos: number
  vistoriados: number
  livres: number
  estaticos: number
  baixadoEm: string | null
  /** A part of the index is still missing. */
  incompleto: boolean
  nichos: { id: string; nome: string; resumo: string; quantos: number }[]
  /** The ids of the templates whose files are on this machine. */
  baixados: string[]
}

export interface ProgressoDosTemplates {
  topico: string
  feitos: number
  total: number
  achados: number
}

export interface AutorDoTemplate extends Monograma {
  nome: string
  /** Data URLs. */
  foto: string | null
  capa: string | null
  tituloDoSite: string
  /** There was no network: another try may bring more. */
  provisorio?: true
}

/** Why an entry of a downloaded archive was left out. */
export type RecusaDeEntrada =
  | 'nome-vazio'
  | 'caractere-proibido'
  | 'absoluto'
  | 'nome-longo'
  | 'fundo-demais'
  | 'travessia'
  | 'pasta-pulada'
  | 'instrucao-de-agente'
  | 'extensao'
  | 'grande-demais'
  /** The entries before this one fill the folder. */
  | 'sem-lugar'

export type DownloadDeTemplate = Resultado<{
  arquivos: number
  motor: Motor
  pulados: Partial<Record<RecusaDeEntrada, number>>
}>
