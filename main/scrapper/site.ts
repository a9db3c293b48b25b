import { lerUrl } from '../security/windows/enderecos'

/** Google's own addresses, and where a business has a profile but no site. */
const NAO_E_SITE =
  /^(?!sites\.)(.+\.)?google\.|(^|\.)(goo\.gl|g\.page|business\.site|instagram\.com|facebook\.com|fb\.com|whatsapp\.com|wa\.me)$/

/** The address that a business is known by, if it is that of a site of its own; else empty. */
export function siteProprio(endereco: string): string {
  const url = lerUrl(endereco)
  if (!url || !/^https?:$/.test(url.protocol) || !/\w\.\w/.test(url.hostname)) return ''
  if (NAO_E_SITE.test(url.hostname)) return ''
  // Mivo opens no other addresses, and hardly any site is left that has none.
  return url.href.replace(/^http:/, 'https:').replace(/\/+$/, '')
}
