// The conversation of the open site, as it happens. Events from the main process name no site. Until the saved conversation
// is there, they may be the last ones of the site that was just left. After it, the main process tells the turn that is
// under way once more, from its start.
import type { AgentEvent } from '../../../shared/registros/agente'
import { recusa } from '../../../shared/registros/resultado'
import { avisar, SITE_MUDOU } from '../../base/avisos/avisos'
import { Observavel, porSite } from '../../base/observavel'
import { caixaDe, daPessoa, devolver } from '../compositor/caixa'
import {
  anotar,
  escrever,
  falhar,
  fechar,
  type ItemDoChat,
  juntar,
  lembrar,
  novoId,
  pedirAprovacao,
  semAprovacao,
} from './itens'

export type ContextoMedido = Omit<Extract<AgentEvent, { type: 'contexto' }>, 'type'>

/** A turn that the Studio asked for. The items with an id between `desde` and `ate` belong to it. */
export interface Desenho {
  desde: number
  /** Infinite until it ends. */
  ate: number
  tokens: number
}

/** Kept by site: the drawing goes on while the person is elsewhere. */
const desenhoDe = porSite<Desenho | null>(null)

const RECUSAS = new Map([
  ['E_SCHEMA', 'a mensagem é longa demais: cabem 100.000 caracteres. encurte e mande de novo'],
  ['E_NO_PROJECT', SITE_MUDOU],
])
const RECUSA = 'a mensagem não foi enviada. mande de novo'
const RECUSAS_DO_ESTUDIO = new Map([
  ['E_SCHEMA', 'o pedido é longo demais: cabem 8.000 caracteres. encurte e peça de novo'],
  ['E_NO_PROJECT', SITE_MUDOU],
])

export class Conversa {
  /** The text of the chat box: a request is taken from it, and goes back when it is refused. */
  readonly caixa: Observavel<string>
  readonly itens = new Observavel<readonly ItemDoChat[]>([])
  /** The saved conversation is there, even if it is empty. */
  readonly carregada = new Observavel(false)
  readonly trabalhando = new Observavel(false)
  /** Null when the latest request came from the chat, not from the Studio. */
  readonly desenho: Observavel<Desenho | null>
  readonly contexto = new Observavel<ContextoMedido | null>(null)
  /** Null while nobody knows whether the site has a briefing. */
  readonly temBriefing = new Observavel<boolean | null>(null)
  /** Whether the events that arrive are this site's, and its turn was heard from the start. */
  #ouveTurno = false
  /** Text of the agent's that is added to the list with the next frame: it comes in more pieces than a screen can show. */
  #texto = ''

  constructor(readonly projectId: string) {
    this.caixa = caixaDe(projectId)
    this.desenho = desenhoDe(projectId)
  }

