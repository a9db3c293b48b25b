import type { Atendentes } from '../../shared/contrato'
import { enviar } from '../base/eventos'
import { markupDe, processarPasta, SAIDA } from '../site/fotos/fotos'
import { paginaAtual } from '../site/preview/pagina'
import { enderecoDe } from '../site/servidor/plano'
import type { HandlerDeps } from './deps'

export const midia = ({ sites, mainWindow }: HandlerDeps) =>
  ({
    MIDIA_PROCESSAR: async ({ projectId, pasta }) => {
      const contar = (linha: string) => enviar(mainWindow(), 'DEV_LOG', linha)
      const guardar = (passo: () => Promise<void>) => sites.mudar(projectId, passo)
      const feito = await sites.olhar(projectId, async site => {
        const endereco = await enderecoDe(site, paginaAtual(site), `${SAIDA}/`)
        return processarPasta({ ...site, endereco }, pasta, guardar, contar)
      })
      if (!feito.ok) return feito
      const imagens = feito.imagens.map(imagem => ({
        original: imagem.original,
        markup: markupDe(imagem),
        placeholder: imagem.placeholder,
        tamanhos: imagem.gerados.length,
      }))
      return { ...feito, imagens }
    },
  }) satisfies Partial<Atendentes>
