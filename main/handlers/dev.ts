import type { Atendentes } from '../../shared/contrato'
import type { EtapaDoDev } from '../../shared/registros/sites'
import { enviar } from '../eventos'
import { iniciarSite, pararSite } from '../servidor/servidores'
import type { HandlerDeps } from './deps'

export const dev = ({ manifest, mainWindow, ensurePreview }: HandlerDeps) => {
  const etapa = (etapa: EtapaDoDev) => enviar(mainWindow(), 'DEV_ETAPA', etapa)
  return {
    DEV_START: async ({ projectId, port }) =>
      iniciarSite(await manifest.verify(projectId), port, {
        log: texto => enviar(mainWindow(), 'DEV_LOG', texto),
        etapa,
        mostrar: porta => ensurePreview().load(porta, projectId),
      }),
    DEV_STOP: async ({ projectId }) => {
      await pararSite(projectId)
      etapa({ passo: 'parado' })
    },
  } satisfies Partial<Atendentes>
}
