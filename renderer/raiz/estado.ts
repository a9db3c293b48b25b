// What all screens share. It lives outside React, so that the first requests are on their way before anything is drawn.
import type { ProjectSummary } from '../../shared/registros/sites'
import { avisar } from '../avisos/avisos'
import { Observavel } from '../observavel'
import type { Dados } from './tela'

export const dados = new Observavel<Dados | 'carregando' | 'falhou'>('carregando')
export const siteAberto = new Observavel<ProjectSummary | null>(null)

export async function recarregar(): Promise<void> {
  const lidos = await Promise.all([mivo.credentials.status(), mivo.projects.list()]).catch(() => null)
  dados.mudar(lidos ? { cred: lidos[0], projetos: lidos[1] } : 'falhou')
}

/** What the ledger warns of before the first site is open would be seen by nobody; after that a conversation shows it. */
export function avisarSemSite(): void {
  const parar = mivo.agent.onLedger(({ severity, target }) => {
    if (severity === 'warn') avisar(target, 'erro')
  })
  siteAberto.ouvir(parar)
}
