// What all screens share. It lives outside React, so that the first requests are on their way before anything is drawn.
import type { CredentialStatus } from '../../shared/registros/conta'
import type { ProjectSummary } from '../../shared/registros/sites'
import { avisar } from '../base/avisos/avisos'
import { Observavel } from '../base/observavel'

/** How this machine reaches Claude, and the person's sites, newest first. */
export interface Dados {
  readonly cred: CredentialStatus
  /**
   * Whether there was a Claude when the page read these. Who takes the last credential away stays on the screen where they
   * did it.
   */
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

/** Whether nothing on this machine reaches Claude. Catalogs can be read all the same, but bring nothing onto the machine. */
export const semClaude = (): boolean =>
  typeof dados.valor === 'object' && dados.valor.cred.modoAtivo === 'nenhum'

/** To be called after a change of the credential. What is shown of it follows, and the screen stays. */
export async function recarregarCredencial(): Promise<void> {
  const cred = await mivo.credentials.status()
  if (typeof dados.valor === 'object') dados.mudar({ ...dados.valor, cred })
}

/** Shows warnings of the ledger as notices until the first site is open. After that, a conversation shows them. */
export function avisarSemSite(): void {
  const parar = mivo.agent.onLedger(({ severity, target }) => {
    if (severity === 'warn') avisar(target, 'erro')
  })
  siteAberto.ouvir(parar)
}
