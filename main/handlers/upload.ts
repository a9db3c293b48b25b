import type { Atendentes } from '../../shared/contrato'
import { kb } from '../../shared/formatos'
import { receberArquivo } from '../projetos/envio'
import { naFilaDoSite } from '../projetos/fila'
import type { HandlerDeps } from './deps'

export const upload = ({ manifest, runtimes }: HandlerDeps) =>
  ({
    UPLOAD_ARQUIVO: async ({ projectId, ...envio }) => {
      const site = await manifest.verify(projectId)
      const recebido = await naFilaDoSite(site, () => receberArquivo(site.realRoot, envio))
      if (recebido.ok) {
        const linha = `${recebido.caminho} (${kb(recebido.bytes)}, enviado por você)`
        runtimes.get(projectId)?.ledger.anotar('criou', linha, 'normal')
      }
      return recebido
    },
  }) satisfies Partial<Atendentes>
