// One question to Claude outside of any site: a text goes in, a text comes out, and nothing of the conversation stays. The
// agent behind it knows neither the person's memory nor their connectors, and can use nothing but what it is given.
import type { ModelUsage, Query, SDKResultMessage, SDKUserMessage } from '@anthropic-ai/claude-agent-sdk'
import { modeloDaMaquina } from '../../../shared/modelos'
import type { GastoDeTokens } from '../../../shared/registros/scrapper'
import { atual } from '../../aplicativo/ajustes/ajustes'
import { consumosDoTurno, numero } from '../../aplicativo/gastos/custoDoTurno'
import { lancamentos, registrar } from '../../aplicativo/gastos/livro'
import { type ForaDosSites, foraDosSites } from '../../aplicativo/maquina/claude'
import { redact } from '../../base/security/redact'
import { SETTINGS } from '../../claude/agente/opcoes/opcoes'
import { erroAoAbrir } from '../../claude/agente/sessao/erros'
import { Tradutor } from '../../claude/agente/sessao/eventos'
import { daPessoa } from '../../claude/agente/sessao/turno'

/** How a turn reaches Claude. */
export interface ClaudeDoScrapper extends ForaDosSites {
  /** Told after each turn that has drawn on the person's plan. */
  aoGastar?: () => void
}

export interface Turno {
  prompt: string
  /** The only tools that the agent has. It uses them without asking. */
  ferramentas?: readonly ('WebSearch' | 'WebFetch')[]
  timeoutMs?: number
}

export interface RespostaDoClaude {
  /** Never empty. */
  texto: string
  gasto: GastoDeTokens
}

/** A turn that came to no text. Its message is the reason, in words for the person. */
export class IaIndisponivel extends Error {
  override readonly name = 'IaIndisponivel'

  constructor(
    motivo: string,
    /** The turn may have cost something all the same. */
    readonly gasto: GastoDeTokens,
  ) {
    super(motivo)
  }
}

const TIMEOUT_PADRAO = 180_000
/** How long a turn that was told to stop may take to do so. */
const PACIENCIA_MS = 5_000

/**
 * Tools that the agent never gets: what its sub-agents spend isn't counted, and the others could change
 * files.
 */
const VETADAS = ['Task', 'Agent', 'Write', 'Edit', 'Bash', 'NotebookEdit']

export const SEM_GASTO: GastoDeTokens = { entrada: 0, saida: 0 }

export const somar = (um: GastoDeTokens, outro: GastoDeTokens): GastoDeTokens => ({
  entrada: um.entrada + outro.entrada,
  saida: um.saida + outro.saida,
})

/** What all models of a turn have used: the one that sums up a page isn't the one that asked for it. */
const somaUso = (modelos: Record<string, Partial<ModelUsage>> = {}): GastoDeTokens =>
  Object.values(modelos)
    .map(uso => ({
      // What was read from the cache went into the model too.
      entrada:
        numero(uso.inputTokens) + numero(uso.cacheReadInputTokens) + numero(uso.cacheCreationInputTokens),
      saida: numero(uso.outputTokens),
    }))
    .reduce(somar, SEM_GASTO)

function anotar(ia: ClaudeDoScrapper, { modelUsage, session_id }: SDKResultMessage): void {
  const consumos = consumosDoTurno({}, Object(modelUsage))
  const procedencia = { projeto: '', origem: 'scrapper', sessao: session_id ?? '' } as const
  void registrar(lancamentos(consumos, procedencia))
  ia.aoGastar?.()
}

/** The input stays open: an agent whose input has ended can't be told to stop, and then nobody learns what it has cost. */
async function* soIsto(prompt: string): AsyncGenerator<SDKUserMessage, void> {
  yield daPessoa({ conteudo: prompt })
  await new Promise<never>(() => {})
}

/** Fails with `IaIndisponivel`. */
export async function perguntar(
  ia: ClaudeDoScrapper,
  { prompt, ferramentas = [], timeoutMs = TIMEOUT_PADRAO }: Turno,
): Promise<RespostaDoClaude> {
  const abortController = new AbortController()
  const desistir = () => abortController.abort()
  const tradutor = new Tradutor(desistir)
  let motivo = 'o Claude não respondeu'
  let agente: Query | undefined
  let prazo = setTimeout(() => {
    motivo = 'o Claude demorou demais'
    prazo = setTimeout(desistir, PACIENCIA_MS)
    agente?.interrupt().catch(() => {})
  }, timeoutMs)
  let texto = ''
  let gasto = SEM_GASTO
  try {
    const { query } = await import('@anthropic-ai/claude-agent-sdk')
    agente = query({
      prompt: soIsto(prompt),
      options: {
        ...foraDosSites(ia),
        abortController,
        // Without a choice of ours, the agent takes a dearer model.
        model: modeloDaMaquina(atual().modeloPadrao),
        settings: SETTINGS,
        settingsDelivery: 'initialize',
        // Without a title, the agent asks the model for one.
        title: 'Mivo',
        tools: [...ferramentas],
        allowedTools: [...ferramentas],
        disallowedTools: VETADAS,
      },
    })
    for await (const m of agente) {
      tradutor.traduzir(m)
      if (m.type !== 'result') continue
      gasto = somaUso(m.modelUsage)
      anotar(ia, m)
      motivo = tradutor.resultado(m, 0).erro ?? motivo
      if (m.subtype === 'success' && !m.is_error) texto = m.result
      break
    }
  } catch (erro) {
    if (!abortController.signal.aborted)
      motivo = erroAoAbrir(redact(erro instanceof Error ? erro.message : erro))
  } finally {
    clearTimeout(prazo)
    agente?.close()
    desistir()
  }
  if (!texto) throw new IaIndisponivel(motivo, gasto)
  return { texto, gasto }
}
