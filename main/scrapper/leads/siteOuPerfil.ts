// The addresses by which a business is known, from however a map, a card or a search names them.
import { lerUrl } from '../../base/security/windows/enderecos'

/**
 * Where businesses have a page that isn't a site of their own: what people call the service, and its domains. A business that has
 * no more than this is the best client there is.
 */
const SERVICOS: Readonly<Record<string, string>> = {
  // Pages of links
  Linktree: 'linktr.ee',
  Beacons: 'beacons.ai beacons.page',
  'Bio.link': 'bio.link',
  'Bio Sites': 'bio.site',
  'Lnk.Bio': 'lnk.bio',
  Linkbio: 'linkbio.co',
  Linklist: 'linklist.bio',
  Taplink: 'taplink.cc taplink.ws',
  Campsite: 'campsite.bio',
  Milkshake: 'msha.ke',
  'Solo.to': 'solo.to',
  'Contate.me': 'contate.me',
  // Talk and profiles
  WhatsApp: 'wa.me wa.link whatsapp.com',
  Telegram: 't.me',
  Instagram: 'instagram.com',
  Facebook: 'facebook.com fb.com fb.me m.me',
  TikTok: 'tiktok.com',
  YouTube: 'youtube.com youtu.be',
  LinkedIn: 'linkedin.com',
  Pinterest: 'pinterest.com',
  X: 'x.com twitter.com',
  Google: 'business.site g.page goo.gl',
  // Menus and delivery
  iFood: 'ifood.com.br',
  'Anota AI': 'anota.ai',
  Goomer: 'goomer.app goomer.com.br',
  Rappi: 'rappi.com.br',
  aiqfome: 'aiqfome.com',
  'Uber Eats': 'ubereats.com',
  'Delivery Direto': 'deliverydireto.com.br',
  'Cardápio Web': 'cardapioweb.com',
  MenuDino: 'menudino.com',
  OlaClick: 'ola.click olaclick.com',
  WhatsMenu: 'whatsmenu.com.br',
  // Tables, rooms and tours
  TheFork: 'thefork.com thefork.com.br',
  Tripadvisor: 'tripadvisor.com tripadvisor.com.br',
  Booking: 'booking.com',
  Airbnb: 'airbnb.com airbnb.com.br',
  Decolar: 'decolar.com',
  'Hoteis.com': 'hoteis.com hotels.com',
  // Appointments
  Doctoralia: 'doctoralia.com.br',
  BoaConsulta: 'boaconsulta.com',
  Booksy: 'booksy.com',
  Trinks: 'trinks.com',
  GetNinjas: 'getninjas.com.br',
  // Markets
  'Mercado Livre': 'mercadolivre.com.br',
  Shopee: 'shopee.com.br',
  OLX: 'olx.com.br',
  Elo7: 'elo7.com.br',
}

const SERVICO_DO_DOMINIO = new Map(
  Object.entries(SERVICOS).flatMap(([nome, dominios]) =>
    dominios.split(' ').map(dominio => [dominio, nome] as const),
  ),
)

/** Google's own addresses, but for the sites that people make there. */
const DO_GOOGLE = /^(?!sites\.)(.+\.)?google\./

/** The name of the service on which an address is a page; empty for any other site. */
export function servicoDe(endereco = ''): string {
  const host = lerUrl(endereco)?.hostname ?? ''
  if (DO_GOOGLE.test(host)) return 'Google'
  const partes = host.split('.')
  const dominios = partes.map((_, i) => partes.slice(i).join('.'))
  return dominios.map(dominio => SERVICO_DO_DOMINIO.get(dominio)).find(Boolean) ?? ''
}

/** The address of a page that anybody can open; empty for anything else. */
function enderecoDePagina(endereco: string): string {
  const url = lerUrl(endereco)
  if (!url || !/^https?:$/.test(url.protocol) || !/\w\.\w/.test(url.hostname)) return ''
  // Mivo opens only encrypted pages, and hardly any site is left without encryption.
  return url.href.replace(/^http:/, 'https:').replace(/\/+$/, '')
}

/** The address that a business is known by, if it is that of a site of its own; else empty. */
export const siteProprio = (endereco: string): string =>
  servicoDe(endereco) ? '' : enderecoDePagina(endereco)

/** The address that a business is known by, if it is only a page on somebody's service; else empty. */
export function perfilEmServico(endereco: string): string {
  const servico = servicoDe(endereco)
  return servico && servico !== 'Google' ? enderecoDePagina(endereco) : ''
}

/** Pages of Instagram's own that stand where a profile's name would. */
const NAO_E_PERFIL = /^(p|reels?|tv|explore|stories|accounts)$/i

/** The address of the Instagram profile that a text names; empty when it names none. */
export function perfilNoInstagram(texto: string): string {
  const [, usuario = ''] = /instagram\.com\/@?([\w.]{1,30})(?![\w.])/i.exec(texto) ?? []
  const nome = usuario.replace(/\.+$/, '')
  return nome && !NAO_E_PERFIL.test(nome) ? `https://instagram.com/${nome}` : ''
}
