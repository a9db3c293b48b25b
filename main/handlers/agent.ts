import { existsSync } from 'node:fs'
import type { Atendentes } from '../../shared/contrato'
import { acrescentar, lerConversa, limpar } from '../aplicativo/conversas/conversas'
import { ProjectMovedError } from '../site/projetos/projeto'
import type { HandlerDeps } from './deps'
import { runtimeDe } from './montagem'

export const agent = (deps: HandlerDeps) => {
  const { manifest, runtimes, sonda } = deps
  return {
    AGENT_SEND: async ({ projectId, text }) => {
      const runtime = await runtimeDe(deps, projectId)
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

    AGENT_INTERRUPT: async ({ projectId }) => {
      if (runtimes.tem(projectId)) (await runtimeDe(deps, projectId)).interrupt()
    },

    APPROVALS_RESPOND: ({ id, answer }) => {
      runtimes.ids().some(projectId => runtimes.get(projectId)?.aprovacoes.settle(id, answer))
    },
  } satisfies Partial<Atendentes>
}
