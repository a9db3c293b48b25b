/*
 * Converts a folder of photographs for a site and gives back the markup to use for each. The work
 * runs within `sites.olhar`, sends its log and progress to the window as it goes, and hands what
 * it has to store to `sites.mudar`. `emCurso` links the two requests: the first puts its
 * controller there, and the second aborts it through the site's id.
 */
import type { Atendentes } from '../../shared/contrato'
import { enviar } from '../base/eventos'
import { markupDe, processarPasta, SAIDA } from '../site/fotos/fotos'
import { enderecoDe } from '../site/servidor/plano'
import type { HandlerDeps } from './deps'

/** Ends the conversion of a site's photographs, by the site's id. */
const emCurso = new Map<string, AbortController>()

export const midia = ({ sites, mainWindow }: HandlerDeps) =>
  ({
    MIDIA_PROCESSAR: async ({ projectId, pasta }) => {
      const fim = new AbortController()
      // Set before the work begins, so that a stop finds the controller from the first moment on.
      emCurso.set(projectId, fim)
      const feito = await sites.olhar(projectId, async site =>
        processarPasta(
          {
            realRoot: site.realRoot,
            // The person may use the markup in any page, as a host shows the page 404 at any address.
            endereco: await enderecoDe(site, '404.html', `${SAIDA}/`),
            guardar: passo => sites.mudar(projectId, passo),
            onLog: linha => enviar(mainWindow(), 'DEV_LOG', linha),
            onProgresso: andamento => enviar(mainWindow(), 'MIDIA_PROGRESSO', { projectId, ...andamento }),
            sinal: fim.signal,
          },
          pasta,
        ),
      )
      if (!feito.ok) return feito
      // `depois` is the last generated file alone, not a sum: files of 40, 90 and 200 bytes give
      // 200, with `tamanhos` 3.
      const imagens = feito.imagens.map(imagem => ({
        original: imagem.nome,
        markup: markupDe(imagem),
        placeholder: imagem.placeholder,
        tamanhos: imagem.gerados.length,
        antes: imagem.original.bytes,
        depois: imagem.gerados.at(-1)!.bytes,
      }))
      return { ...feito, imagens }
    },
    MIDIA_PARAR: ({ projectId }) => emCurso.get(projectId)?.abort(),
  }) satisfies Partial<Atendentes>
