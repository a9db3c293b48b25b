// Connectors that the person lets in on the provider's site. The bridge to them opens it in the browser, waits there for the
// answer and keeps it, for each connector in a folder of its own. Nobody else waits: the agent goes on without the connector,
// and the first request after the sign-in has it. Only one sign-in is open at a time, whichever sites ask for it.
import { mkdir, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { McpServerConfig, McpStdioServerConfig } from '@anthropic-ai/claude-agent-sdk'
import { emDados, porPasta } from '../../base/disco/dados'
import { apagarTudo, naFila } from '../../base/disco/disco'
import { findEntry, nomeDaConexao } from './catalogo'
import { cumprimentar } from './cumprimentar'
import { anotarCustos } from './custos'

/** Long enough to find a password, make an account, or have a colleague do so. */
const ESPERA_PELA_PESSOA_MS = 600_000

const pastaDe = (id: string) => join(emDados('autorizacoesDeConexoes'), id)

const entraPeloNavegador = (id: string) => findEntry(id)?.autorizaNoNavegador ?? false

interface Entrada {
  id: string
  /** Whether the connector is in. */
  fim: Promise<boolean>
  desistir: AbortController
}

const entradas = porPasta(() => ({
  /** The sign-in that waits for the person. */
  aberta: null as Entrada | null,
  /** Why connectors stayed out. The browser doesn't open again for one until the person has switched it on once more. */
  recusadas: new Map<string, string>(),
}))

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

/**
 * Whether a provider has ended a sign-in, only the agent's own bridge finds out, at work. It would open the browser, and so
 * would that of each further agent. This has it forget the sign-in and end, so that the person is asked here.
 */
const SEM_NAVEGADOR = `
  import processos from 'node:child_process'
  import { readdirSync, rmSync } from 'node:fs'
  processos.spawn = () => {
    const pasta = process.env.MCP_REMOTE_CONFIG_DIR
    for (const nome of readdirSync(pasta, { recursive: true }))
      if (nome.endsWith('tokens.json')) rmSync(pasta + '/' + nome, { force: true })
    process.exit(1)
  }`

const paraOAgente = ({ args = [], ...config }: McpStdioServerConfig): McpStdioServerConfig => ({
  ...config,
  args: ['--import', `data:text/javascript,${encodeURIComponent(SEM_NAVEGADOR)}`, ...args],
})

/** Lets the next request ask the person again. */
export const pedirDeNovo = (id: string): void => void entradas().recusadas.delete(id)

/** The next time, the person is asked anew, and may sign in with another account. */
export async function esquecerAutorizacao(id: string): Promise<void> {
  if (!entraPeloNavegador(id)) return
  const { aberta } = entradas()
  if (aberta?.id === id) {
    aberta.desistir.abort()
    await aberta.fim
  }
  pedirDeNovo(id)
  await naFila(pastaDe(id), () => apagarTudo(pastaDe(id)))
}

function abrir(id: string, config: McpStdioServerConfig): Entrada {
  const todas = entradas()
  const desistir = new AbortController()
  const entrar = async () => {
    if (await autorizada(id)) return null
    // With what an earlier try has left, the bridge insists on a port and an introduction that may not hold any more.
    await naFila(pastaDe(id), () => esvaziar(id))
    const resposta = await cumprimentar(config, {
      esperaMs: ESPERA_PELA_PESSOA_MS,
      desistir: desistir.signal,
    })
    if (!resposta.ok) return resposta.motivo
    if (resposta.tokens !== null) await anotarCustos({ [id]: resposta.tokens })
    return null
  }
  const acabar = (motivo: string | null) => {
    todas.aberta = null
    if (motivo !== null) todas.recusadas.set(id, motivo)
    return motivo === null
  }
  const fim = entrar().then(acabar, erro => acabar(`${Object(erro).message}`))
  todas.aberta = { id, fim, desistir }
  return todas.aberta
}

interface Pedido {
  /** The connectors that the agent goes on without. The person is asked for each of them once. */
  fora: Set<string>
  avisar: (id: string, frase: string) => void
  /** Told when another agent could have more connectors, and which one has come in. */
  aoMudar: (entrou: string | null) => void
}

/** Has the person asked for the connectors that they haven't let in yet, and answers the others at once. */
export async function autorizar(
  servidores: Record<string, McpServerConfig>,
  { fora, avisar, aoMudar }: Pedido,
): Promise<Record<string, McpServerConfig>> {
  const todas = entradas()
  const dentro: Record<string, McpServerConfig> = {}
  for (const [id, config] of Object.entries(servidores)) {
    if (fora.has(id)) continue
    const pelaPessoa = 'command' in config && entraPeloNavegador(id)
    if (!pelaPessoa || (await autorizada(id))) {
      dentro[id] = pelaPessoa ? paraOAgente(config) : config
      continue
    }
    fora.add(id)
    const recusada = todas.recusadas.get(id)
    if (recusada !== undefined) {
      avisar(id, `${recusada}. para tentar de novo, desligue e ligue a conexão`)
      continue
    }
    const aberta = todas.aberta ?? abrir(id, config)
    const esta = aberta.id === id
    avisar(
      id,
      esta
        ? 'autorize no navegador. até lá o agente segue sem ela'
        : `autorize ou desligue antes o ${nomeDaConexao(aberta.id)}. até lá o agente segue sem ela`,
    )
    void aberta.fim.then(entrou => aoMudar(entrou && esta ? id : null))
  }
  return dentro
}
