import type { Atendentes } from '../../shared/contrato'
import { ler } from '../ajustes/ajustes'
import { claudeConfigDir } from '../conta/conta'
import { acharClaude } from '../conta/executavel'
import { enviar } from '../eventos'
import { estadoDaMaquina } from '../maquina/maquina'
import { abrirPastaDoApp } from '../maquina/pastas'
import { pesarPastas } from '../maquina/peso'
import type { HandlerDeps } from './deps'

export const diagnostico = ({ sonda, mainWindow }: HandlerDeps) =>
  ({
    DIAGNOSTICO_ESTADO: async () => {
      const { navegador } = await ler()
      const maquina = await estadoDaMaquina(navegador, {
        executavel: acharClaude(),
        pasta: claudeConfigDir(),
      })
      return { ...maquina, contaDoSdk: sonda.conta() }
    },
    DIAGNOSTICO_DISCO: () =>
      pesarPastas(ateAgora => enviar(mainWindow(), 'DIAGNOSTICO_DISCO_PROGRESSO', ateAgora)),
    DIAGNOSTICO_ABRIR_PASTA: async ({ qual }) => ({ ok: await abrirPastaDoApp(qual) }),
  }) satisfies Partial<Atendentes>
