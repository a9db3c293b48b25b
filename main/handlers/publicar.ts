import type { Atendentes } from '../../shared/contrato'
import { exigeCredencial } from '../aplicativo/conta/credencial'
import { desfazerInterrompidos } from '../site/oficial/passo'
import { desfazerPublicacao, estadoDaPublicacao, publicar as publicarSite } from '../site/oficial/publicar'
import { naFilaDoSite } from '../site/projetos/fila'
import type { HandlerDeps } from './deps'

export const publicar = ({ manifest, secrets, git, edicoes }: HandlerDeps) =>
  ({
    PUBLICAR_ESTADO: async ({ projectId }) => {
      const site = await manifest.verify(projectId)
      await edicoes.fechar(projectId)
      // Until a publication has ended, all that it is about to write would count as still to be published.
      await desfazerInterrompidos([site])
      return estadoDaPublicacao(site, await git())
    },
    PUBLICAR_APLICAR: async ({ projectId }) => {
      await exigeCredencial(secrets)
      const site = await manifest.verify(projectId)
      const gitLocal = await git()
      await edicoes.fechar(projectId)
      return naFilaDoSite(site, () => publicarSite(site, gitLocal))
    },
    PUBLICAR_DESFAZER: async ({ projectId, publicacaoId }) => {
      await exigeCredencial(secrets)
      const site = await manifest.verify(projectId)
      return naFilaDoSite(site, () => desfazerPublicacao(site, publicacaoId))
    },
  }) satisfies Partial<Atendentes>
