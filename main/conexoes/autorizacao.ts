// Connectors that the person lets in on the provider's site. The bridge to them opens it in the browser, waits there for the
// answer and keeps it, for each connector in a folder of its own.
import { chmod, mkdir, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { emDados } from '../disco/dados'
import { findEntry } from './catalogo'

const pastaDe = (id: string) => join(emDados('autorizacoesDeConexoes'), id)

/** What it keeps opens the person's account there, and it leaves its files readable to all. */
export async function ambienteDaAutorizacao(id: string): Promise<{ MCP_REMOTE_CONFIG_DIR: string }> {
  const pasta = pastaDe(id)
  await mkdir(pasta, { recursive: true })
  await chmod(pasta, 0o700)
  return { MCP_REMOTE_CONFIG_DIR: pasta }
}

async function autorizada(id: string): Promise<boolean> {
  const arquivos = await readdir(pastaDe(id), { recursive: true }).catch(() => [])
  return arquivos.some(nome => nome.endsWith('tokens.json'))
}

/** Those for which the browser is going to open. */
export async function semAutorizacao(ids: readonly string[]): Promise<string[]> {
  const noNavegador = ids.filter(id => findEntry(id)?.autorizaNoNavegador)
  const prontas = await Promise.all(noNavegador.map(autorizada))
  return noNavegador.filter((_, i) => !prontas[i])
}
