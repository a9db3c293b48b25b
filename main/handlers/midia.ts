import type { Atendentes } from '../../shared/contrato'
import { enviar } from '../base/eventos'
import { markupDe, processarPasta } from '../site/fotos/fotos'
import { planoDe } from '../site/servidor/plano'
import type { HandlerDeps } from './deps'

export const midia = ({ manifest, mainWindow }: HandlerDeps) =>
  ({
    MIDIA_PROCESSAR: async ({ projectId, pasta }) => {
      const site = await manifest.verify(projectId)
      const construido = (await planoDe(site)).modo !== 'estatico'
      const feito = await processarPasta({ ...site, construido }, pasta, linha =>
        enviar(mainWindow(), 'DEV_LOG', linha),
      )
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
