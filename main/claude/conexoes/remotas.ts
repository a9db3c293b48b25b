// What answers at the addresses of the connectors that the person added.
import type { McpHttpServerConfig } from '@anthropic-ai/claude-agent-sdk'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { baixar } from '../../base/rede/rede'

const PACIENCIA_MS = 5_000

/** Answers null when nobody is there, or when what is there can't be told. */
async function olhar(
  url: string,
  cabecalhos: Record<string, string>,
): Promise<{ status: number; tipo: string } | null> {
  try {
    return await baixar(url, { hosts: [new URL(url).hostname], cabecalhos, timeoutMs: PACIENCIA_MS })
  } catch (erro) {
    const { cause } = erro as Error
    if (!(cause instanceof Response)) return null
    return { status: cause.status, tipo: cause.headers.get('content-type') ?? '' }
  }
}

/** Said of a service that lets in only who signs in there. Some also give out a token for programs. */
export const SO_COM_CONTA =
  'o serviço pede que você entre pelo navegador, e isso só funciona nas conexões do catálogo. se ele der um token, cole como chave em Conexões'

/** Refuses a server that doesn't let the person in with what they gave: a key, or nothing. */
export async function conferirEntrada({ url, headers }: McpHttpServerConfig): Promise<Resultado> {
  const resposta = await olhar(url, { accept: 'application/json', ...headers })
  if (resposta?.status !== 401) return { ok: true }
  return recusa(
    headers?.Authorization ? 'o serviço não aceitou a chave. confira e cole de novo' : SO_COM_CONTA,
  )
}

/** Whether an address has something for people. Most connectors' only speak with programs. */
export async function temPagina(url: string): Promise<boolean> {
  const resposta = await olhar(url, { accept: 'text/html' })
  return !resposta || (resposta.status < 400 && resposta.tipo.includes('html'))
}
