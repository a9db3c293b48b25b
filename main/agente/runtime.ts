// The agent of one open site: takes the person's requests, tells the page what happens, and does what each turn's end
// asks for. None of that is waited for, and none of it may cost the turn: a checkpoint that fails is lost, the reply isn't.
import { homedir } from 'node:os'
import type { McpServerConfig, Options } from '@anthropic-ai/claude-agent-sdk'
import { type BrowserWindow, Notification } from 'electron'
import type { Carga } from '../../shared/contrato'
import { acharForca } from '../../shared/forca'
import { LIMITE_DE_CONTEXTO, type ModeloId, modeloDaMaquina } from '../../shared/modelos'
import type { AgentEvent, Fala } from '../../shared/registros/agente'
import type { UsoDoPlano } from '../../shared/registros/uso'
import { atual, ler as lerAjustes } from '../ajustes/ajustes'
import { isSensitive, SERVIDOR_EMBUTIDO } from '../conexoes/catalogo'
import { resolveClaudeBinary } from '../conta/executavel'
import { lerContexto, lerUso } from '../conta/uso'
import { enviar } from '../eventos'
import { checkpoint, type GitDeps } from '../git/git'
import { acrescentar, gravarSessao } from '../historico/historico'
import { paginaEscolhida } from '../preview/pagina'
import { estaEmCena } from '../projetos/cena'
import { naFilaDoSite } from '../projetos/fila'
import type { ProjectRecord } from '../projetos/projeto'
import { lerSettings, restante, somarGasto } from '../projetos/settings'
import { agentEnv } from '../security/env'
import { skillsDoMivo } from '../skills/ativas'
import { type Consumo, lancamentos, registrar } from '../uso/livro'
import { neutralizarAjustes } from './ajustes-do-site'
import { Ledger } from './ledger'
import { ContextoDoTurno } from './opcoes/contexto'
import { buildOptions } from './opcoes/opcoes'
import { montarSystemPrompt } from './opcoes/prompt'
import { ouvirStderr } from './opcoes/stderr'
import { montarVitrine } from './opcoes/vitrine'
import { Approvals } from './permissao/aprovacoes'
import { ExternalContentTracker } from './permissao/externo'
import { type PolicyContext, SessionGrants } from './permissao/politica'
import { createCanUseTool, portoes } from './permissao/portoes'
import { iniciarAgente } from './processo'
import { erroLegivel } from './sessao/erros'
import type { EstadoDoServidor } from './sessao/eventos'
import { AgentSession, type FimDeTurno } from './sessao/sessao'

export interface ProjectRuntimeDeps {
  record: ProjectRecord
  /** The key stored now, if any. */
  apiKey: () => string | null
  git: () => Promise<GitDeps | null>
  window: () => BrowserWindow | null
  mcpServers: Record<string, McpServerConfig>
  memoria: string
  mapa: string
  /** The conversation to go on with. */
  sessaoAnterior: string | null
}

const MAX_ERRO = 500

/** Whatever ends a site's agent is something that the person has just changed. */
const INTERROMPIDO = 'o agente parou para seguir os novos ajustes. mande de novo para continuar'

/** When the money runs out, the agent neither takes back its questions nor stops asking them. */
const TERMINOU = 'o turno terminou'

/** Why a connector isn't there, by what the agent says of it. */
const MOTIVOS = new Map([
  ['needs-auth', 'precisa de autorização — cole a chave em Conexões'],
  ['failed', 'o servidor não respondeu'],
])

/** Why each site's latest turn failed, since the application started; null when it didn't. */
const falhas = new Map<string, string | null>()

/** What a conversation on which nobody is at work doesn't tell: why its last request has no whole answer. */
export function falhaDe(projectId: string, conversa: readonly Fala[]): string | null {
  const ultima = conversa.at(-1)
  if (!ultima) return null
  const falha = falhas.get(projectId)
  if (falha !== undefined) return falha
  return ultima.quem === 'voce' ? 'o Mivo fechou antes de responder. mande de novo' : null
}

