import type { Atendentes } from '../../shared/contrato'
import { rodarNoTerminal } from '../claude/agente/terminal'
import type { HandlerDeps } from './deps'

export const terminal = ({ sites, runtimes }: HandlerDeps) =>
  ({
    // Takes no turn in the site's queue: a command may wait for the person, and run for minutes.
    TERMINAL_RODAR: ({ projectId, comando }) =>
      sites.olhar(projectId, async site => {
        const runtime = runtimes.get(projectId)
        if (!runtime) return { ok: false, saida: 'abra uma conversa no projeto antes' }
        return rodarNoTerminal(site, runtime, comando)
      }),
  }) satisfies Partial<Atendentes>
