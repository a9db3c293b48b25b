import { existsSync } from 'node:fs'
import type { Atendentes } from '../../shared/contrato'
import { acrescentar, lerConversa, limpar } from '../aplicativo/conversas/conversas'
import { enviar } from '../base/eventos'
import { PARADO } from '../claude/agente/sessao/sessao'
import { estaEmCena } from '../site/projetos/cena'
import { ProjectMovedError } from '../site/projetos/projeto'
import type { HandlerDeps } from './deps'
import { pararAgente, runtimeDe } from './montagem'

export const agent = (deps: HandlerDeps) => {
  const { manifest, runtimes, sonda, mainWindow } = deps

  /** Gives back a request that was stopped before the agent got it. */
  function devolver(projectId: string, texto: string): void {
    if (estaEmCena(projectId)) enviar(mainWindow(), 'AGENT_EVENT', PARADO)
    enviar(mainWindow(), 'AGENT_EVENT', { type: 'devolvido', projectId, texto })
  }

  return {
    AGENT_SEND: async ({ projectId, text }) => {
      const runtime = await runtimeDe(deps, projectId)
      if (!runtime) return devolver(projectId, text)
      // An agent that runs already would make the site's folder anew if it has gone, with nothing of the site
      // in it. The check waits for nothing, so that requests, and a stop right after one, keep their order.
      if (!existsSync(manifest.resolve(projectId).realRoot)) throw new ProjectMovedError()
      const anotado = acrescentar(projectId, 'voce', text, new Date().toISOString())
      runtime.send(text)
      await anotado
    },

    AGENT_HISTORICO: async ({ projectId }) => {
      const conversa = await lerConversa(projectId)
      // The agent tells anew what it is doing, after this answer, with which the page begins from nothing.
      setImmediate(() => runtimes.get(projectId)?.reapresentar())
      return conversa
    },

    AGENT_NOVA_CONVERSA: async ({ projectId }) => {
      await runtimes.dispose(projectId, () => limpar(projectId))
      return { ok: true }
    },

    AGENT_USO: async ({ projectId }) => {
      const uso = await runtimes.get(projectId)?.uso()
      return uso?.conhecido ? uso : sonda.ler()
    },

    AGENT_INTERRUPT: ({ projectId }) => pararAgente(deps, projectId),

    APPROVALS_RESPOND: ({ id, answer }) => {
      runtimes.ids().some(projectId => runtimes.get(projectId)?.aprovacoes.settle(id, answer))
    },
  } satisfies Partial<Atendentes>
}
