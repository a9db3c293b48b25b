import type { Atendentes } from '../../shared/contrato'
import { rodarNoTerminal } from '../claude/agente/terminal'
import type { HandlerDeps } from './deps'

export const terminal = ({ manifest, runtimes }: HandlerDeps) =>
  ({
    TERMINAL_RODAR: async ({ projectId, comando }) => {
      const site = await manifest.verify(projectId)
      const runtime = runtimes.get(projectId)
      if (!runtime) return { ok: false, saida: 'abra uma conversa no projeto antes' }
      return rodarNoTerminal(site, runtime, comando)
    },
  }) satisfies Partial<Atendentes>
