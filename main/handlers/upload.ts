import type { Atendentes } from '../../shared/contrato'
import { receberArquivo } from '../projetos/envio'
import { naFilaDoSite } from '../projetos/fila'
import type { HandlerDeps } from './deps'

export const upload = ({ manifest, runtimes }: HandlerDeps) =>
  ({
    UPLOAD_ARQUIVO: async ({ projectId, ...envio }) => {
      const site = await manifest.verify(projectId)
      const recebido = await naFilaDoSite(site, () => receberArquivo(site.realRoot, envio))
      if (recebido.ok) {
        const tamanho = `${Math.round(recebido.bytes / 1024)} KB`
        const linha = `${recebido.caminho} (${tamanho}, enviado por você)`
        runtimes.get(projectId)?.ledger.anotar('criou', linha, 'normal')
      }
      return recebido
    },
  }) satisfies Partial<Atendentes>
