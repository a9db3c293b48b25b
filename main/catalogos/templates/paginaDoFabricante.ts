// Makers show a template in their shop, on a page that leads to the running site.
import { baixarTexto } from '../../base/rede/rede'
import { lerUrl } from '../../base/security/windows/enderecos'

/** "padaria.example" of "www.padaria.example", and "padaria.com.br" of "demo.padaria.com.br". */
export const dominioDe = (host: string): string =>
  /[^.]+\.(?:(?:com?|org|net|edu|gov)\.[a-z]{2}|[^.]+)$/.exec(host)?.[0] ?? host

/** Of what stands between "<a" and ">". */
export const atributo = (marca: string, nome: string): string => {
  const [, comAspas, comApostrofos] =
    new RegExp(`(?:^|\\s)${nome}\\s*=\\s*(?:"([^"]*)"|'([^']*)')`, 'i').exec(marca) ?? []
  return (comAspas ?? comApostrofos ?? '').replaceAll('&amp;', '&').trim()
}

/** No part of it is endless: a page may be written to keep its reader busy. */
const LINK = /<a\s([^<>]{0,1000})>([\s\S]{0,120}?)<\/a\s*>/gi

/** Its links stand near the top. */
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

/** The same of the page at this address. Never fails. */
export async function demoDentroDaFicha(endereco: string): Promise<string> {
  const host = lerUrl(endereco)?.hostname ?? ''
  const html = await baixarTexto(endereco, { hosts: [host], ...LIMITES }).catch(() => '')
  return demoDaFicha(html, endereco)
}
