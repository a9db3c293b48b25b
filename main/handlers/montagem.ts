// Brings together what an agent has to know of its site before it begins. Only a request to the agent makes one; all
// others do without.

import { SEGREDO } from '../../shared/segredos'
import { lerSessao } from '../aplicativo/conversas/conversas'
import { lerMapa } from '../claude/agente/pedido/mapaDoSite'
import { sobreOSite } from '../claude/agente/pedido/preambulo'
import { ProjectRuntime } from '../claude/agente/runtime'
import { nomeDaConexao } from '../claude/conexoes/catalogo'
import { chavesGuardadas } from '../claude/conexoes/chaves'
import { servidoresDoSite } from '../claude/conexoes/servidores'
import { atualizarSkillsDoMivo } from '../claude/skills/ativas'
import { ler as lerMemoria } from '../site/memoria/memoria'
import { naFilaDoSite } from '../site/projetos/fila'
import { urlDoSite } from '../site/servidor/urlDoSite'
import type { HandlerDeps } from './deps'

/** The requests that are on their way to an agent: what calls each back, and the id of its site. */
const aCaminho = new Map<AbortController, string>()

/**
 * Has `levar` prepare a request and hand it to the site's agent. Null as soon as the person asks the agent to stop: `levar`
 * then hands nothing over any more.
 */
export async function aCaminhoDoAgente<T>(
  projectId: string,
  levar: (parado: AbortSignal) => Promise<T>,
): Promise<T | null> {
  const chamada = new AbortController()
  aCaminho.set(chamada, projectId)
  const { signal } = chamada
  const parado = new Promise<null>(resolver => signal.addEventListener('abort', () => resolver(null)))
  try {
    return await Promise.race([levar(signal), parado])
  } finally {
    aCaminho.delete(chamada)
  }
}

/**
 * The site's agent. What the person has changed by hand until now is in the history before the agent does
 * anything, and whatever copies the site or returns it to an older state has ended. Null when the person has
 * asked it to stop meanwhile.
 */
export const runtimeDe = (deps: HandlerDeps, projectId: string): Promise<ProjectRuntime | null> =>
  aCaminhoDoAgente(projectId, async () => {
    const runtime = await obter(deps, projectId)
    await deps.sites.fechar(projectId)
    // Nobody looks at the disk here: requests would come out of order. The queue goes on once the agent has this one.
    await new Promise<void>(chegou => {
      void naFilaDoSite(deps.manifest.resolve(projectId), () => {
        chegou()
        return new Promise(setImmediate)
      })
    })
    return runtime
  })

/** Stops the site's agent at once, and whatever is on its way to it. */
export function pararAgente({ runtimes }: HandlerDeps, projectId: string): void {
  for (const [chamada, dele] of aCaminho) if (dele === projectId) chamada.abort()
  runtimes.get(projectId)?.interrupt()
}

const obter = (deps: HandlerDeps, projectId: string): Promise<ProjectRuntime> =>
  deps.runtimes.obter(projectId, async () => {
    const { manifest, sites, secrets, git, mainWindow: window } = deps
    const record = await sites.olhar(projectId, site => site)
    const lerSobreOSite = async () => {
      const [memoria, mapa] = await Promise.all([
        lerMemoria(manifest.pastaDe(record)),
        lerMapa(record.realRoot),
      ])
      return sobreOSite({ memoria: memoria ?? '', mapa })
    }
    const [{ servidores, semChave, pulados }, sobre, sessaoAnterior] = await Promise.all([
      servidoresDoSite(record.realRoot, chavesGuardadas(secrets)),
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
      semChave,
      biblioteca: async () =>
        (await import('../catalogos/biblioteca/ferramentasDoClaude')).servidorDaBiblioteca(
          record,
          async (inserir, feito, nome) => {
            const { nomear } = await import('../site/editor/rotulos')
            return sites.editar(projectId, nomear(feito, nome), inserir)
          },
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
