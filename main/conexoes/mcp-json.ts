// The connectors that are switched on for one site. The file lies in its working copy and holds references, never a
// secret; entries are judged when they are used, since they may have come with a folder made elsewhere.
import { join } from 'node:path'
import { Arquivo, json } from '../disco/disco'
import { mapa } from '../leitores'

const FORMATO = json(lido => ({ mcpServers: mapa(Object(lido).mcpServers) ?? {} }), { fim: '\n' })

/** Never fails. */
export const readMcpJson = (realRoot: string): Promise<{ mcpServers: Record<string, unknown> }> =>
  new Arquivo(join(realRoot, '.mcp.json'), FORMATO).ler()
