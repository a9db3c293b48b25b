import type { ComentarioDeRevisao } from '../../shared/registros/preview'

export interface OpcoesDaRevisao {
  /** Where the site can be reached from this machine, asked for anew each time; null while it doesn't run. */
  alvoUrl: () => string | null
  /** Where the comments are kept. */
  arquivo: string
  minutos: number
  onComentario: (comentario: ComentarioDeRevisao) => void
  onAviso: (aviso: string) => void
}

export interface SessaoDeRevisao {
  url: string
  token: string
  expiraEm: string
  comentarios: () => ComentarioDeRevisao[]
  parar: () => void
}

export async function abrirRevisao(_opcoes: OpcoesDaRevisao): Promise<SessaoDeRevisao> {
  throw new Error('por fazer')
}

export const comentariosParaPrompt = (_comentarios: readonly ComentarioDeRevisao[]): string => ''
