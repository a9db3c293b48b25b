// What the agent's messages mean for the page. What is missing or strange in one counts as absent: it never costs the
// turn.
import type {
  SDKAssistantMessage,
  SDKMessage,
  SDKPartialAssistantMessage,
  SDKResultMessage,
} from '@anthropic-ai/claude-agent-sdk'
import type { AgentEvent } from '../../../../shared/registros/agente'
import { numero } from '../../../aplicativo/gastos/custoDoTurno'
import { erroDoTurno } from './erros'

/** A connector as the agent finds it when a turn starts. */
export interface EstadoDoServidor {
  nome: string
  status: string
  ferramentas: number
  erro: string | null
}

export function estadoDosServidores(lido: unknown): EstadoDoServidor[] {
  const servidores = Array.isArray(lido) ? lido.map(Object) : []
  return servidores
    .filter(({ name }) => name && typeof name === 'string')
    .map(({ name, status, tools, error }) => ({
      nome: name,
      status: typeof status === 'string' ? status : 'desconhecido',
      ferramentas: Array.isArray(tools) ? tools.length : 0,
      erro: typeof error === 'string' && error ? error : null,
    }))
}

export type Resultado = Extract<AgentEvent, { type: 'resultado' }>

const FIM_DO_BLOCO: AgentEvent = { type: 'fimDoBloco' }

/** Follows one agent from message to message. */
export class Tradutor {
  /** The agent was given a key; otherwise it uses the person's login. */
  private comChave = false
  /** What the model's service has refused in this turn. */
  private recusa = ''
  private zeraEm = 0
  /** The message that is arriving piece by piece. */
  private emPedacos = ''
  /** The page has text whose message isn't complete. */
  private aberto = false

  /** `desistir` stops a turn that can't succeed. */
  constructor(private readonly desistir: () => void) {}

  traduzir(m: SDKMessage): AgentEvent[] {
    // The words of a helper are for the agent that asked it.
    if ('parent_tool_use_id' in m && m.parent_tool_use_id) return []
    switch (m.type) {
      case 'system':
        if (m.subtype === 'api_retry') this.verTentativa(m.error)
        if (m.subtype !== 'init') return []
        this.comChave = m.apiKeySource !== 'none'
        this.recusa = ''
        this.zeraEm = 0
        return [{ type: 'inicio' }]
      case 'rate_limit_event':
        if (m.rate_limit_info?.status === 'rejected') this.zeraEm = numero(m.rate_limit_info.resetsAt)
        return []
      case 'stream_event':
        return this.juntar(m.event)
      case 'assistant':
        return this.fechar(m)
      default:
        return []
    }
  }

  resultado(m: SDKResultMessage, custoDoTurnoUsd: number): Resultado {
    const uso = Object(m.usage)
    const tokens = [
      uso.input_tokens,
      uso.output_tokens,
      uso.cache_read_input_tokens,
      uso.cache_creation_input_tokens,
    ]
    return {
      type: 'resultado',
      custoDoTurnoUsd,
      duracaoMs: numero(m.duration_ms),
      tokensDoTurno: tokens.map(numero).reduce((soma, n) => soma + n),
      erro: erroDoTurno(m, this.recusa, this.zeraEm),
    }
  }

  /** A refused login is renewed by the agent before it asks again; a refused key it would try for minutes. */
  private verTentativa(error: string): void {
    if (error !== 'authentication_failed' || !this.comChave) return
    this.recusa = 'chave_recusada'
    this.desistir()
  }

  private juntar(event: SDKPartialAssistantMessage['event']): AgentEvent[] {
    if (event?.type === 'message_start') {
      this.emPedacos = event.message?.id
      return this.cortar()
    }
    const delta = event?.type === 'content_block_delta' ? event.delta : null
    if (delta?.type !== 'text_delta' || !delta.text) return []
    this.aberto = true
    return [{ type: 'delta', text: delta.text }]
  }

  /** A message whose transmission broke comes again from its beginning. */
  private cortar(): AgentEvent[] {
    if (!this.aberto) return []
    this.aberto = false
    return [FIM_DO_BLOCO]
  }

  private fechar({ message, error, aborted }: SDKAssistantMessage): AgentEvent[] {
    if (error) this.recusa = error === 'authentication_failed' && this.comChave ? 'chave_recusada' : error
    const chegouInteira = !error && !aborted && message?.id !== this.emPedacos
    const texto = chegouInteira ? textoDe(message) : ''
    const eventos: AgentEvent[] = texto ? [...this.cortar(), { type: 'delta', text: texto }] : []
    this.aberto = false
    return [...eventos, FIM_DO_BLOCO]
  }
}

const textoDe = (mensagem: SDKAssistantMessage['message'] | undefined): string =>
  (mensagem?.content ?? []).map(bloco => (bloco.type === 'text' ? bloco.text : '')).join('')
