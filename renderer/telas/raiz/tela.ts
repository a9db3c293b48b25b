import type { ProjectSummary } from '../../../shared/registros/sites'
import type { Dados } from '../../aplicativo/estado'

export type Tela =
  | { nome: 'carregando' | 'falhou' | 'boas-vindas' }
  | ({ nome: 'home' } & Omit<Dados, 'entrou'>)
  | { nome: 'workspace'; ativo: ProjectSummary }

/** Which screen the person sees. Without Claude it's the welcome screen, behind which an open site waits. */
export function escolherTela(dados: Dados | 'carregando' | 'falhou', ativo: ProjectSummary | null): Tela {
  if (typeof dados === 'string') return { nome: dados }
  if (!dados.entrou) return { nome: 'boas-vindas' }
  return ativo ? { nome: 'workspace', ativo } : { nome: 'home', ...dados }
}
