import { shell } from 'electron'
import type { Atendentes } from '../../shared/contrato'
import { pastaDoApp, pesarPastas } from '../maquina/pastas'

export const diagnostico = () =>
  ({
    DIAGNOSTICO_DISCO: () => pesarPastas(),
    DIAGNOSTICO_ABRIR_PASTA: ({ qual }) => {
      const pasta = pastaDoApp(qual)
      if (!pasta) return { ok: false }
      void shell.openPath(pasta)
      return { ok: true }
    },
  }) satisfies Partial<Atendentes>
