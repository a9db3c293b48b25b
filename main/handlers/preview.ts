import type { Atendentes } from '../../shared/contrato'
import { marcarProjetoDoPreview, sairDaEdicao, secoesEditaveis } from '../preview/edicao'
import { paginaAberta } from '../preview/pagina'
import { loopbackOrigin } from '../security/windows/enderecos'
import { openExternalIfSafe } from '../security/windows/externo'
import { portaDoSite } from '../servidor/servidores'
import type { HandlerDeps } from './deps'

export const preview = ({ manifest, edicoes, preview, ensurePreview }: HandlerDeps) =>
  ({
    PREVIEW_SET_BOUNDS: lugar => ensurePreview().setBounds(lugar),
    PREVIEW_HIDE: () => preview()?.hide(),
    PREVIEW_RELOAD: () => preview()?.reload(),
    PREVIEW_SET_INSPECT_MODE: ({ on }) => preview()?.setInspectMode(on),

    PREVIEW_MODO_EDICAO: async ({ projectId, on }) => {
      const site = await manifest.verify(projectId)
      const editaveis = await secoesEditaveis(site.realRoot, paginaAberta(site))
      if (!on) {
        await sairDaEdicao(preview(), projectId)
        await edicoes.fechar(projectId)
        return { ok: true, secoes: editaveis.ok ? editaveis.secoes : 0 }
      }
      if (editaveis.ok) {
        marcarProjetoDoPreview(projectId)
        void ensurePreview().setModoEdicao(true, editaveis.secoes)
      }
      return editaveis
    },

    /** The site's home, in the person's own browser. */
    PREVIEW_OPEN_EXTERNAL: ({ projectId }) => {
      const porta = portaDoSite(projectId)
      if (!porta) return { ok: false, motivo: 'o site não está rodando' }
      if (openExternalIfSafe(loopbackOrigin(porta))) return { ok: true }
      return { ok: false, motivo: 'o sistema recusou abrir o endereço' }
    },
  }) satisfies Partial<Atendentes>
