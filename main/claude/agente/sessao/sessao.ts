// The conversation with the agent of one site: messages go in, and what the page shows and what each turn has cost come
// out. The agent is a process that lives from message to message and may end at any time. So messages wait here, not in
// it: it gets one at a time, and when it is gone another goes on with the conversation.
import type {
  Options,
  Query,
  SDKMessage,
  SDKResultMessage,
  SDKUserMessage,
} from '@anthropic-ai/claude-agent-sdk'
import type { AgentEvent } from '../../../../shared/registros/agente'
import { type Consumo, consumosDoTurno } from '../../../aplicativo/gastos/custoDoTurno'
import { redact } from '../../../base/security/redact'
import { erroAoAbrir, erroLegivel, eventoDeErro } from './erros'
import { Espera } from './espera'
import { type EstadoDoServidor, estadoDosServidores, type Resultado, Tradutor } from './eventos'
import { AsyncQueue } from './fila'
import { SEM_GASTO, type Totais, totaisDe, totaisGravados } from './gastoAnterior'
import { type Conteudo, daPessoa, type Mensagem, semResposta, type Tarefa, type Turno } from './turno'

export interface FimDeTurno {
  /** The conversation that the turn belongs to. */
  sessionId: string
  resultado: Resultado
  /** What the turn has used, by model. */
  consumos: Consumo[]
}

interface Dependencias {
  /** The options of a new agent, which is to go on with the given conversation. */
  buildOptions: (retomar: string | null) => Promise<Options>
  /** The conversation to begin with. */
  sessaoAnterior: string | null
  /** Told of everything but results, which come with `onTurnEnd`. A turn that never had a result ends with an event here. */
  onEvent: (evento: AgentEvent) => void
  /** Told also of the turn that `dispose` has stopped: its cost counts. */
  onTurnEnd: (fim: FimDeTurno) => void
  onServidores: (servidores: EstadoDoServidor[]) => void
  /** What the agent waits for when no answer comes, in words for the person. */
  onEspera: (frase: string) => void
  /** Requests that came to nothing, as the person wrote them. Nobody works on them any more. */
  onDevolver: (pedidos: string) => void
}

interface Agente {
  query: Query
  mensagens: AsyncQueue<SDKUserMessage>
  tradutor: Tradutor
  /** It has begun a turn: if it ends from now on, that has nothing to do with how it started. */
  subiu: boolean
  /** What the conversation has cost up to the last result; null when that can't be known. */
  gasto: Totais | null | Promise<Totais | null>
}

/** How long a turn that was told to stop may take to tell its end, with what it has cost, before its agent is ended. */
const PACIENCIA_MS = 2_000

/** The end of a turn that was stopped by force or before it began: there is nothing to book. */
export const PARADO: AgentEvent = {
  type: 'resultado',
  custoDoTurnoUsd: 0,
  duracaoMs: 0,
  tokensDoTurno: 0,
  erro: null,
}

/** A turn that the agent begins by itself, because a helper has reported to it. */
const SEM_MENSAGEM = { mensagem: null }

const respondeAoAuxiliar = ({ origin, user_message_uuid }: SDKResultMessage) =>
  origin?.kind === 'task-notification' && !user_message_uuid

export class AgentSession {
  /** What the agent was last given to do. All that its helpers do belongs to that as well. */
  tarefa: Tarefa = { rotulo: '', desenha: false }
  private readonly fila: Mensagem[] = []
  private turno: Turno | null = null
  private agente: Agente | null = null
  /** Ends the agent, running or still being started. Its process may take some seconds, and until then there is no other. */
  private fim: AbortController | null = null
  private conversa: string | null
  private vida = Promise.resolve()
  private encerrada = false

  constructor(private readonly deps: Dependencias) {
    this.conversa = deps.sessaoAnterior
  }

  /** The conversation to go on with, null when the next request begins one. */
  get sessionId(): string | null {
    return this.conversa
  }

