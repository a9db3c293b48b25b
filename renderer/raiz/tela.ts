import type { CredentialStatus } from '../../shared/registros/conta'
import type { ProjectSummary } from '../../shared/registros/sites'

/** How this machine reaches Claude, and the person's sites, newest first. */
export interface Dados {
  readonly cred: CredentialStatus
  /** Whether there was a Claude when both were read. Who has taken the last one away since then stays where that was done. */
  readonly entrou: boolean
  readonly projetos: readonly ProjectSummary[]
}

export type Tela =
  | { nome: 'carregando' | 'falhou' | 'boas-vindas' }
  | ({ nome: 'home' } & Omit<Dados, 'entrou'>)
  | { nome: 'workspace'; ativo: ProjectSummary }

/** Nothing can be done without Claude: when it is gone, an open site waits behind the welcome screen. */
export function escolherTela(dados: Dados | 'carregando' | 'falhou', ativo: ProjectSummary | null): Tela {
  if (typeof dados === 'string') return { nome: dados }
  if (!dados.entrou) return { nome: 'boas-vindas' }
  return ativo ? { nome: 'workspace', ativo } : { nome: 'home', ...dados }
}
