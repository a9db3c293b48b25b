import { shell } from 'electron'
import type { Atendentes } from '../../shared/contrato'
import { pastaDoApp, pesarPastas } from '../maquina/pastas'

export const diagnostico = () =>
  ({
    DIAGNOSTICO_DISCO: () => pesarPastas(),
    // A folder that nothing has been stored in yet isn't there to be opened.
    DIAGNOSTICO_ABRIR_PASTA: async ({ qual }) => {
      const pasta = pastaDoApp(qual)
      return { ok: pasta !== null && (await shell.openPath(pasta)) === '' }
    },
  }) satisfies Partial<Atendentes>
