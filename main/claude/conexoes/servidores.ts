// What the agent is given of the connectors. A site's own file may come from anywhere: it says which ones are on there,
// while what they are and which credentials they get is up to this machine. One that only the site knows isn't started,
// nor even asked: its answer would speak to the agent as instructions, before the person has said anything.
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import type {
  McpHttpServerConfig,
  McpServerConfig,
  McpStdioServerConfig,
} from '@anthropic-ai/claude-agent-sdk'
import { ID_CURTO } from '../../../shared/esquemas/base'
import { findChromium } from '../../aplicativo/maquina/chromium'
import { findNodeRuntime } from '../../aplicativo/maquina/node'
import { emDados } from '../../base/disco/dados'
import { desktopEnv, mcpEnv } from '../../base/processos/env'
import { ligadasNoSite } from './ativas'
import { ambienteDaAutorizacao } from './autorizacao'
import { listarBaixadas } from './baixadas'
import { SERVIDOR_EMBUTIDO } from './catalogo'
import { FALTA_CHAVE, faltaChave, type LerChave } from './chaves'
import { acharConexao } from './conexoes'
import { type ConexaoLocal, type ConexaoRemota, PONTE_REMOTA } from './definicao'
import { entryEntrypoint } from './pacotes'

/** Why a connector isn't there, to follow "conexão x não subiu: ". */
type Motivo = string

/**
 * A local server gets the agent's whole environment besides its own. These open the person's account and the running
 * conversation to whoever holds them; an empty value hides them.
 */
const SO_DO_AGENTE = { ANTHROPIC_API_KEY: '', CLAUDE_CODE_OAUTH_TOKEN: '', CLAUDE_CODE_MESSAGING_TOKEN: '' }

export function configRemota({ id, url, envKeys }: ConexaoRemota, lerChave: LerChave): McpHttpServerConfig {
  const [variavel] = envKeys
  const token = variavel && lerChave(id, variavel)
  const headers: Record<string, string> = token ? { Authorization: `Bearer ${token}` } : {}
  return { type: 'http', url, headers, alwaysLoad: true }
}

export async function configLocal(
  conexao: ConexaoLocal,
  lerChave: LerChave,
): Promise<McpStdioServerConfig | Motivo> {
  const { id, envKeys } = conexao
  const { pkg, args, nodeArgs = [], ambiente, guardaEm, dirigeNavegador, autorizaNoNavegador } = conexao
  // For lack of a key the bridge would open the browser.
  if (pkg === PONTE_REMOTA && faltaChave(conexao, lerChave)) return FALTA_CHAVE
  const node = await findNodeRuntime()
  if (!node) return 'não achei o Node nesta máquina'
  const script = await entryEntrypoint(pkg)
  if (!script) return 'o pacote não está instalado nesta máquina'
  const navegador = dirigeNavegador ? await findChromium() : null
  if (dirigeNavegador && !navegador)
    return 'é preciso um navegador, e não achei nenhum. instale o Google Chrome'
  const valores = Object.fromEntries(envKeys.map(nome => [nome, lerChave(id, nome) ?? undefined]))
  return {
    type: 'stdio',
    command: node.nodePath,
    args: [...nodeArgs, script, ...args, ...(navegador ? ['--executable-path', navegador] : [])],
    env: {
      ...SO_DO_AGENTE,
      // Keeps many servers from telling their makers how they are used.
      DO_NOT_TRACK: '1',
      ...ambiente,
      ...(guardaEm && { [guardaEm]: await arquivoDe(id) }),
      ...((autorizaNoNavegador || dirigeNavegador) && desktopEnv()),
      ...(pkg === PONTE_REMOTA && (await ambienteDaAutorizacao(id))),
      ...mcpEnv(envKeys, valores),
    },
    alwaysLoad: true,
  }
}

async function arquivoDe(id: string): Promise<string> {
  const pasta = emDados('dadosDeConexoes')
  await mkdir(pasta, { recursive: true })
  return join(pasta, `${id}.jsonl`)
}

/**
 * An id as a notice of ours shows it: a name that came with a site could otherwise speak in whole sentences.
 */
const soNome = (id: string) => id.replace(/[^\w.-]+/g, '-').slice(0, 40)

/**
 * The connectors that are on for a site, ready for the agent; which of them lack a key, since not all start without; and why
 * others aren't there.
 */
export async function servidoresDoSite(realRoot: string, lerChave: LerChave) {
  const [ligadas, baixadas] = await Promise.all([ligadasNoSite(realRoot), listarBaixadas()])

  async function montar(id: string): Promise<McpServerConfig | Motivo> {
    // The agent writes "a.b" and "a b" as "a_b" in the names of their tools, and one name could pass for another.
    if (!ID_CURTO.test(id)) return 'o nome dela pode ser confundido com o de outra'
    const conexao = acharConexao(id, baixadas)
    if (!conexao) return 'não achei esta conexão nem no catálogo nem na biblioteca'
    if (faltaChave(conexao, lerChave)) semChave.add(id)
    return conexao.transport === 'http' ? configRemota(conexao, lerChave) : configLocal(conexao, lerChave)
  }

  const servidores: Record<string, McpServerConfig> = {}
  const semChave = new Set<string>()
  const pulados: { id: string; motivo: Motivo }[] = []
  for (const id of ligadas) {
    if (id === SERVIDOR_EMBUTIDO) continue
    const config = await montar(id)
    if (typeof config === 'string') pulados.push({ id: soNome(id), motivo: config })
    else servidores[id] = config
  }
  return { servidores, semChave, pulados }
}
