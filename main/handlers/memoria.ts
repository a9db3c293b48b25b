/*
 * Reads a site's memory, writes a new one from a briefing, and opens the folder that holds it.
 * Reading and writing both go to the folder that `manifest.pastaDe` gives, within `sites.olhar`. A
 * write is followed by `memoriasMudaram`, and the answer waits for both.
 */
import { shell } from 'electron'
import type { Atendentes } from '../../shared/contrato'
import { ler as lerAjustes } from '../aplicativo/ajustes/ajustes'
import { memoriasMudaram } from '../claude/acervo/sincronizar'
import { briefingValido, montar } from '../site/memoria/briefing'
import { gravar, lerDeFato, temBriefing } from '../site/memoria/memoria'
import type { HandlerDeps } from './deps'

export const memoria = (deps: HandlerDeps) => {
  const { manifest, sites } = deps
  return {
    MEMORIA_ESTADO: async ({ projectId }) => {
      const texto = await sites.olhar(projectId, site => lerDeFato(manifest.pastaDe(site)))
      const { memoriaCompartilhada: compartilhada } = await lerAjustes()
      // `temBriefing` judges the text as it was read; the fallback to an empty text is for the
      // page alone.
      return { tem: temBriefing(texto), texto: texto ?? '', compartilhada }
    },
    MEMORIA_BRIEFING: async ({ projectId, ...briefing }) => {
      // A briefing that is too thin is refused before the old memory is touched.
      if (!briefingValido(briefing)) return { ok: false, motivo: 'conte um pouco mais sobre o site' }
      await sites.olhar(projectId, site => gravar(manifest.pastaDe(site), montar(site.name, briefing)))
      await memoriasMudaram(deps)
      return { ok: true }
    },
    MEMORIA_ABRIR_PASTA: async ({ projectId }) => {
      await sites.olhar(projectId, site => shell.openPath(manifest.pastaDe(site)))
      return { ok: true }
    },
  } satisfies Partial<Atendentes>
}
