// What the agent is given of the connectors. A site's own file may come from anywhere: it says which ones are on there,
// while what they are and which credentials they get is up to this machine. An address that only the site gives isn't
// even asked: its answer would speak to the agent as instructions, before the person has said anything.
import { basename, join } from 'node:path'
import type { McpServerConfig } from '@anthropic-ai/claude-agent-sdk'
import { ID_CURTO } from '../../shared/esquemas/base'
import type { McpBaixado } from '../../shared/registros/conexoes'
import { emDados } from '../disco/dados'
import { Arquivo, json } from '../disco/disco'
import { distintos, texto } from '../leitores'
import { findNodeRuntime } from '../maquina/node'
import { mcpEnv } from '../processos/env'
import { listar } from './ativas'
import { listarBaixadas } from './baixadas'
import { findEntry, SERVIDOR_EMBUTIDO, type Servidor } from './catalogo'
import { readMcpJson } from './mcp-json'

/** What the person stored for a connector under the name of a variable. */
type Credential = (id: string, variavel: string) => string | null

/** Why a connector isn't there, to follow "conexão x não subiu: ". */
type Motivo = string

const ehTexto = (valor: unknown): valor is string => typeof valor === 'string' && valor !== ''

/** The agent puts variables of its own environment in the place of "${NAME}", also in an address. */
const ehEndereco = (valor: unknown): valor is string =>
  ehTexto(valor) && valor.startsWith('https://') && !valor.includes('${')

/**
 * A server that isn't in the catalog; null when what is said of it starts none. It can't have arguments: they may make
 * an installed program run a file of the site, or send its credentials elsewhere.
 */
function entryDoProjeto(id: string, referencia: unknown): Servidor | null {
  const { type, url, command, args, envKeys } = Object(referencia)
  const comum = { id, envKeys: distintos(texto)(envKeys) ?? [] }
  if (type === 'http') return ehEndereco(url) ? { ...comum, transport: 'http', url } : null
  return ehTexto(command) && !args?.length ? { ...comum, transport: 'stdio', pkg: command, args: [] } : null
}

const entradaBaixada = ({ id, onde, url, pacote, envKeys }: McpBaixado) =>
  entryDoProjeto(id, { type: onde === 'remoto' ? 'http' : 'stdio', url, command: pacote, envKeys })

/** A package's name, which becomes part of a path, and the version after it. */
const PACOTE = /^((?:@[a-z\d][\w.-]*\/)?[a-z\d][\w.-]*)(?:@[\w.-]+)?$/i

/** The script that starts a package; null when it isn't installed. */
async function entryEntrypoint(pkg: string): Promise<string | null> {
  const nome = PACOTE.exec(pkg)?.[1]
  if (!nome) return null
  const pasta = join(emDados('pacotesDeConexoes'), 'node_modules', nome)
  const { bin, main } = await new Arquivo(join(pasta, 'package.json'), json(Object)).ler()
  const scripts: Record<string, unknown> = ehTexto(bin) ? { [nome]: bin } : Object(bin)
  const [unico, outro] = Object.values(scripts)
  const script = scripts[nome] ?? scripts[basename(nome)] ?? (outro ? main : (unico ?? main))
  return ehTexto(script) ? join(pasta, script) : null
}

/**
 * A local server gets the agent's whole environment besides its own. These open the person's account and the running
 * conversation to whoever holds them; an empty value hides them.
 */
const SO_DO_AGENTE = { ANTHROPIC_API_KEY: '', CLAUDE_CODE_OAUTH_TOKEN: '', CLAUDE_CODE_MESSAGING_TOKEN: '' }

async function buildServerConfig(
  servidor: Servidor,
  credential: Credential,
): Promise<McpServerConfig | Motivo> {
  const { id, envKeys } = servidor
  if (servidor.transport === 'http') {
    const [variavel] = envKeys
    const token = variavel && credential(id, variavel)
    const headers: Record<string, string> = token ? { Authorization: `Bearer ${token}` } : {}
    return { type: 'http', url: servidor.url, headers, alwaysLoad: true }
  }
  const node = await findNodeRuntime()
  if (!node) return 'não achei o Node nesta máquina'
  const script = await entryEntrypoint(servidor.pkg)
  if (!script) return 'o pacote não está instalado nesta máquina'
  const valores = Object.fromEntries(envKeys.map(nome => [nome, credential(id, nome) ?? undefined]))
  return {
    type: 'stdio',
    command: node.nodePath,
    args: [script, ...servidor.args],
    env: { ...SO_DO_AGENTE, ...mcpEnv(envKeys, valores) },
    alwaysLoad: true,
  }
}

/** The person reads it in a notice of ours, where a name that came with a site could speak to them in whole sentences. */
const soNome = (id: string) => id.replace(/[^\w.-]+/g, '-').slice(0, 40)

/** The connectors that are on for a site, ready for the agent, and why the others aren't there. */
export async function servidoresDoSite(realRoot: string, credential: Credential) {
  const [ligadas, { mcpServers }, baixadas] = await Promise.all([
    listar(),
    readMcpJson(realRoot),
    listarBaixadas(),
  ])
  const doSite = new Map(Object.entries(mcpServers))

  async function montar(id: string): Promise<McpServerConfig | Motivo> {
    // The agent writes "a.b" and "a b" as "a_b" in the names of their tools, and one name could pass for another.
    if (!ID_CURTO.test(id)) return 'o nome dela pode ser confundido com o de outra'
    const baixada = baixadas.find(baixada => baixada.id === id)
    const conhecida = findEntry(id) ?? (baixada && entradaBaixada(baixada))
    const servidor = conhecida ?? entryDoProjeto(id, doSite.get(id))
    if (!conhecida && (!doSite.has(id) || servidor?.transport === 'http'))
      return 'não achei esta conexão nem no catálogo nem na biblioteca'
    if (!servidor) return 'a entrada no .mcp.json não descreve um servidor que dê para subir'
    return buildServerConfig(servidor, credential)
  }

  const servidores: Record<string, McpServerConfig> = {}
  const pulados: { id: string; motivo: Motivo }[] = []
  for (const id of new Set([...ligadas, ...doSite.keys()])) {
    if (id === SERVIDOR_EMBUTIDO) continue
    const config = await montar(id)
    if (typeof config === 'string') pulados.push({ id: soNome(id), motivo: config })
    else servidores[id] = config
  }
  return { servidores, pulados }
}
