// Two measures beside the chat: how much of the plan is used up, and how full the conversation's context is. Both are
// asked of a running agent and told in the page's own terms.
import type {
  Query,
  SDKControlGetContextUsageResponse,
  SDKControlGetUsageResponse,
} from '@anthropic-ai/claude-agent-sdk'
import type { CategoriaDoContexto, QuadradoDoContexto } from '../../../shared/registros/agente'
import type { UsoDoPlano } from '../../../shared/registros/uso'

export const USO_DESCONHECIDO: UsoDoPlano = {
  conhecido: false,
  aplicavel: false,
  cincoHoras: null,
  zeraEm: null,
  seteDias: null,
  seteDiasZeraEm: null,
  seteDiasPremium: null,
  plano: null,
  custoUsd: null,
  tokens: null,
}

const USO = 'usage_EXPERIMENTAL_MAY_CHANGE_DO_NOT_RELY_ON_THIS_API_YET'

/** Never fails. */
export async function lerUso(handle: Pick<Query, typeof USO> | null): Promise<UsoDoPlano> {
  try {
    // Without `skipBehaviors`, the agent would also read every conversation of the week.
    return handle ? usoDoPlano(await handle[USO]({ skipBehaviors: true })) : USO_DESCONHECIDO
  } catch {
    return USO_DESCONHECIDO
  }
}

function usoDoPlano(lido: SDKControlGetUsageResponse): UsoDoPlano {
  const { session, subscription_type: plano, rate_limits: janelas, rate_limits_available: temJanelas } = lido
  // The top model's week has a place of its own, or comes first in a list by model.
  const premium = janelas?.seven_day_opus ?? janelas?.model_scoped?.[0]
  return {
    // A plan whose windows couldn't be fetched is unknown; an account without any pays for what it uses.
    conhecido: !temJanelas || janelas !== null,
    aplicavel: janelas !== null,
    cincoHoras: janelas?.five_hour?.utilization ?? null,
    zeraEm: janelas?.five_hour?.resets_at ?? null,
    seteDias: janelas?.seven_day?.utilization ?? null,
    seteDiasZeraEm: janelas?.seven_day?.resets_at ?? null,
    seteDiasPremium: premium?.utilization ?? null,
    plano,
    custoUsd: session.total_cost_usd,
    tokens: somarTokens(session.model_usage),
  }
}

/** All tokens of the session; null before its first request. */
function somarTokens(modelos: SDKControlGetUsageResponse['session']['model_usage']): number | null {
  const usos = Object.values(modelos)
  if (!usos.length) return null
  return usos.reduce(
    (soma, uso) =>
      soma + uso.inputTokens + uso.outputTokens + uso.cacheReadInputTokens + uso.cacheCreationInputTokens,
    0,
  )
}

interface UsoDoContexto {
  /** Null when nothing could be read. */
  tokens: number | null
  limite: number | null
  /** The largest first. */
  porCategoria: CategoriaDoContexto[]
  /** Squares that show the shares, row after row. */
  grade: QuadradoDoContexto[]
  /** What the tools of each connector take, by its id. */
  porConexao: Record<string, number>
}

const CONTEXTO_DESCONHECIDO: UsoDoContexto = {
  tokens: null,
  limite: null,
  porCategoria: [],
  grade: [],
  porConexao: {},
}

/** What fills the context, as the page calls and paints it: the agent's own names and colours are a terminal's. */
const CATEGORIAS: Partial<Record<string, readonly [nome: string, cor: string]>> = {
  messages: ['conversa', 'var(--marca)'],
  system_prompt: ['instruções do Mivo', 'var(--livre-sinal)'],
  system_tools: ['ferramentas', 'var(--traco)'],
  memory_files: ['memória do site', 'var(--ok-sinal)'],
  skills: ['skills', 'var(--ambar-sinal)'],
  custom_agents: ['agentes', 'var(--f-amarela-sinal)'],
  mcp_tools: ['conexões', 'var(--ia-sinal)'],
  mcp_instructions: ['instruções das conexões', 'var(--f-laranja-sinal)'],
}

/** Never fails. */
export async function lerContexto(handle: Pick<Query, 'getContextUsage'> | null): Promise<UsoDoContexto> {
  try {
    // The full detail would ask the model's service to count every category anew.
    return handle ? usoDoContexto(await handle.getContextUsage({ detail: 'summary' })) : CONTEXTO_DESCONHECIDO
  } catch {
    return CONTEXTO_DESCONHECIDO
  }
}

function usoDoContexto(lido: SDKControlGetContextUsageResponse): UsoDoContexto {
  // The other kinds are free space, the reserve for summing up, and tools that aren't loaded.
  const ocupam = lido.categories.filter(({ kind }) => kind === 'used')
  const porNome = new Map(
    ocupam.map(({ id = '', name, tokens }) => {
      const [nome, cor] = CATEGORIAS[id] ?? [name, 'var(--traco)']
      return [name, { nome, tokens, cor }]
    }),
  )
  const porConexao: Record<string, number> = {}
  for (const { serverName, tokens } of lido.mcpTools)
    porConexao[serverName] = (porConexao[serverName] ?? 0) + tokens
  return {
    porConexao,
    tokens: lido.totalTokens || null,
    limite: lido.maxTokens || null,
    porCategoria: [...porNome.values()].sort((a, b) => b.tokens - a.tokens),
    grade: lido.gridRows.flat().map(({ categoryName }) => {
      const categoria = porNome.get(categoryName)
      return { cor: categoria?.cor ?? '', cheio: categoria !== undefined }
    }),
  }
}