  /** Follows the agent and reads the history; answers the function that ends it. */
  abrir(): () => void {
    const assinaturas = [
      mivo.agent.onEvent(evento => this.#ouvir(evento)),
      mivo.agent.onLedger(entry => this.#mudar(itens => anotar(itens, entry))),
      mivo.approvals.onRequested(aprovacao => {
        if (aprovacao.projectId === this.projectId) this.#mudar(itens => pedirAprovacao(itens, aprovacao))
      }),
      mivo.approvals.onSettled(id => this.#mudar(itens => semAprovacao(itens, id))),
    ]
    void this.#carregar()
    return () => {
      for (const encerrar of assinaturas) encerrar()
    }
  }

  async #carregar(): Promise<void> {
    // The briefing is asked for first: without one, an empty conversation begins with a question. After the history nothing
    // may be asked, as the main process sends the turn that is under way right behind it.
    const { tem } = await mivo.memoria.estado(this.projectId).catch(() => ({ tem: null }))
    this.temBriefing.mudar(tem)
    const falas = await mivo.agent.historico(this.projectId).catch(() => [])
    this.#mudar(itens => lembrar(itens, falas))
    this.#continuarDesenho({ desde: novoId() })
    this.carregada.mudar(true)
  }

  /** Sends what the chat box holds. */
  async enviar(): Promise<void> {
    const { caixa } = this
    const text = caixa.valor.trim()
    if (!text || this.#ocupado()) return
    const id = novoId()
    this.desenho.mudar(null)
    this.#mudar(itens => juntar(itens, { k: 'user', id, text }))
    caixa.mudar('')
    this.trabalhando.mudar(true)
    try {
      await mivo.agent.send(this.projectId, text)
    } catch (erro) {
      this.trabalhando.mudar(false)
      this.#mudar(itens => itens.filter(item => item.id !== id))
      devolver(this.projectId, text)
      avisar(RECUSAS.get((erro as Error).message) ?? RECUSA, 'erro')
      return
    }
    // A request that was only prepared for the person says nothing of the site.
    const sobre = daPessoa(text)
    if (sobre && this.temBriefing.valor === false) await this.#apresentar(sobre)
  }

  /** Has pages drawn for the Studio. Answers null when the person has been told that the agent is busy. */
  async desenhar(pedido: string, quantas: number, refinar: string[]) {
    if (this.#ocupado()) return null
    const id = novoId()
    this.#mudar(itens => juntar(itens, { k: 'user', id, text: pedido.trim() }))
    this.desenho.mudar({ desde: novoId(), ate: Number.POSITIVE_INFINITY, tokens: 0 })
    this.trabalhando.mudar(true)
    const resposta = await mivo.estudio
      .gerar(this.projectId, pedido, quantas, refinar)
      .catch(({ message }: Error) => recusa(RECUSAS_DO_ESTUDIO.get(message) ?? ''))
    if (!resposta.ok) {
      this.trabalhando.mudar(false)
      this.desenho.mudar(null)
      this.#mudar(itens => itens.filter(item => item.id !== id))
    }
    return resposta
  }

  #ocupado(): boolean {
    const { valor } = this.trabalhando
    if (valor) avisar('o agente ainda trabalha. mande quando ele terminar', 'trabalho')
    return valor
  }

  /** Stores what the person first writes of a new site as its briefing. */
  async #apresentar(sobre: string): Promise<void> {
    this.temBriefing.mudar(true)
    const { ok } = await mivo.memoria.briefing(this.projectId, { sobre }).catch(() => ({ ok: false }))
    if (ok) avisar('contexto salvo no CLAUDE.md deste site')
  }

  parar(): void {
    void mivo.agent.interrupt(this.projectId).catch(() => undefined)
  }

  responder(id: string, permitir: boolean, naSessao: boolean): void {
    const scope = naSessao ? 'session' : 'once'
    void mivo.approvals
      .respond(id, permitir ? { kind: 'allow', scope } : { kind: 'deny' })
      .catch(() => undefined)
    this.#mudar(itens => semAprovacao(itens, id))
  }

  #ouvir(evento: AgentEvent): void {
    switch (evento.type) {
      case 'inicio':
        this.#ouveTurno = this.carregada.valor
        if (this.#ouveTurno) this.trabalhando.mudar(true)
        break
      case 'delta':
        if (this.#ouveTurno) this.#guardar(evento.text)
        break
      case 'fimDoBloco':
        this.#mudar(fechar)
        break
      case 'resultado':
        this.#terminar(evento.erro, evento.tokensDoTurno)
        break
      case 'erro':
        this.#terminar(evento.mensagem)
        break
      case 'contexto': {
        const { type, ...contexto } = evento
        this.contexto.mudar(contexto)
        break
      }
    }
  }

  #terminar(erro: string | null, tokens = 0): void {
    this.trabalhando.mudar(false)
    this.#mudar(itens => (erro === null ? fechar(itens) : falhar(itens, erro)))
    if (this.carregada.valor) this.#continuarDesenho({ ate: novoId(), tokens })
  }

  #continuarDesenho(mudanca: Partial<Desenho>): void {
    const { valor } = this.desenho
    if (valor?.ate === Number.POSITIVE_INFINITY) this.desenho.mudar({ ...valor, ...mudanca })
  }

  #guardar(texto: string): void {
    if (!this.#texto) requestAnimationFrame(() => this.#mudar(itens => itens))
    this.#texto += texto
  }

  /** Changes the list. Text that waits is added before, so that the list keeps the order in which things happened. */
  #mudar(passo: (itens: readonly ItemDoChat[]) => readonly ItemDoChat[]): void {
    const itens = this.#texto ? escrever(this.itens.valor, this.#texto) : this.itens.valor
    this.#texto = ''
    this.itens.mudar(passo(itens))
  }
}
