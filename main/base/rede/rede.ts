// The gate through which the main process reaches outside hosts: HTTPS only, to hosts on an allow-list, every redirect
// vetted like the first address, bodies capped and every hop timed.
import { lerUrl } from '../security/windows/enderecos'
import { buscar } from './buscar'
import { HOSTS_PERMITIDOS } from './enderecos'

const TETO_PADRAO = 8 * 1024 * 1024
const TIMEOUT_PADRAO = 20_000
const MAX_REDIRECIONAMENTOS = 3

export interface OpcoesDeDownload {
  /**
   * Hosts allowed for this call, redirects included, in place of the default ones. With a dot before it, a domain stands for
   * all that lies in it.
   */
  hosts?: readonly string[]
  tetoBytes?: number
  /** How long each hop may take, its body included. */
  timeoutMs?: number
  maxRedirecionamentos?: number
  /** Sent to the first address only: they may be credentials. */
  cabecalhos?: Readonly<Record<string, string>>
  /** Told of each piece of the body: how many bytes there are so far. */
  aoChegar?: (bytes: number) => void
}

export interface Baixado {
  bytes: Uint8Array
  /** Content type, empty when the answer names none. */
  tipo: string
  status: number
  headers: Headers
}

/**
 * Its message is a reason that may be shown to the person. Its cause is what went wrong, or the answer that
 * was refused.
 */
export class RedeRecusada extends Error {
  override readonly name = 'RedeRecusada'
}

export function conferirUrl(address: string, hosts: readonly string[] = HOSTS_PERMITIDOS): URL {
  const url = lerUrl(address)
  if (!url) throw new RedeRecusada('endereço inválido')
  if (url.protocol !== 'https:') throw new RedeRecusada(`protocolo não permitido: ${url.protocol}`)
  const { hostname } = url
  if (!hosts.some(host => (host.startsWith('.') ? `.${hostname}`.endsWith(host) : hostname === host)))
    throw new RedeRecusada(`host não permitido: ${url.hostname}`)
  return url
}

/** The whole body, or a refusal as soon as it passes the cap. */
export async function lerComTeto(
  answer: Response,
  cap: number,
  aoChegar?: (bytes: number) => void,
): Promise<Uint8Array> {
  const pedacos: Uint8Array[] = []
  let total = 0
  // Leaving the loop early cancels the rest of the body.
  for await (const pedaco of answer.body ?? []) {
    total += pedaco.length
    if (total > cap) throw new RedeRecusada('resposta grande demais')
    pedacos.push(pedaco)
    aoChegar?.(total)
  }
  return Buffer.concat(pedacos, total)
}

type Corpo = { teto: number; aoChegar?: (bytes: number) => void }

async function receber(answer: Response, { teto, aoChegar }: Corpo): Promise<Baixado> {
  if (!answer.ok) throw new RedeRecusada(`resposta ${answer.status}`, { cause: answer })
  if (Number(answer.headers.get('content-length')) > teto)
    throw new RedeRecusada('resposta grande demais', { cause: answer })
  const bytes = await lerComTeto(answer, teto, aoChegar)
  const { headers, status } = answer
  return { bytes, tipo: headers.get('content-type') ?? '', status, headers }
}

/** One request: the resource, or the address it redirects to. */
async function saltar(
  url: URL,
  cabecalhos: Readonly<Record<string, string>>,
  corpo: Corpo,
  timeoutMs: number,
): Promise<Baixado | string> {
  const corte = new AbortController()
  const prazo = setTimeout(() => corte.abort(), timeoutMs)
  let answer: Response | undefined
  try {
    const headers = new Headers(cabecalhos)
    if (!headers.has('accept')) headers.set('accept', '*/*')
    answer = await buscar(url, { headers, redirect: 'manual', signal: corte.signal })
    if (answer.status < 300 || answer.status > 399) return await receber(answer, corpo)
    const destino = answer.headers.get('location')
    if (destino === null) throw new RedeRecusada('redirecionamento sem destino')
    return URL.canParse(destino, url.href) ? new URL(destino, url).href : destino
  } catch (erro) {
    if (erro instanceof RedeRecusada) throw erro
    throw new RedeRecusada(corte.signal.aborted ? 'tempo esgotado' : 'falha de rede', { cause: erro })
  } finally {
    clearTimeout(prazo)
    // A body that nobody reads would keep its connection.
    if (!answer?.bodyUsed) answer?.body?.cancel().catch(() => {})
  }
}

export async function baixar(address: string, options: OpcoesDeDownload = {}): Promise<Baixado> {
  const { hosts, timeoutMs = TIMEOUT_PADRAO, cabecalhos = {} } = options
  const corpo = { teto: options.tetoBytes ?? TETO_PADRAO, aoChegar: options.aoChegar }
  const limite = options.maxRedirecionamentos ?? MAX_REDIRECIONAMENTOS
  let url = conferirUrl(address, hosts)
  for (let salto = 0; ; salto++) {
    const chegada = await saltar(url, salto === 0 ? cabecalhos : {}, corpo, timeoutMs)
    if (typeof chegada !== 'string') return chegada
    if (salto === limite) throw new RedeRecusada('redirecionamentos demais')
    url = conferirUrl(chegada, hosts)
  }
}

export async function baixarTexto(address: string, options?: OpcoesDeDownload): Promise<string> {
  return new TextDecoder().decode((await baixar(address, options)).bytes)
}

/** What comes from outside may hold anything: the caller checks its shape. */
export async function baixarJson(address: string, options?: OpcoesDeDownload): Promise<unknown> {
  const texto = await baixarTexto(address, options)
  try {
    return JSON.parse(texto)
  } catch {
    throw new RedeRecusada('resposta não é JSON')
  }
}
