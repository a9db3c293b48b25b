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

  /** For a request that was stopped before the agent got it: the page hears what it hears of any that came to nothing. */
  function devolver(projectId: string, texto: string): void {
    if (estaEmCena(projectId)) enviar(mainWindow(), 'AGENT_EVENT', PARADO)
    enviar(mainWindow(), 'AGENT_EVENT', { type: 'devolvido', projectId, texto })
  }

  return {
    AGENT_SEND: async ({ projectId, text }) => {
      const runtime = await runtimeDe(deps, projectId)
      if (!runtime) return devolver(projectId, text)
      // An agent that is there already would make a folder that has gone anew, with nothing of the site in it. Looked for
      // without waiting, so that requests, and a stop right after one, keep their order.
      if (!existsSync(manifest.resolve(projectId).realRoot)) throw new ProjectMovedError()
      const anotado = acrescentar(projectId, 'voce', text, new Date().toISOString())
      runtime.send(text)
      await anotado
    },

    AGENT_HISTORICO: async ({ projectId }) => {
      const conversa = await lerConversa(projectId)
      // What is under way comes after the answer: the page begins anew with it.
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
