import type { Atendentes } from '../../shared/contrato'
import { memoriasMudaram } from '../acervo/sincronizar'
import { gravar, ler } from '../ajustes/ajustes'
import { enviar } from '../eventos'
import type { HandlerDeps } from './deps'

export const ajustes = (deps: HandlerDeps) =>
  ({
    AJUSTES_LER: () => ler(),
    // Whatever else hangs on a setting follows the change in here, before the event: the page hears of a setting
    // only once it is in force.
    AJUSTES_SET: async mudanca => {
      const antes = await ler()
      const novos = await gravar(mudanca)
      try {
        if (novos.memoriaCompartilhada !== antes.memoriaCompartilhada) await memoriasMudaram(deps, true)
        if (novos.instrucoesPermanentes !== antes.instrucoesPermanentes) await deps.runtimes.disposeAll()
      } finally {
        deps.aplicarPreferencias(novos)
        enviar(deps.mainWindow(), 'AJUSTES_MUDOU', novos)
      }
      return novos
    },
  }) satisfies Partial<Atendentes>
