// The connectors that are switched on for one site. The file lies in its working copy and holds references, never a
// secret. It may have come with a folder made elsewhere: what a connector is, this machine knows by itself.
import { join } from 'node:path'
import { mapa } from '../../../shared/leitores'
import { Arquivo, json } from '../../base/disco/disco'
import type { Conexao } from './definicao'

type McpJson = { mcpServers: Record<string, unknown> }

const FORMATO = json<McpJson>(lido => ({ mcpServers: mapa(Object(lido).mcpServers) ?? {} }), { fim: '\n' })

const arquivo = (realRoot: string) => new Arquivo(join(realRoot, '.mcp.json'), FORMATO)

/** Never fails. */
export const readMcpJson = (realRoot: string): Promise<McpJson> => arquivo(realRoot).ler()

const referencia = (conexao: Conexao) =>
  conexao.transport === 'http'
    ? { type: 'http', url: conexao.url, envKeys: conexao.envKeys }
    : { type: 'stdio', command: conexao.pkg, args: conexao.args, envKeys: conexao.envKeys }

export const ligarNoSite = (realRoot: string, conexao: Conexao) =>
  arquivo(realRoot).mudar(({ mcpServers }) => ({
    mcpServers: { ...mcpServers, [conexao.id]: referencia(conexao) },
  }))

export const desligarNoSite = (realRoot: string, id: string) =>
  arquivo(realRoot).mudar(atual => {
    if (!Object.hasOwn(atual.mcpServers, id)) return atual
    const { [id]: _, ...mcpServers } = atual.mcpServers
    return { mcpServers }
  })