export class ProjectRuntime {
  readonly approvals: Approvals
  readonly ledger: Ledger
  private readonly grants = new SessionGrants()
  private readonly taint = new ExternalContentTracker()
  private readonly contexto: ContextoDoTurno
  private readonly ouvirStderr: (pedaco: string) => void
  private sessao: AgentSession | null = null
  /** The end of the session before this one. */
  private saida = Promise.resolve()
  /** The checkpoint of the latest turn. */
  private guardado = Promise.resolve()
  /** The key that the session was given. */
  private chave: string | null = null
  private conversa: string | null
  /** What the person asked for last. */
  private pedido = ''
  /** What the agent has answered in this turn. */
  private resposta = ''

  constructor(private readonly deps: ProjectRuntimeDeps) {
    const { record, window } = deps
    this.conversa = deps.sessaoAnterior
    this.contexto = new ContextoDoTurno(deps)
    this.approvals = new Approvals(
      card => enviar(window(), 'APPROVALS_REQUESTED', card),
      id => enviar(window(), 'APPROVALS_SETTLED', id),
    )
    this.ledger = new Ledger(
      homedir(),
      () => record.realRoot,
      linha => this.mostrar('AGENT_LEDGER', linha),
    )
    this.ouvirStderr = ouvirStderr(linha => this.ledger.append(linha))
  }

  /** Returns at once: what comes of it reaches the page as events. */
  send(texto: string): void {
    this.taint.startTurn()
    this.pedido = texto
    this.sessaoAtual().send(this.contexto.embrulhar(texto, paginaEscolhida(this.deps.record)))
  }

  /** Unknown while a turn runs: the agent would ask the network first, and hear neither the person nor the gate. */
  uso(): Promise<UsoDoPlano> {
    return lerUso(this.sessao?.running ? null : (this.sessao?.handleParaUso ?? null))
  }

  /** Without a running agent nothing has to change: the next one is given the site's model. */
  async trocarModelo(id: ModeloId): Promise<void> {
    await this.sessao?.handleParaUso?.setModel(id).catch(() => {})
  }

  /** Stops the running turn; the conversation stays. */
  interrupt(): void {
    this.sessao?.interrupt()
  }

  get trabalhando(): boolean {
    return this.sessao?.running ?? false
  }

  /** Tells a page that comes back to the site what it can't know of the turn under way. */
  reapresentar(): void {
    if (this.trabalhando) {
      this.mostrar('AGENT_EVENT', { type: 'inicio' })
      if (this.resposta) this.mostrar('AGENT_EVENT', { type: 'delta', text: this.resposta })
    }
    this.approvals.replay()
  }

  async dispose(): Promise<void> {
    const { trabalhando } = this
    this.approvals.cancelAll(null, 'projeto fechado')
    await Promise.all([this.sessao?.dispose(), this.saida])
    if (trabalhando) this.ouvir({ type: 'erro', mensagem: INTERROMPIDO })
    await this.guardado
  }

  /** These name no site, so the page hears only those of the one it shows. */
  private mostrar<E extends 'AGENT_EVENT' | 'AGENT_LEDGER'>(evento: E, carga: Carga<E>): void {
    if (estaEmCena(this.deps.record.id)) enviar(this.deps.window(), evento, carga)
  }

  /** An agent keeps the key that it was started with. Once another is stored, the next turn gets a new agent. */
  private sessaoAtual(): AgentSession {
    const chave = this.deps.apiKey()
    if (this.sessao && (chave === this.chave || this.sessao.running)) return this.sessao
    if (this.sessao) this.saida = this.sessao.dispose()
    this.chave = chave
    this.sessao = new AgentSession({
      sessaoAnterior: () => this.conversa,
      buildOptions: retomar => this.opcoes(retomar),
      onEvent: evento => this.ouvir(evento),
      onTurnEnd: fim => this.terminarTurno(fim),
      onServidores: servidores => this.conferirServidores(servidores),
    })
    return this.sessao
  }

