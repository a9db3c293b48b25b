/*
 * Steers the preview: its place, its visibility, its inspect and edit modes, and the site's
 * address in an outside browser. Requests that need a preview call `ensurePreview`, while those
 * that make no sense without one use `preview()` and do nothing when it is missing.
 */
import type { Atendentes } from '../../shared/contrato'
import { loopbackOrigin } from '../base/security/windows/enderecos'
import { openExternalIfSafe } from '../base/security/windows/externo'
import { editarNaTela, lerPaginaDaTela, sairDaEdicao } from '../site/preview/edicao'
import { portaDoSite } from '../site/servidor/servidores'
import type { HandlerDeps } from './deps'

export const preview = ({ sites, preview, ensurePreview }: HandlerDeps) =>
  ({
    PREVIEW_SET_BOUNDS: lugar => ensurePreview().setBounds(lugar),
    PREVIEW_HIDE: () => preview()?.hide(),
    PREVIEW_RELOAD: () => preview()?.reload(),
    PREVIEW_SET_INSPECT_MODE: ({ on }) => preview()?.setInspectMode(on),

    PREVIEW_MODO_EDICAO: async ({ projectId, on }) => {
      // Read before the mode changes, as both directions answer with its number of sections.
      const naTela = await sites.olhar(projectId, lerPaginaDaTela)
      if (on) {
        // Not awaited: the answer tells what the page holds, not that editing has begun.
        if (naTela.ok) void editarNaTela(ensurePreview(), projectId, naTela)
      } else {
        await sairDaEdicao(preview(), projectId)
        await sites.fechar(projectId)
      }
      if (naTela.ok) return { ok: true, secoes: naTela.secoes }
      // A page that can't be read stops the person from entering the mode, never from leaving it.
      return on ? naTela : { ok: true, secoes: 0 }
    },

    /** The site's home, in the person's own browser. */
    PREVIEW_OPEN_EXTERNAL: ({ projectId }) => {
      const porta = portaDoSite(projectId)
      if (!porta) return { ok: false, motivo: 'o site não está rodando' }
      if (openExternalIfSafe(loopbackOrigin(porta))) return { ok: true }
      return { ok: false, motivo: 'o sistema recusou abrir o endereço' }
    },
  }) satisfies Partial<Atendentes>