  /** Whether a turn is under way, or about to begin. */
  get running(): boolean {
    return this.turno !== null || this.fila.length > 0
  }

  /**
   * The running agent, only for reading the usage and the context, for changing the model and for reading the
   * skills again. The usage is better read between turns: with a plan's login it may take 5 s, in which the
   * agent hears neither permissions nor an interruption.
   */
  get handleParaUso(): Query | null {
    return this.agente?.query ?? null
  }

  /** Without a task of its own, a message belongs to the latest one. */
  send(conteudo: Conteudo, pedido = '', tarefa = this.tarefa): void {
    if (this.encerrada) return
    this.fila.push({ conteudo, pedido, tarefa })
    this.seguir()
  }

  /** Stops the running turn. What waits behind it goes back to the person, who wants the agent to rest. */
  interrupt(): void {
    const { turno } = this
    const naFila = this.fila.splice(0)
    this.entregar(naFila)
    if (turno?.parando) return
    if (!turno) {
      if (naFila.length) this.deps.onEvent(PARADO)
      return
    }
    turno.parando = setTimeout(this.largar, PACIENCIA_MS)
    if (turno.comecou) this.interromper()
    // An agent that hasn't begun may be waiting for something, and wouldn't listen.
    else this.largar()
  }

  /** Resolves when the agent's process is gone. What it hasn't begun goes back to the person. */
  async dispose(): Promise<void> {
    this.devolver(...this.fila.splice(0))
    this.encerrada = true
    if (this.turno) this.interrupt()
    else this.fim?.abort()
    await this.vida
  }

  /** Ends a turn together with its agent. Nobody waits until that is gone, but the next message. */
  private largar = (): void => {
    this.fim?.abort()
    this.encerrarTurno(PARADO)
  }

  private interromper = (): void => void this.agente?.query.interrupt().catch(() => {})

  /** Gives the agent the next message, if it is free. */
  private seguir(): void {
    const [mensagem] = this.fila
    if (this.turno || !mensagem || this.fim?.signal.aborted) return
    this.fila.shift()
    this.tarefa = mensagem.tarefa
    this.turno = { comecou: false, mensagem }
    if (this.agente) this.agente.mensagens.push(daPessoa(mensagem))
    else this.vida = this.viver(mensagem)
  }

  /**
   * The conversations with which a new agent is tried, one after the other. What keeps it from starting may pass; if not,
   * it may be the conversation, which somebody can have deleted.
   */
  private tentativas(): (string | null)[] {
    return this.conversa ? [this.conversa, this.conversa, null] : [null, null]
  }

  /** An agent from its start to its end, and whatever follows from how it ended. */
  private async viver(mensagem: Mensagem, conversas = this.tentativas()): Promise<void> {
    const [retomar = null, ...outras] = conversas
    const fim = (this.fim = new AbortController())
    const erro = await this.rodar(mensagem, retomar, fim)
    const { agente, turno } = this
    this.agente = null
    this.fim = null
    if (turno?.parando) this.encerrarTurno(PARADO)
    else if (turno?.comecou) this.encerrarTurno(eventoDeErro(erroLegivel('interrompido')))
    else if (turno) {
      // The agent ended before it looked at the message, so the next agent gets it.
      if (agente?.subiu) return this.viver(turno.mensagem)
      if (agente && outras.length) return this.viver(turno.mensagem, outras)
      // Messages that wait behind this one would fare no better.
      this.encerrarTurno(eventoDeErro(erro), this.fila.splice(0))
    }
    this.seguir()
  }

  /** Ends a turn that brings no result, and gives back `outras` along with its message. */
  private encerrarTurno(evento: AgentEvent, outras: Mensagem[] = []): void {
    this.devolver(...outras)
    this.soltar()
    this.deps.onEvent(evento)
  }

