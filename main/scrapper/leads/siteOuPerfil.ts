// The addresses by which a business is known, from however a map, a card or a search names them.
import { lerUrl } from '../../base/security/windows/enderecos'

/** Google's own addresses, and where a business has a profile but no site. */
const NAO_E_SITE =
  /^(?!sites\.)(.+\.)?google\.|(^|\.)(goo\.gl|g\.page|business\.site|instagram\.com|facebook\.com|fb\.com|whatsapp\.com|wa\.me)$/

/** The address that a business is known by, if it is that of a site of its own; else empty. */
export function siteProprio(endereco: string): string {
  const url = lerUrl(endereco)
  if (!url || !/^https?:$/.test(url.protocol) || !/\w\.\w/.test(url.hostname)) return ''
  if (NAO_E_SITE.test(url.hostname)) return ''
  // Mivo opens only encrypted pages, and hardly any site is left without encryption.
  return url.href.replace(/^http:/, 'https:').replace(/\/+$/, '')
}

/** Pages of Instagram's own that stand where a profile's name would. */
const NAO_E_PERFIL = /^(p|reels?|tv|explore|stories|accounts)$/i

/** The address of the Instagram profile that a text names; empty when it names none. */
export function perfilNoInstagram(texto: string): string {
  const [, usuario = ''] = /instagram\.com\/@?([\w.]{1,30})(?![\w.])/i.exec(texto) ?? []
  const nome = usuario.replace(/\.+$/, '')
  return nome && !NAO_E_PERFIL.test(nome) ? `https://instagram.com/${nome}` : ''
}
