// What all screens share. It lives outside React, so that the first requests are on their way before anything is drawn.
import type { CredentialStatus } from '../../shared/registros/conta'
import type { ProjectSummary } from '../../shared/registros/sites'
import { avisar } from '../base/avisos/avisos'
import { Observavel } from '../base/observavel'

/** How this machine reaches Claude, and the person's sites, newest first. */
export interface Dados {
  readonly cred: CredentialStatus
  /** Whether there was a Claude when both were read. Who has taken the last one away since then stays where that was done. */
  readonly entrou: boolean
  readonly projetos: readonly ProjectSummary[]
}

export const dados = new Observavel<Dados | 'carregando' | 'falhou'>('carregando')
export const siteAberto = new Observavel<ProjectSummary | null>(null)

export async function recarregar(): Promise<void> {
  const lidos = await Promise.all([mivo.credentials.status(), mivo.projects.list()]).catch(() => null)
  if (!lidos) return dados.mudar('falhou')
  const [cred, projetos] = lidos
  dados.mudar({ cred, projetos, entrou: cred.modoAtivo !== 'nenhum' })
}

/** Catalogs are read without it, and bring nothing onto this machine. */
export const semClaude = (): boolean =>
  typeof dados.valor === 'object' && dados.valor.cred.modoAtivo === 'nenhum'

/** After a change of the credential: what is shown of it follows, the screen stays. */
export async function recarregarCredencial(): Promise<void> {
  const cred = await mivo.credentials.status()
  if (typeof dados.valor === 'object') dados.mudar({ ...dados.valor, cred })
}

/** What the ledger warns of before the first site is open would be seen by nobody; after that a conversation shows it. */
export function avisarSemSite(): void {
  const parar = mivo.agent.onLedger(({ severity, target }) => {
    if (severity === 'warn') avisar(target, 'erro')
  })
  siteAberto.ouvir(parar)
}
