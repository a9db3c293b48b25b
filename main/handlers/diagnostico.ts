/*
 * Gathers what the diagnosis screen shows: the state of the machine, the weight of the folders and
 * the opening of one of them. The weighing reports to the main window as it goes and answers at
 * the end.
 */
import type { Atendentes } from '../../shared/contrato'
import { ler } from '../aplicativo/ajustes/ajustes'
import { claudeConfigDir } from '../aplicativo/conta/conta'
import { acharClaude } from '../aplicativo/maquina/claude'
import { pesarPastas } from '../aplicativo/maquina/espacoEmDisco'
import { estadoDaMaquina } from '../aplicativo/maquina/maquina'
import { abrirPastaDoApp } from '../aplicativo/maquina/pastas'
import { enviar } from '../base/eventos'
import type { HandlerDeps } from './deps'

export const diagnostico = ({ sonda, mainWindow }: HandlerDeps) =>
  ({
    DIAGNOSTICO_ESTADO: async () => {
      const { navegador } = await ler()
      const maquina = await estadoDaMaquina(navegador, {
        executavel: acharClaude(),
        pasta: claudeConfigDir(),
      })
      // Comes after the spread, so the probe's account wins over a field of the same name.
      return { ...maquina, contaDoSdk: sonda.conta() }
    },
    DIAGNOSTICO_DISCO: () =>
      pesarPastas(ateAgora => enviar(mainWindow(), 'DIAGNOSTICO_DISCO_PROGRESSO', ateAgora)),
    DIAGNOSTICO_ABRIR_PASTA: async ({ qual }) => ({ ok: await abrirPastaDoApp(qual) }),
  }) satisfies Partial<Atendentes>
