/*
 * Lists a site's pages, opens one in the preview and gives one a name. A page is known by its
 * `rel` throughout: the list marks the open one by it, and the other two requests send it back.
 */
import type { Atendentes } from '../../shared/contrato'
import { aceitarTroca } from '../aplicativo/vistas/sobreposta'
import { abrirPagina, paginaAberta } from '../site/preview/pagina'
import { ehPagina, lerNomes, listarPaginas, nomear } from '../site/projetos/paginas'
import { portaDoSite } from '../site/servidor/servidores'
import type { HandlerDeps } from './deps'

export const paginas = ({ sites, ensurePreview }: HandlerDeps) =>
  ({
    PAGINAS_LISTAR: ({ projectId }) =>
      sites.olhar(projectId, async site => {
        const { realRoot, entrada } = site
        const aberta = paginaAberta(site)
        const lista = await listarPaginas(realRoot, entrada, await lerNomes(realRoot))
        return lista.map(pagina => ({ ...pagina, aberta: pagina.rel === aberta }))
      }),

    PAGINAS_ABRIR: ({ projectId, rel }) =>
      sites.olhar(projectId, async site => {
        // `rel` comes from the page of the app, so it has to be a page of this site before
        // anything is opened.
        if (!(await ehPagina(site.realRoot, rel)))
          return { ok: false, motivo: 'essa página não existe neste site' }
        // Done whether or not the site is running; without a port there is just nothing to
        // navigate.
        abrirPagina(site, rel)
        const porta = portaDoSite(projectId)
        // A failed navigation goes to `aceitarTroca`, and what that throws again rejects the
        // request.
        if (porta) await ensurePreview().navegar(porta, rel).catch(aceitarTroca)
        return { ok: true }
      }),

    PAGINAS_NOMEAR: async ({ projectId, rel, nome }) => {
      await sites.olhar(projectId, ({ realRoot }) => nomear(realRoot, rel, nome))
      return { ok: true }
    },
  }) satisfies Partial<Atendentes>
