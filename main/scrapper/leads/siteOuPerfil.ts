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
  // Mivo opens no other addresses, and hardly any site is left that has none.
  return url.href.replace(/^http:/, 'https:').replace(/\/+$/, '')
}

/** What stands after the address of Instagram and is nobody's name. */
const NAO_E_PERFIL = /^(p|reels?|tv|explore|stories|accounts)$/i

/** Of a profile on Instagram; empty when the text names none. */
export function perfilNoInstagram(texto: string): string {
  const [, usuario = ''] = /instagram\.com\/@?([\w.]{1,30})(?![\w.])/i.exec(texto) ?? []
  const nome = usuario.replace(/\.+$/, '')
  return nome && !NAO_E_PERFIL.test(nome) ? `https://instagram.com/${nome}` : ''
}
