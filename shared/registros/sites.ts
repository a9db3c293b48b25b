import type { ForcaId } from '../forca'
import type { ModeloId } from '../modelos'

/** A site as the page knows it; its real path stays in the main process. */
export interface ProjectSummary {
  id: string
  name: string
  createdAt: string
  displayPath: string
  tipo: 'vite' | 'estatico'
  /** A data URL. */
  logo: string | null
  /** Who made the template that the site began with. */
  autor?: string
}

export interface ProjectSettings {
  model: ModeloId
  forca: ForcaId
  /** Null for no spending cap. */
  budgetUsd: number | null
  gastoUsd: number
}

/** One commit of a site's working copy. */
export interface Checkpoint {
  sha: string
  label: string
  at: string
  /** Claude made it at a request, which is its label. */
  deClaude?: boolean
}

/** How far a site has come on its way to running. */
export type EtapaDoDev =
  | { passo: 'instalando' | 'subindo' | 'falhou'; detalhe: string }
  /**
   * Comes again with each page that the preview has loaded; `pagina` is null for one that isn't the site's.
   */
  | { passo: 'no-ar'; porta: number; pagina?: string | null }
  | { passo: 'parado' }

export type ServidorDoSite =
  { running: true; port: number; url: string } | { running: false; port: null; url: null }

export interface PaginaDoSite {
  /** Relative to the working copy, with "/" on every system. */
  rel: string
  /** Place in the list, from 1. */
  numero: number
  entrada: boolean
  nome?: string
  titulo?: string
}

/** One time that the working copy went into the official folder. */
export interface Publicacao {
  id: string
  quando: string
  /** The newest checkpoint at that time. */
  sha: string | null
  escritos: number
  removidos: number
  /** The folder that keeps the official folder as it was before. */
  instantaneo: string
  desfeita?: true
}

export interface EstadoDaPublicacao {
  pendente: boolean
  /** The official folder, as the person may see it. */
  pasta: string
  publicacoes: Publicacao[]
  pontos: (Checkpoint & { publicado: boolean })[]
}

export interface EstadoDaMemoria {
  /** The person has written the site's briefing. */
  tem: boolean
  texto: string
  compartilhada: boolean
}

/** The shared memory of all sites. */
export interface EstadoDoAcervo {
  existe: boolean
  ligado: boolean
  sites: number
  features: number
  onde: string
  atualizadoEm: string | null
}
