/*
 * Receives a file that the person sends to a site, notes it in the ledger of the site's
 * conversation if one is open, and answers with its address as seen from the current page.
 */
import type { Atendentes } from '../../shared/contrato'
import { kb } from '../../shared/formatos'
import { paginaAtual } from '../site/preview/pagina'
import { receberArquivo } from '../site/projetos/receberArquivo'
import { enderecoDe } from '../site/servidor/plano'
import type { HandlerDeps } from './deps'

export const upload = ({ sites, runtimes }: HandlerDeps) =>
  ({
    UPLOAD_ARQUIVO: ({ projectId, ...envio }) =>
      sites.olhar(projectId, async site => {
        // Read before the file is received, as the person may move to another page meanwhile.
        const pagina = paginaAtual(site)
        const recebido = await receberArquivo(site.realRoot, envio, passo => sites.mudar(projectId, passo))
        if (!recebido.ok) return recebido
        const linha = `${recebido.caminho} (${kb(recebido.bytes)}, enviado por você)`
        runtimes.get(projectId)?.ledger.anotar('criou', linha, 'normal')
        return { ...recebido, endereco: await enderecoDe(site, pagina, recebido.caminho) }
      }),
  }) satisfies Partial<Atendentes>
