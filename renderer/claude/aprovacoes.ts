import type { Aprovacao } from '../../shared/registros/agente'
import { dados, siteAberto } from '../aplicativo/estado'
import { avisar } from '../base/avisos/avisos'
import { Observavel } from '../base/observavel'

/** What the agents of all sites wait for the person to approve. */
export const aprovacoes = new Observavel<readonly Aprovacao[]>([])

/**
 * The open site's conversation shows what its agent waits for. For any other site the person gets a notice, or the agent
 * would wait for hours.
 */
export function acompanharAprovacoes(): void {
  mivo.approvals.onSettled(id => aprovacoes.mudar(aprovacoes.valor.filter(aprovacao => aprovacao.id !== id)))
  mivo.approvals.onRequested(aprovacao => {
    // When a site opens, those that still wait are told again.
    if (aprovacoes.valor.some(({ id }) => id === aprovacao.id)) return
    const jaEsperava = aprovacoes.valor.some(({ projectId }) => projectId === aprovacao.projectId)
    aprovacoes.mudar([...aprovacoes.valor, aprovacao])
    if (jaEsperava || siteAberto.valor?.id === aprovacao.projectId) return
    const projetos = typeof dados.valor === 'object' ? dados.valor.projetos : []
    const onde = projetos.find(({ id }) => id === aprovacao.projectId)?.name ?? 'outro site'
    avisar(`o agente espera sua resposta em ${onde}`, 'trabalho')
  })
}
