import type { Atendentes } from '../../shared/contrato'
import { gravar, ler } from '../ajustes/ajustes'
import { enviar } from '../eventos'
import type { HandlerDeps } from './deps'

export const ajustes = ({ aplicarPreferencias, mainWindow }: HandlerDeps) =>
  ({
    AJUSTES_LER: () => ler(),
    // Whatever else hangs on a setting follows the change in here, before the event: the page hears of a setting
    // only once it is in force.
    AJUSTES_SET: async mudanca => {
      const novos = await gravar(mudanca)
      aplicarPreferencias(novos)
      enviar(mainWindow(), 'AJUSTES_MUDOU', novos)
      return novos
    },
  }) satisfies Partial<Atendentes>
