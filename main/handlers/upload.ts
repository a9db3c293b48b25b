import type { Atendentes } from '../../shared/contrato'
import { kb } from '../../shared/formatos'
import { receberArquivo } from '../site/projetos/receberArquivo'
import { enderecoDe, planoDe } from '../site/servidor/plano'
import type { HandlerDeps } from './deps'

export const upload = ({ sites, runtimes }: HandlerDeps) =>
  ({
    UPLOAD_ARQUIVO: ({ projectId, ...envio }) =>
      sites.olhar(projectId, async site => {
        const recebido = await receberArquivo(site.realRoot, envio, passo => sites.mudar(projectId, passo))
        if (!recebido.ok) return recebido
        const linha = `${recebido.caminho} (${kb(recebido.bytes)}, enviado por você)`
        runtimes.get(projectId)?.ledger.anotar('criou', linha, 'normal')
        const construido = (await planoDe(site)).modo !== 'estatico'
        return { ...recebido, endereco: enderecoDe(recebido.caminho, construido) }
      }),
  }) satisfies Partial<Atendentes>
