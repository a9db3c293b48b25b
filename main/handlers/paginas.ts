import type { Atendentes } from '../../shared/contrato'
import { aceitarTroca } from '../aplicativo/vistas/sobreposta'
import { abrirPagina, paginaAberta } from '../site/preview/pagina'
import { ehPagina, lerNomes, listarPaginas, nomear } from '../site/projetos/paginas'
import { portaDoSite } from '../site/servidor/servidores'
import type { HandlerDeps } from './deps'

export const paginas = ({ manifest, ensurePreview }: HandlerDeps) =>
  ({
    PAGINAS_LISTAR: async ({ projectId }) => {
      const site = await manifest.verify(projectId)
      const { realRoot, entrada } = site
      const aberta = paginaAberta(site)
      const lista = await listarPaginas(realRoot, entrada, await lerNomes(realRoot))
      return lista.map(pagina => ({ ...pagina, aberta: pagina.rel === aberta }))
    },

    PAGINAS_ABRIR: async ({ projectId, rel }) => {
      const site = await manifest.verify(projectId)
      if (!(await ehPagina(site.realRoot, rel)))
        return { ok: false, motivo: 'essa página não existe neste site' }
      abrirPagina(site, rel)
      const porta = portaDoSite(projectId)
      if (porta) await ensurePreview().navegar(porta, rel).catch(aceitarTroca)
      return { ok: true }
    },

    PAGINAS_NOMEAR: async ({ projectId, rel, nome }) => {
      await nomear((await manifest.verify(projectId)).realRoot, rel, nome)
      return { ok: true }
    },
  }) satisfies Partial<Atendentes>
