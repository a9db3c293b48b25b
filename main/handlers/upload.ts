import type { Atendentes } from '../../shared/contrato'
import { receberArquivo } from '../projetos/envio'
import { naFilaDoSite } from '../projetos/fila'
import type { HandlerDeps } from './deps'

export const upload = ({ manifest }: HandlerDeps) =>
  ({
    UPLOAD_ARQUIVO: async ({ projectId, ...envio }) => {
      const site = await manifest.verify(projectId)
      return naFilaDoSite(site, () => receberArquivo(site.realRoot, envio))
    },
  }) satisfies Partial<Atendentes>
