/*
 * Answers the requests to start, stop and release a site. A start passes the licence and page
 * checks before `iniciarSite` gets callbacks that carry its log and stages to the main window, the
 * page to the preview and a block to the ledger of the site's agent.
 */
import type { Atendentes } from '../../shared/contrato'
import type { EtapaDoDev } from '../../shared/registros/sites'
import { enviar } from '../base/eventos'
import { sairDaEdicao } from '../site/preview/edicao'
import { conferirAberta, mostrarSite } from '../site/preview/pagina'
import { estaEmCena } from '../site/projetos/cena'
import { exigirLicenca } from '../site/servidor/licenca'
import { planoDe } from '../site/servidor/plano'
import { iniciarSite, pararSite } from '../site/servidor/servidores'
import type { HandlerDeps } from './deps'

export const dev = ({ manifest, sites, mainWindow, preview, ensurePreview, runtimes }: HandlerDeps) => {
  const etapa = (etapa: EtapaDoDev) => enviar(mainWindow(), 'DEV_ETAPA', etapa)
  return {
    DEV_START: ({ projectId, port }) =>
      sites.olhar(projectId, async site => {
        // Decided before anything runs: a static site needs no licence, and a failure here ends
        // the start.
        if ((await planoDe(site)).modo !== 'estatico') await exigirLicenca(site)
        await conferirAberta(site)
        return iniciarSite(site, port, {
          log: texto => enviar(mainWindow(), 'DEV_LOG', texto),
          etapa,
          mostrar: async porta => mostrarSite(ensurePreview(), site, porta),
          bloqueou: mensagem => runtimes.get(projectId)?.ledger.anotar('bloqueou', mensagem, 'deny'),
        })
      }),
    DEV_STOP: async ({ projectId }) => {
      await sairDaEdicao(preview(), projectId)
      await pararSite(projectId)
      // Asked after the stop, so a site that left the scene meanwhile sends no news.
      if (estaEmCena(projectId)) etapa({ passo: 'parado' })
    },
    DEV_LIBERAR: ({ projectId }) => manifest.liberar(projectId),
  } satisfies Partial<Atendentes>
}
