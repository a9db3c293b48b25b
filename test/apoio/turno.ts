import { type McpServerConfig, query, type SDKMessage } from '@anthropic-ai/claude-agent-sdk'
import { iniciarAgente, resolveClaudeBinary } from '../../main/aplicativo/maquina/claude'
import { buildOptions } from '../../main/claude/agente/opcoes/opcoes'
import { montarVitrine } from '../../main/claude/agente/opcoes/vitrine'
import { acharForca } from '../../shared/forca'
import { ambienteDoAgente, type Modelo } from '../dubles/modelo'
import { pastaDoTeste } from './pasta'

interface Agente {
  modelo: Modelo
  realRoot: string
  /** Servers whose tools the agent has besides its own. It may use all of them. */
  mcpServers: Record<string, McpServerConfig>
  forca?: string
  /** Variables besides those that every agent of a test sees. */
  env?: Record<string, string>
}

/** One request to the true agent, with the options that it has in a site: what it says until it ends. */
export async function umTurno(
  prompt: string,
  { modelo, realRoot, mcpServers, forca = 'normal', env }: Agente,
): Promise<SDKMessage[]> {
  const options = buildOptions({
    realRoot,
    vitrine: await montarVitrine(realRoot),
    env: { ...ambienteDoAgente(modelo, await pastaDoTeste()), ...env },
    claudeBinary: resolveClaudeBinary(),
    spawn: opcoes => iniciarAgente(opcoes, () => {}),
    systemPrompt: '',
    hooks: {},
    canUseTool: async (_, updatedInput) => ({ behavior: 'allow', updatedInput }),
    mcpServers,
    budgetUsd: null,
    model: null,
    forca: acharForca(forca),
    retomar: null,
  })
  const mensagens: SDKMessage[] = []
  for await (const mensagem of query({ prompt, options })) {
    mensagens.push(mensagem)
    if (mensagem.type === 'result') break
  }
  return mensagens
}
