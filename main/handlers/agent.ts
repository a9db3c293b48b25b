import type { Atendentes } from '../../shared/contrato'
import { falhaDe } from '../agente/runtime'
import { enviar } from '../eventos'
import { acrescentar, lerConversa, limpar } from '../historico/historico'
import { estaEmCena } from '../projetos/cena'
import type { HandlerDeps } from './deps'
import { runtimeDe } from './montagem'

export const agent = (deps: HandlerDeps) => {
  const { runtimes, sonda, mainWindow } = deps
  return {
    AGENT_SEND: async ({ projectId, text }) => {
      const runtime = await runtimeDe(deps, projectId)
      const anotado = acrescentar(projectId, 'voce', text, new Date().toISOString())
      runtime.send(text)
      await anotado
    },

    AGENT_HISTORICO: async ({ projectId }) => {
      const conversa = await lerConversa(projectId)
      // What it doesn't tell comes after the answer: the page begins anew with it.
      setImmediate(() => {
        const runtime = runtimes.get(projectId)
        const mensagem = runtime?.trabalhando ? null : falhaDe(projectId, conversa)
        if (mensagem && estaEmCena(projectId)) enviar(mainWindow(), 'AGENT_EVENT', { type: 'erro', mensagem })
        runtime?.reapresentar()
      })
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

    AGENT_INTERRUPT: ({ projectId }) => runtimes.get(projectId)?.interrupt(),

    APPROVALS_RESPOND: ({ id, answer }) => {
      runtimes.ids().some(projectId => runtimes.get(projectId)?.approvals.settle(id, answer))
    },
  } satisfies Partial<Atendentes>
}
