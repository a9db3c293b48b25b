import type { Atendentes } from '../../shared/contrato'
import { listar } from '../conexoes/ativas'
import { CATALOG } from '../conexoes/catalogo'
import { readMcpJson } from '../conexoes/mcp-json'
import type { HandlerDeps } from './deps'

export const mcp = ({ manifest, secrets }: HandlerDeps) =>
  ({
    MCP_LIST: async ({ projectId }) => {
      const { realRoot } = await manifest.verify(projectId)
      const [{ mcpServers }, ativas] = await Promise.all([readMcpJson(realRoot), listar()])
      const ligadas = new Set([...ativas, ...Object.keys(mcpServers)])
      return CATALOG.map(({ id, name, group, blurb, sensitive, envKeys, fields }) => ({
        id,
        name,
        group,
        blurb,
        sensitive,
        enabled: ligadas.has(id),
        configured: envKeys.every(nome => secrets.get(`mcp.${id}.${nome}`) !== null),
        fields: [...fields],
      }))
    },
  }) satisfies Partial<Atendentes>
