import { podeVisitar } from '../../estudio/endereco'
import { lerUrl } from '../../security/windows/enderecos'

/** Stored addresses may be as people wrote them years ago; a page without encryption is never opened. */
export function enderecoDoSite(site: string): string | null {
  const url = lerUrl(site.replace(/^http:/i, 'https:'))
  return url && !url.username && !url.password && podeVisitar(url.href) ? url.href : null
}
