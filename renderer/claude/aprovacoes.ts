import type { Aprovacao } from '../../shared/registros/agente'
import { dados, siteAberto } from '../aplicativo/estado'
import { avisar } from '../base/avisos/avisos'
import { Observavel } from '../base/observavel'

/** What the agents of all sites may not do before the person has answered. */
export const aprovacoes = new Observavel<readonly Aprovacao[]>([])

/** The site's own conversation shows its cards. Whoever is elsewhere would let the agent wait for hours. */
export function acompanharAprovacoes(): void {
  mivo.approvals.onSettled(id => aprovacoes.mudar(aprovacoes.valor.filter(aprovacao => aprovacao.id !== id)))
  mivo.approvals.onRequested(aprovacao => {
    // Those that still wait are told again when their site opens.
    if (aprovacoes.valor.some(({ id }) => id === aprovacao.id)) return
    const jaEsperava = aprovacoes.valor.some(({ projectId }) => projectId === aprovacao.projectId)
    aprovacoes.mudar([...aprovacoes.valor, aprovacao])
    if (jaEsperava || siteAberto.valor?.id === aprovacao.projectId) return
    const projetos = typeof dados.valor === 'object' ? dados.valor.projetos : []
    const onde = projetos.find(({ id }) => id === aprovacao.projectId)?.name ?? 'outro site'
    avisar(`o agente espera sua resposta em ${onde}`, 'trabalho')
  })
}