  /** All that may have changed since the last agent started is looked at again. */
  private async opcoes(retomar: string | null): Promise<Options> {
    const { id, realRoot } = this.deps.record
    // Only then has the conversation been written down to its end, with what it has cost.
    await this.saida
    const { modeloPadrao, instrucoesPermanentes } = await lerAjustes()
    const settings = await lerSettings(realRoot, modeloDaMaquina(modeloPadrao))
    const budgetUsd = restante(settings)
    if (budgetUsd === 0) throw new Error(erroLegivel('error_max_budget_usd'))
    await neutralizarAjustes(realRoot)

    const { approvals, grants, taint } = this
    const onLedger = this.ledger.append.bind(this.ledger)
    const context = (): PolicyContext => ({
      projectId: id,
      realRoot,
      grants,
      isSensitiveMcp: isSensitive,
      skillsDoMivo: skillsDoMivo(),
    })
    const perguntar = createCanUseTool({ approvals, grants, projectId: () => id, onLedger })
    const onError = (texto: string) =>
      this.mostrar('AGENT_EVENT', { type: 'erro', mensagem: texto.slice(0, MAX_ERRO) })
    return buildOptions({
      realRoot,
      vitrine: await montarVitrine(realRoot),
      env: agentEnv(this.chave),
      claudeBinary: resolveClaudeBinary(),
      spawn: opcoes => iniciarAgente(opcoes, this.ouvirStderr),
      systemPrompt: montarSystemPrompt(instrucoesPermanentes),
      hooks: portoes({ context, approvals, taint, onLedger, onError }),
      canUseTool: async (...chamada) =>
        this.trabalhando ? perguntar(...chamada) : { behavior: 'deny', message: TERMINOU },
      mcpServers: this.deps.mcpServers,
      budgetUsd,
      model: settings.model,
      forca: acharForca(settings.forca),
      retomar,
    })
  }

  private ouvir(evento: AgentEvent): void {
    if (evento.type === 'delta') this.resposta += evento.text
    if (evento.type === 'fimDoBloco' && this.resposta) this.resposta = `${this.resposta.trimEnd()}\n\n`
    if (evento.type === 'erro') this.encerrar(evento.mensagem)
    if (evento.type === 'resultado') this.encerrar(evento.erro)
    this.mostrar('AGENT_EVENT', evento)
  }

  /** What a turn leaves, however it ended. */
  private encerrar(falha: string | null): void {
    const { id } = this.deps.record
    falhas.set(id, falha)
    void acrescentar(id, 'agente', this.resposta, new Date().toISOString())
    this.resposta = ''
    this.approvals.cancelAll(null, TERMINOU)
  }

  private conferirServidores(servidores: readonly EstadoDoServidor[]): void {
    for (const { nome, status, erro } of servidores) {
      if (nome === SERVIDOR_EMBUTIDO || status === 'connected') continue
      const motivo = erro ?? MOTIVOS.get(status) ?? status
      this.ledger.anotar('avisou', `conexão ${nome}: ${motivo}`, 'warn')
    }
  }

  private terminarTurno({ sessionId, resultado, consumos }: FimDeTurno): void {
    const { id } = this.deps.record
    this.conversa = sessionId
    void gravarSessao(id, sessionId)
    void this.lancar(sessionId, consumos)
    this.ouvir(resultado)
    this.guardado = this.guardar(this.pedido)
    this.avisarFim()
  }

  private async lancar(sessao: string, consumos: readonly Consumo[]): Promise<void> {
    if (!consumos.length) return
    const { id: projeto, realRoot } = this.deps.record
    const usd = consumos.reduce((soma, consumo) => soma + consumo.usd, 0)
    void registrar(lancamentos(consumos, { projeto, origem: 'chat', sessao }))
    void somarGasto(realRoot, usd).catch(() => {})
    const { tokens, limite, ...partes } = await lerContexto(this.sessao?.handleParaUso ?? null)
    if (tokens === null) return
    this.mostrar('AGENT_EVENT', { type: 'contexto', tokens, limite: limite ?? LIMITE_DE_CONTEXTO, ...partes })
  }

  /** Keeps the site as the turn left it. */
  private async guardar(rotulo: string): Promise<void> {
    const { record } = this.deps
    const git = await this.deps.git()
    if (!git) return
    const sha = await naFilaDoSite(record, () => checkpoint(git, record.realRoot, rotulo)).catch(() => null)
    if (sha) this.ledger.attachCheckpoint(sha)
  }

  private avisarFim(): void {
    const { record, window } = this.deps
    if (!atual().avisarFimDoTurno || window()?.isFocused() || !Notification.isSupported()) return
    const aviso = new Notification({ title: `${record.name} — pronto`, body: 'o agente terminou o turno' })
    aviso.on('click', () => {
      const janela = window()
      if (janela?.isMinimized()) janela.restore()
      janela?.focus()
    })
    aviso.show()
  }
}
