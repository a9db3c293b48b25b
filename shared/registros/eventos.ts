/*
 * Ties the name of each event pushed to the page to the type of what it carries, so that a wrong
 * payload fails at compile time wherever code is typed through `Eventos`. Nothing of it remains at
 * run time, so payloads aren't checked there.
 */
import type { AgentEvent, Aprovacao, LedgerEntry } from './agente'
import type {
  Ajustes,
  EstadoDaAtualizacao,
  PesoDaPasta,
  RecadoDoDisco,
  ResolvedTheme,
  SecretMode,
} from './aplicacao'
import type { ProgressoDoSite } from './hospedagem'
import type { ProgressoDasPecas } from './pecas'
import type { ComentarioDeRevisao, EventoDeEdicao, SelecaoDoPreview } from './preview'
import type { ProgressoDaBusca, ProgressoDoLote, ResumoDaCampanha } from './scrapper'
import type { EtapaDoDev } from './sites'
import type { ProgressoDoCatalogo } from './skills'
import type { ProgressoDosTemplates } from './templates'
import type { ProgressoDe3D } from './tresd'

/** What each event carries to the page. */
export interface Eventos {
  ATUALIZACAO_MUDOU: EstadoDaAtualizacao
  CATALOGO_PROGRESSO: ProgressoDoCatalogo
  MERCADO_PROGRESSO: ProgressoDasPecas
  SCRAPPER_PROGRESSO: ProgressoDaBusca
  SCRAPPER_SCAN_PROGRESSO: ProgressoDoLote
  SCRAPPER_ZAP_PROGRESSO: ResumoDaCampanha
  SCRAPPER_ABORDAGEM_PROGRESSO: ProgressoDoLote
  MERCADO_MODELOS_PROGRESSO: ProgressoDosTemplates
  TRESD_PROGRESSO: ProgressoDe3D
  MIDIA_PROGRESSO: { projectId: string; feitas: number; total: number }
  PREVIEW_EDICAO: EventoDeEdicao
  AGENT_EVENT: AgentEvent
  AGENT_LEDGER: LedgerEntry
  APPROVALS_REQUESTED: Aprovacao
  APPROVALS_SETTLED: string
  DEV_LOG: string
  DEV_ETAPA: EtapaDoDev
  /**
   * Counts exist only in the phases 'enviando', 'trocando' and 'concluido'; test `fase` before
   * reading `enviados` or `total`.
   */
  DEPLOY_PROGRESS: ProgressoDoSite
  /**
   * A remark doesn't say which site it is about, so the event adds `projectId`.
   */
  REVISAO_COMENTARIO: ComentarioDeRevisao & { projectId: string }
  THEME_CHANGED: ResolvedTheme
  SECRETS_MODE_CHANGED: SecretMode
  AJUSTES_MUDOU: Ajustes
  DISCO_RECADO: RecadoDoDisco
  DIAGNOSTICO_DISCO_PROGRESSO: PesoDaPasta[]
  PREVIEW_SELECTION: SelecaoDoPreview
}
