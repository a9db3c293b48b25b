// How Mivo itself reaches hosts outside: like `fetch`, but also from a company's network that lets nobody out except through
// its proxy, and past an antivirus that reads what is encrypted and vouches for it by an authority of its own.
import tls from 'node:tls'
import type { Dispatcher } from 'undici'
import { redeEnv } from '../processos/env'

/** Loaded only where there is a proxy. Node's own `fetch` knows of none before Node 22. */
async function abrirProxy(): Promise<Dispatcher | undefined> {
  const { NO_PROXY: noProxy } = redeEnv()
  if (!noProxy) return undefined
  const { EnvHttpProxyAgent } = await import('undici')
  try {
    // Many proxies open tunnels to encrypted ports only.
    return new EnvHttpProxyAgent({ noProxy, proxyTunnel: false })
  } catch {
    return undefined // An address that makes no sense counts as none, as it does for npm.
  }
}

let proxy: ReturnType<typeof abrirProxy> | undefined

/** What Node says of a certificate by an authority that it doesn't know. */
const DESCONHECIDA = [
  ...['UNABLE_TO_GET_ISSUER_CERT', 'UNABLE_TO_GET_ISSUER_CERT_LOCALLY', 'UNABLE_TO_VERIFY_LEAF_SIGNATURE'],
  ...['SELF_SIGNED_CERT_IN_CHAIN', 'DEPTH_ZERO_SELF_SIGNED_CERT'],
]

/** Newer than the oldest Node that Mivo runs on. */
type Autoridades = {
  getCACertificates?: (quais: 'default' | 'system') => string[]
  setDefaultCACertificates?: (certificados: readonly string[]) => void
}

let confiaNoSistema = false

/**
 * From now on this process trusts whom the system trusts. Answers whether that is news. Reading them all holds everything up
 * for a moment, so it waits until somebody unknown has answered.
 */
function confiarNoSistema(): boolean {
  const { getCACertificates, setDefaultCACertificates } = tls as Autoridades
  if (confiaNoSistema || !getCACertificates || !setDefaultCACertificates) return false
  confiaNoSistema = true
  setDefaultCACertificates([...getCACertificates('default'), ...getCACertificates('system')])
  return true
}

export async function buscar(url: string | URL, opcoes: RequestInit): Promise<Response> {
  const dispatcher = await (proxy ??= abrirProxy())
  const pedir = () => fetch(url, { ...opcoes, dispatcher } as RequestInit)
  return pedir().catch(erro => {
    if (!DESCONHECIDA.includes(erro.cause?.code) || !confiarNoSistema()) throw erro
    return pedir()
  })
}
