import type { DepsDaAtualizacao } from './atualizacao/atualizacao'

export interface Ensaio {
  /** Where a development server serves the page. */
  pagina?: string
  /** What makes a source tree update itself like an installed application. */
  atualizador?: Omit<DepsDaAtualizacao, 'janela'>
}

/** What stands in for the real thing in this run. Only `main/ensaio/` fills it, and packages don't have that. */
export const ensaio: Ensaio = {}
