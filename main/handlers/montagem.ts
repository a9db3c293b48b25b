// Brings together what an agent has to know of its site before it begins. Only a request to the agent makes one; all
// others do without.

import { SEGREDO } from '../../shared/segredos'
import { lerSessao } from '../aplicativo/conversas/conversas'
import { lerMapa } from '../claude/agente/mapa'
import { sobreOSite } from '../claude/agente/opcoes/contexto'
import { ProjectRuntime } from '../claude/agente/runtime'
import { nomeDaConexao } from '../claude/conexoes/catalogo'
import { credenciais } from '../claude/conexoes/conexoes'
import { servidoresDoSite } from '../claude/conexoes/servidores'
import { atualizarSkillsDoMivo } from '../claude/skills/ativas'
import { ler as lerMemoria } from '../site/memoria/memoria'
import { mudarAoVivo } from '../site/preview/escritas'
import { urlDoSite } from '../site/servidor/lugar'
import type { HandlerDeps } from './deps'

/** The site's agent. What the person has changed by hand until now is in the history before it does anything. */
export async function runtimeDe(deps: HandlerDeps, projectId: string): Promise<ProjectRuntime> {
  const runtime = await obter(deps, projectId)
  await deps.edicoes.fechar(projectId)
  return runtime
}

const obter = (deps: HandlerDeps, projectId: string): Promise<ProjectRuntime> =>
  deps.runtimes.obter(projectId, async () => {
    const { manifest, secrets, git, edicoes, mainWindow: window } = deps
    const record = await manifest.verify(projectId)
    const lerSobreOSite = async () => {
      const [memoria, mapa] = await Promise.all([
        lerMemoria(manifest.pastaDe(record)),
        lerMapa(record.realRoot),
      ])
      return sobreOSite({ memoria: memoria ?? '', mapa })
    }
    const [{ servidores, pulados }, sobre, sessaoAnterior] = await Promise.all([
      servidoresDoSite(record.realRoot, credenciais(secrets)),
      lerSobreOSite(),
      lerSessao(projectId),
      atualizarSkillsDoMivo(),
    ])
    const runtime = new ProjectRuntime({
      record,
      git,
      window,
      apiKey: () => secrets.get(SEGREDO.claude),
      mcpServers: servidores,
      biblioteca: async () =>
        (await import('../catalogos/biblioteca/servidor')).servidorDaBiblioteca(record, inserir =>
          edicoes.comPonto(record, 'bloco inserido', () => mudarAoVivo(record, inserir)),
        ),
      sobreOSite: sobre,
      lerSobreOSite,
      sessaoAnterior,
      urlDoSite: fim => urlDoSite(record, fim),
    })
    for (const { id, motivo } of pulados)
      runtime.ledger.anotar('avisou', `conexão ${nomeDaConexao(id)} não subiu: ${motivo}`, 'warn')
    return runtime
  })
