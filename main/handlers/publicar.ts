import type { Atendentes } from '../../shared/contrato'
import { exigeCredencial } from '../aplicativo/conta/credencial'
import { desfazerCortada } from '../site/oficial/passo'
import { desfazerPublicacao, estadoDaPublicacao, publicar as publicarSite } from '../site/oficial/publicar'
import type { HandlerDeps } from './deps'

export const publicar = ({ secrets, git, sites }: HandlerDeps) =>
  ({
    // While a publication is under way, all that it is about to write would count as still to be published.
    PUBLICAR_ESTADO: ({ projectId }) =>
      sites.naVez(projectId, async site => {
        await desfazerCortada(site)
        return estadoDaPublicacao(site, await git())
      }),
    PUBLICAR_APLICAR: async ({ projectId }) => {
      await exigeCredencial(secrets)
      return sites.naVez(projectId, async site => publicarSite(site, await git()))
    },
    PUBLICAR_DESFAZER: async ({ projectId, publicacaoId }) => {
      await exigeCredencial(secrets)
      return sites.naVez(projectId, site => desfazerPublicacao(site, publicacaoId))
    },
  }) satisfies Partial<Atendentes>
