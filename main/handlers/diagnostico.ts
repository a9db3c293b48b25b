import { shell } from 'electron'
import type { Atendentes } from '../../shared/contrato'
import { ler } from '../ajustes/ajustes'
import { claudeConfigDir } from '../conta/conta'
import { acharClaude } from '../conta/executavel'
import { estadoDaMaquina } from '../maquina/maquina'
import { pastaDoApp, pesarPastas } from '../maquina/pastas'
import type { HandlerDeps } from './deps'

export const diagnostico = ({ sonda }: HandlerDeps) =>
  ({
    DIAGNOSTICO_ESTADO: async () => {
      const { navegador } = await ler()
      const maquina = await estadoDaMaquina(navegador, {
        executavel: acharClaude(),
        pasta: claudeConfigDir(),
      })
      return { ...maquina, contaDoSdk: sonda.conta() }
    },
    DIAGNOSTICO_DISCO: () => pesarPastas(),
    // A folder that nothing has been stored in yet isn't there to be opened.
    DIAGNOSTICO_ABRIR_PASTA: async ({ qual }) => {
      const pasta = pastaDoApp(qual)
      return { ok: pasta !== null && (await shell.openPath(pasta)) === '' }
    },
  }) satisfies Partial<Atendentes>
