// Why a site didn't open, asked of the site itself: only what is its own doing is held against it.
import { once } from 'node:events'
import tls from 'node:tls'
import { temRede } from '../../base/rede/conectado'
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

/** Whether who types the address without encryption finds a page, and stays without. */
async function respondeSemCadeado(host: string): Promise<boolean> {
  const signal = AbortSignal.timeout(PRAZO_MS)
  const resposta = await fetch(`http://${host}/`, { redirect: 'manual', signal }).catch(() => null)
  void resposta?.body?.cancel().catch(() => {})
  const para = resposta?.headers.get('location') ?? ''
  return !!resposta && resposta.status < 400 && !/^https:/i.test(para)
}

/** `falha` is Chromium's name for it, and empty when the page only took too long. Null when nobody can tell whose fault it is. */
export async function porQueNaoAbriu(
  url: string,
  demorou: boolean,
  falha: string,
): Promise<AberturaDoSite | null> {
  const abertura = { abriu: false, status: 0, url, soHttp: false, demorou: false }
  if (SEM_REDE.test(falha) || !(await temRede())) return null
  const { hostname } = new URL(url)
  const semCadeado =
    /CERT_/.test(falha) || (!(await temCadeado(hostname)) && (await respondeSemCadeado(hostname)))
  if (semCadeado) return { ...abertura, soHttp: true }
  return demorou || NAO_RESPONDE.test(falha) ? { ...abertura, demorou } : null
}
