import { aoEncerrarSite } from '../projetos/encerrar'
import { abrirRevisao, type OpcoesDaRevisao, type SessaoDeRevisao } from './revisao'

/** The newest link of each site, also when its time is up. */
const links = new Map<string, SessaoDeRevisao>()

export const linkDe = (projectId: string): SessaoDeRevisao | undefined => links.get(projectId)

/** A site has one link at most. */
export async function abrirLink(projectId: string, opcoes: OpcoesDaRevisao): Promise<SessaoDeRevisao> {
  encerrarLink(projectId)
  const link = await abrirRevisao(opcoes)
  // Of two that are asked for at once, the first one to be up would go on with nobody to end it.
  encerrarLink(projectId)
  links.set(projectId, link)
  return link
}

export function encerrarLink(projectId: string): void {
  links.get(projectId)?.parar()
  links.delete(projectId)
}

aoEncerrarSite(encerrarLink)
