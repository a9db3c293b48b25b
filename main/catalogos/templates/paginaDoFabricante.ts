// The page in a maker's shop that is about a template, and its link to the running demo.
import { baixarTexto } from '../../base/rede/rede'
import { lerUrl } from '../../base/security/windows/enderecos'

/**
 * The domain that somebody has registered: "padaria.example" of "www.padaria.example", and "padaria.com.br"
 * of "demo.padaria.com.br".
 */
export const dominioDe = (host: string): string =>
  /[^.]+\.(?:(?:com?|org|net|edu|gov)\.[a-z]{2}|[^.]+)$/.exec(host)?.[0] ?? host

/** The value of an attribute; `marca` is what stands between "<a" and ">". Empty when it has none. */
export const atributo = (marca: string, nome: string): string => {
  const [, comAspas, comApostrofos] =
    new RegExp(`(?:^|\\s)${nome}\\s*=\\s*(?:"([^"]*)"|'([^']*)')`, 'i').exec(marca) ?? []
  return (comAspas ?? comApostrofos ?? '').replaceAll('&amp;', '&').trim()
}

/** A link and its text. Each part has a greatest length, as a page may be written to keep its reader busy. */
const LINK = /<a\s([^<>]{0,1000})>([\s\S]{0,120}?)<\/a\s*>/gi

/** In characters: the link to the demo stands near the top. */
const MAX_LIDO = 300_000

const semBarra = ({ href }: URL) => href.replace(/\/$/, '')

/** The first link to a demo on the maker's own site; empty without one. */
export function demoDaFicha(html: string, endereco: string): string {
  const ficha = lerUrl(endereco)
  if (!ficha) return ''
  for (const [, marca = '', dentro = ''] of html.slice(0, MAX_LIDO).matchAll(LINK)) {
    if (!/\b(?:preview|demo)\b/i.test(dentro.replace(/<[^>]*>/g, ' '))) continue
    const href = atributo(marca, 'href')
    const url = URL.canParse(href, ficha.href) ? new URL(href, ficha) : null
    const daCasa = url?.protocol === 'https:' && dominioDe(url.hostname) === dominioDe(ficha.hostname)
    if (daCasa && semBarra(url) !== semBarra(ficha)) return url.href
  }
  return ''
}

const LIMITES = { tetoBytes: 3 * 1024 * 1024, timeoutMs: 12_000 }

/** Fetches that page and answers its link to the demo; empty without one. Never fails. */
export async function demoDentroDaFicha(endereco: string): Promise<string> {
  const host = lerUrl(endereco)?.hostname ?? ''
  const html = await baixarTexto(endereco, { hosts: [host], ...LIMITES }).catch(() => '')
  return demoDaFicha(html, endereco)
}
