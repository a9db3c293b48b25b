import type { Atendentes } from '../../shared/contrato'
import { exigeCredencial } from '../aplicativo/conta/credencial'
import { desfazerCortada } from '../site/oficial/passo'
import { desfazerPublicacao, estadoDaPublicacao, publicar as publicarSite } from '../site/oficial/publicar'
import type { HandlerDeps } from './deps'

export const publicar = ({ secrets, git, sites }: HandlerDeps) =>
  ({
    PUBLICAR_ESTADO: async ({ projectId }) => {
      // While a publication is under way, all that it is about to write would count as still to be published.
      await sites.naVez(projectId, desfazerCortada)
      // Comparing a large site takes seconds, in which the person may go on editing.
      return sites.olhar(projectId, async site => estadoDaPublicacao(site, await git()))
    },
    PUBLICAR_APLICAR: async ({ projectId }) => {
      await exigeCredencial(secrets)
      return sites.naVez(projectId, async site => publicarSite(site, await git()))
    },
    PUBLICAR_DESFAZER: async ({ projectId, publicacaoId }) => {
      await exigeCredencial(secrets)
      return sites.naVez(projectId, site => desfazerPublicacao(site, publicacaoId))
    },
  }) satisfies Partial<Atendentes>
