// Connectors that the person lets in on the provider's site. The bridge to them opens it in the browser, waits there for the
// answer and keeps it, for each connector in a folder of its own. That is done before the agent starts: all of its servers
// would have to be given as much time, and two agents that ask at once take away each other's answer.
import { once } from 'node:events'
import { mkdir, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { McpServerConfig } from '@anthropic-ai/claude-agent-sdk'
import { emDados } from '../../base/disco/dados'
import { apagarTudo, naFila } from '../../base/disco/disco'
import { findEntry } from './catalogo'
import { cumprimentar } from './cumprimentar'

/** Long enough to sign in somewhere, with a code from a phone. */
const ESPERA_PELA_PESSOA_MS = 120_000

const pastaDe = (id: string) => join(emDados('autorizacoesDeConexoes'), id)

const entraPeloNavegador = (id: string) => findEntry(id)?.autorizaNoNavegador ?? false

/** The bridge keeps there what opens the person's account with the provider, so nobody else may read the folder. */
export async function ambienteDaAutorizacao(id: string): Promise<{ MCP_REMOTE_CONFIG_DIR: string }> {
  const pasta = pastaDe(id)
  await mkdir(pasta, { recursive: true, mode: 0o700 })
  return { MCP_REMOTE_CONFIG_DIR: pasta }
}

/** Deletes what the bridge has kept, but not its folder: another site's agent, just being prepared, counts on that. */
async function esvaziar(id: string): Promise<void> {
  const pasta = pastaDe(id)
  const nomes = await readdir(pasta).catch(() => [])
  await Promise.all(nomes.map(nome => apagarTudo(join(pasta, nome))))
}

async function autorizada(id: string): Promise<boolean> {
  const arquivos = await readdir(pastaDe(id), { recursive: true }).catch(() => [])
  return arquivos.some(nome => nome.endsWith('tokens.json'))
}

/** The next time, the person is asked anew, and may sign in with another account. */
export async function esquecerAutorizacao(id: string): Promise<void> {
  if (entraPeloNavegador(id)) await naFila(pastaDe(id), () => apagarTudo(pastaDe(id)))
}

interface Pedido {
  avisar: (id: string, frase: string) => void
  /** Ends the wait, with everything as it was. */
  desistir: AbortSignal
}

/** Has the person let in the connectors that they haven't yet, and answers the servers without those that stayed out. */
export async function autorizar(
  servidores: Record<string, McpServerConfig>,
  { avisar, desistir }: Pedido,
): Promise<Record<string, McpServerConfig>> {
  if (desistir.aborted) return servidores
  const entrou = async ([id, config]: [string, McpServerConfig]): Promise<boolean> => {
    if (!('command' in config) || !entraPeloNavegador(id) || (await autorizada(id))) return true
    avisar(id, 'autorize no navegador, o agente espera por isso')
    // Another site's agent may be waiting for the same answer.
    const resposta = await naFila(pastaDe(id), async () => {
      if (desistir.aborted || (await autorizada(id))) return { ok: true } as const
      // With what an earlier try has left, the bridge insists on a port and an introduction that may not hold any more.
      await esvaziar(id)
      return cumprimentar(config, { esperaMs: ESPERA_PELA_PESSOA_MS, desistir })
    })
    if (resposta.ok || desistir.aborted) return true
    avisar(id, `${resposta.motivo}. para tentar de novo, desligue e ligue a conexão`)
    return false
  }
  const todos = Object.entries(servidores)
  const dentro = await Promise.race([Promise.all(todos.map(entrou)), once(desistir, 'abort')])
  return desistir.aborted ? servidores : Object.fromEntries(todos.filter((_, i) => dentro[i]))
}
