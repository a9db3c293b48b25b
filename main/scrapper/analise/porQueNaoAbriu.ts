// Why a site didn't open, asked of the site itself: only what is its own doing is held against it.
import { once } from 'node:events'
import tls from 'node:tls'
import { redeEnv } from '../../base/processos/env'
import { temRede } from '../../base/rede/conectado'
import { enderecoPublico } from '../../base/rede/publico'
import type { AberturaDoSite } from './medidas'

const PRAZO_MS = 10_000

/** Chromium's names for a site that nobody reaches, or that breaks off. Any other failure may have to do with us. */
const NAO_RESPONDE =
  /NAME_NOT_RESOLVED|CONNECTION_|ADDRESS_UNREACHABLE|TIMED_OUT|EMPTY_RESPONSE|TOO_MANY_REDIRECTS|SSL_/
const SEM_REDE = /INTERNET_DISCONNECTED|NETWORK_|PROXY/

async function temCadeado(servername: string): Promise<boolean> {
  const conexao = tls.connect({ host: servername, port: 443, servername })
  try {
    await once(conexao, 'secureConnect', { signal: AbortSignal.timeout(PRAZO_MS) })
    return true
  } catch {
    return false
  } finally {
    conexao.destroy()
  }
}

/** Where a host sends those who come without encryption; empty if it keeps them, and null if it doesn't answer. */
async function destinoSemCadeado(host: string): Promise<string | null> {
  const signal = AbortSignal.timeout(PRAZO_MS)
  const url = `http://${host}/`
  const resposta = await fetch(url, { redirect: 'manual', signal }).catch(() => null)
  void resposta?.body?.cancel().catch(() => {})
  if (!resposta || resposta.status >= 400) return null
  const para = resposta.headers.get('location')
  return para && URL.canParse(para, url) ? new URL(para, url).href : ''
}

/**
 * Other addresses at which visitors find the site: many have encryption only with "www" or only without it, or have moved, and
 * browsers are sent there. A page that is gone leaves the first one.
 */
export async function outrosEnderecos(endereco: string): Promise<string[]> {
  const { hostname } = new URL(endereco)
  const irmao = hostname.startsWith('www.') ? hostname.slice(4) : `www.${hostname}`
  const outros = [await destinoSemCadeado(hostname), `https://${irmao}/`, `https://${hostname}/`]
  const publicos = new Set(outros.map(outro => enderecoPublico(outro ?? '')).filter(outro => outro !== null))
  publicos.delete(new URL(endereco).href)
  return [...publicos]
}

/** `falha` is Chromium's name for it, and empty when the page only took too long. Null when nobody can tell whose fault it is. */
export async function porQueNaoAbriu(
  url: string,
  demorou: boolean,
  falha: string,
): Promise<AberturaDoSite | null> {
  const abertura = { abriu: false, status: 0, url, soHttp: false, demorou: false }
  // A site that is asked directly, past the proxy of a company's network, seems to be down.
  if (SEM_REDE.test(falha) || redeEnv().NO_PROXY || !(await temRede())) return null
  const { hostname } = new URL(url)
  const respondeSemCadeado = async () => {
    const destino = await destinoSemCadeado(hostname)
    return destino !== null && !/^https:/i.test(destino)
  }
  if (/CERT_/.test(falha) || (!(await temCadeado(hostname)) && (await respondeSemCadeado())))
    return { ...abertura, soHttp: true }
  return demorou || NAO_RESPONDE.test(falha) ? { ...abertura, demorou } : null
}
