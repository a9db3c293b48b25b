// The connectors that are switched on for one site. The file lies in its working copy and holds references, never a
// secret; entries are judged when they are used, since they may have come with a folder made elsewhere.
import { join } from 'node:path'
import { Arquivo, json } from '../disco/disco'

const FORMATO = json<{ mcpServers: Record<string, unknown> }>(
  lido => {
    const { mcpServers } = Object(lido)
    const ehMapa = typeof mcpServers === 'object' && !Array.isArray(mcpServers)
    return { mcpServers: ehMapa ? { ...mcpServers } : {} }
  },
  { fim: '\n' },
)

/** Never fails. */
export const readMcpJson = (realRoot: string): Promise<{ mcpServers: Record<string, unknown> }> =>
  new Arquivo(join(realRoot, '.mcp.json'), FORMATO).ler()
