import type { Atendentes } from '../../shared/contrato'
import { atual, gravar, ler } from '../aplicativo/ajustes/ajustes'
import { enviar } from '../base/eventos'
import { memoriasMudaram } from '../claude/acervo/sincronizar'
import type { HandlerDeps } from './deps'

export const ajustes = (deps: HandlerDeps) =>
  ({
    AJUSTES_LER: () => ler(),
    // All that depends on a setting follows the change in here, before the event: the page hears of a setting
    // only once it is in force.
    AJUSTES_SET: async mudanca => {
      const antes = atual()
      const novos = await gravar(mudanca)
      try {
        if (novos.memoriaCompartilhada !== antes.memoriaCompartilhada) await memoriasMudaram(deps, true)
        if (novos.instrucoesPermanentes !== antes.instrucoesPermanentes) await deps.runtimes.disposeAll()
      } finally {
        // Another change may have come meanwhile: the settings count as they are now.
        deps.aplicarPreferencias(atual())
        enviar(deps.mainWindow(), 'AJUSTES_MUDOU', atual())
      }
      return atual()
    },
  }) satisfies Partial<Atendentes>