  /** Answers why the agent ended. */
  private async rodar(mensagem: Mensagem, retomar: string | null, fim: AbortController): Promise<string> {
    const mensagens = new AsyncQueue<SDKUserMessage>()
    const espera = new Espera(frase => {
      if (this.turno) this.turno.esperando = true
      this.deps.onEspera(frase)
    })
    let comOpcoes = false
    try {
      const [{ query }, options] = await Promise.all([
        import('@anthropic-ai/claude-agent-sdk'),
        this.deps.buildOptions(retomar),
      ])
      comOpcoes = true
      if (fim.signal.aborted) return ''
      const agente: Agente = {
        query: query({ prompt: mensagens, options: { ...options, abortController: fim } }),
        mensagens,
        tradutor: new Tradutor(this.interromper),
        subiu: false,
        gasto: retomar ? totaisGravados(retomar, options.env) : SEM_GASTO,
      }
      this.agente = agente
      mensagens.push(daPessoa(mensagem))
      for await (const m of agente.query) {
        if (fim.signal.aborted) continue // Its turn is over.
        espera.acompanhar(m)
        if (m.type === 'result') await this.terminar(agente, m)
        else this.acompanhar(agente, m)
      }
      return 'o agente fechou sem responder. mande de novo'
    } catch (erro) {
      const motivo = redact(erro instanceof Error ? erro.message : erro)
      // What we throw ourselves is written for the person, what the agent library throws isn't.
      return comOpcoes ? erroAoAbrir(motivo) : motivo
    } finally {
      mensagens.close()
      espera.parar()
    }
  }

  private acompanhar(agente: Agente, m: SDKMessage): void {
    if (m.type === 'system' && m.subtype === 'init') {
      agente.subiu = true
      this.turno = { ...(this.turno ?? SEM_MENSAGEM), comecou: true }
      this.conversa = m.session_id
      this.deps.onServidores(estadoDosServidores(m.mcp_servers))
    }
    for (const evento of agente.tradutor.traduzir(m)) {
      if (this.turno && evento.type === 'delta' && evento.text.trim()) this.turno.respondido = true
      this.deps.onEvent(evento)
    }
  }

  private async terminar(agente: Agente, m: SDKResultMessage): Promise<void> {
    const { turno } = this
    if (!turno?.comecou) return // An agent that couldn't start brings a result as well, and says the same again when it ends.
    const total = totaisDe(m.total_cost_usd, m.modelUsage)
    const antes = (await agente.gasto) ?? total
    agente.gasto = total
    const resultado = agente.tradutor.resultado(m, Math.max(0, total.usd - antes.usd))
    // A message that came when the agent was just turning to a helper's report is still to be answered.
    const seguinte = respondeAoAuxiliar(m) ? turno.mensagem : null
    if ((resultado.erro !== null || turno.parando) && !seguinte) this.devolver()
    this.soltar()
    if (seguinte) this.turno = { comecou: false, mensagem: seguinte }
    // A conversation that is too long even to be summed up: the next request begins another.
    if (m.terminal_reason === 'prompt_too_long') this.conversa = null
    this.deps.onTurnEnd({
      sessionId: m.session_id,
      resultado,
      consumos: consumosDoTurno(antes.modelos, total.modelos),
    })
    if (this.encerrada || !this.conversa) this.fim?.abort()
    else this.seguir()
  }

  /** Gives back the request that is under way, if it was never answered, and those behind it that won't be tried. */
  private devolver(...outras: Mensagem[]): void {
    if (this.encerrada) return
    this.entregar([this.turno && semResposta(this.turno), ...outras])
  }

  private entregar(mensagens: (Mensagem | null)[]): void {
    const pedidos = mensagens.flatMap(mensagem => mensagem?.pedido || [])
    if (pedidos.length) this.deps.onDevolver(pedidos.join('\n\n'))
  }

  private soltar(): void {
    clearTimeout(this.turno?.parando)
    this.turno = null
  }
}
