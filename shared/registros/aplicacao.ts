import type { Navegador } from '../ajustes'
import type { FeatureId } from '../features'

export type ThemePreference = 'system' | 'light' | 'dark'
export type ResolvedTheme = 'light' | 'dark'

export interface Tema {
  preference: ThemePreference
  resolved: ResolvedTheme
}

/** How the secret store keeps its values in this run, and why it can't keep them beyond it. */
export type SecretMode =
  | { mode: 'persisted' }
  | {
      mode: 'ephemeral'
      why: 'nao-carregado' | 'app-nao-pronto' | 'indisponivel' | `linux-backend:${'basic_text' | 'unknown'}`
    }

/** What a page may know of the stored secrets, by key; a key without a value is absent. */
export type SecretStatus = Record<string, { configured: true; hint: string }>

/** The width of the chat column, in pixels. */
export interface Layout {
  chatW: number
}

export interface EstadoDaAtualizacao {
  fase: 'em-dia' | 'procurando' | 'disponivel' | 'baixando' | 'pronta'
  versao: string | null
  /** Progress of the download, 0 to 100. */
  pct: number
}

export interface Ajustes {
  memoriaCompartilhada: boolean
  instrucaoContexto: string
  features: Record<FeatureId, boolean>
  instrucoesPermanentes: string
  avisarFimDoTurno: boolean
  abrirComOSistema: boolean
  /** Percent. */
  zoom: number
  /** Empty for the built-in default. */
  modeloPadrao: string
  navegador: Navegador
  mostrarCusto: boolean
  sessaoAberta: boolean
}

/** One thing that the application needs on this machine, and what stops working without it. */
export interface AchadoDaMaquina {
  nome: string
  ok: boolean
  semEle: string
  detalhe: string
}

export interface DiagnosticoDaMaquina {
  versao: string
  /** Name and version of what shows the windows; empty when it isn't known. */
  casca: string
  node: string
  pastaDeDados: string
  achados: AchadoDaMaquina[]
  navegadores: Exclude<Navegador, ''>[]
  /** The system's name, if Mivo can be opened whenever the system starts. */
  abreCom: string | null
  /** Folder in which the agent keeps the transcripts of all conversations. */
  transcritos: string
}

export interface PesoDaPasta {
  pasta: string
  bytes: number
}

/** What a disk does that the person has to know of. */
export type RecadoDoDisco =
  | { tipo: 'cheio' }
  /** A stored file made no sense, and now lies at `guardado`. `copia` tells whether there was one of before its latest write. */
  | { tipo: 'ilegivel'; guardado: string; copia: boolean }
