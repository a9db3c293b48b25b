// What the agent waits for when no answer comes. By itself it asks again for minutes, after ever longer pauses, and a
// connection that died while the machine slept it may not notice for as long. The person hears of it once.
import type { SDKAPIRetryMessage, SDKMessage } from '@anthropic-ai/claude-agent-sdk'

/** Keyed by the agent library's words, and by our own for what it has none for. */
const FRASES = new Map([
  ['overloaded', 'esperando o Claude, que está sobrecarregado'],
  ['server_error', 'esperando o serviço do Claude, que está com problemas'],
  ['rate_limit', 'esperando sua conta sair do limite de uso'],
  ['sem_rede', 'esperando a internet: não dá para falar com o Claude'],
  ['demora', 'esperando o Claude, que está demorando. dá para parar e mandar de novo'],
])

/** A model begins to answer within seconds, and then goes on without a pause. */
const SILENCIO_MS = 20_000

export class Espera {
  private relogio?: NodeJS.Timeout
  /** What the person has heard since the last answer, or since they asked. */
  private readonly ditos = new Set<string>()

  constructor(private readonly dizer: (frase: string) => void) {}

  acompanhar(m: SDKMessage): void {
    switch (m.type) {
      case 'assistant':
      case 'result':
        // An answer has come, or the turn has ended: what the person waits for after that is told anew.
        if (m.type === 'result' || !m.error) this.ditos.clear()
        this.parar()
        break
      case 'stream_event':
        if (m.event?.type === 'message_stop') this.parar()
        else this.contar()
        break
      case 'system':
        if (m.subtype === 'api_retry') this.verTentativa(m)
        else if (m.subtype === 'thinking_tokens' || (m.subtype === 'status' && m.status === 'requesting'))
          this.contar()
    }
  }

  parar(): void {
    clearTimeout(this.relogio)
  }

  private contar(): void {
    this.parar()
    this.relogio = setTimeout(() => {
      if (!this.ditos.size) this.avisar('demora')
    }, SILENCIO_MS)
  }

  /** Tells the person from the second attempt on: the first one often fails for a moment only. */
  private verTentativa({ attempt, error_status, error, no_response }: SDKAPIRetryMessage): void {
    this.contar()
    if (attempt > 1 && !no_response) this.avisar(error_status == null ? 'sem_rede' : error)
  }

  private avisar(motivo: string): void {
    const frase = FRASES.get(motivo)
    if (!frase || this.ditos.has(motivo)) return
    this.ditos.add(motivo)
    this.dizer(frase)
  }
}
