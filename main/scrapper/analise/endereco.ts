import { enderecoPublico } from '../../base/rede/publico'

/** Stored addresses may be as people wrote them years ago; a page without encryption is never opened. */
export const enderecoDoSite = (site: string): string | null =>
  enderecoPublico(site.replace(/^http:/i, 'https:'))
