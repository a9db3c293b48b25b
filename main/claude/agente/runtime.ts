// The agent of one open site: takes the person's requests and tells the page what happens. What else each turn's end asks
// for is done in depoisDoTurno.ts.
import { mkdir } from 'node:fs/promises'
import { homedir } from 'node:os'
import type { McpServerConfig, Options } from '@anthropic-ai/claude-agent-sdk'
import type { BrowserWindow } from 'electron'
import { acharForca } from '../../../shared/forca'
import { type ModeloId, modeloDaMaquina } from '../../../shared/modelos'
import type { AgentEvent } from '../../../shared/registros/agente'
import type { UsoDoPlano } from '../../../shared/registros/uso'
import { ler as lerAjustes } from '../../aplicativo/ajustes/ajustes'
import { lerUso, USO_DESCONHECIDO } from '../../aplicativo/conta/medidas'
import { gravarSessao } from '../../aplicativo/conversas/conversas'
import { notificar } from '../../aplicativo/janela/notificar'
import { ExternalContentTracker } from '../../aplicativo/ledger/conteudoExterno'
import { Ledger, type NovaLinha } from '../../aplicativo/ledger/ledger'
import { iniciarAgente, resolveClaudeBinary } from '../../aplicativo/maquina/claude'
import { enviar } from '../../base/eventos'
import type { GitDeps } from '../../base/git/checkpoints'
import { agentEnv } from '../../base/processos/env'
import { acompanharEscrita } from '../../site/preview/escritas'
import { paginaEscolhida } from '../../site/preview/pagina'
import { estaEmCena } from '../../site/projetos/cena'
import type { ProjectRecord } from '../../site/projetos/projeto'
import { lerSettings, restante } from '../../site/projetos/settings'
import { Revisor } from '../../site/qualidade/revisor'
import { renovarAgentes } from '../../site/scaffold/subagentes'
import type { LugarDoSite } from '../../site/servidor/urlDoSite'
import { autorizar } from '../conexoes/autorizacao'
import { isSensitive, nomeDaConexao, SERVIDOR_EMBUTIDO } from '../conexoes/catalogo'
import type { ImagemDoPedido } from '../estudio/referencias'
import { skillsDoMivo } from '../skills/ativas'
import { Andamento, type Mostrar } from './andamento'
import { DepoisDoTurno } from './depoisDoTurno'
import { aposCompactar } from './opcoes/compactacao'
import { buildOptions } from './opcoes/opcoes'
import { montarSystemPrompt } from './opcoes/prompt'
import { montarVitrine } from './opcoes/vitrine'
import { comImagens } from './pedido/imagens'
import { Preambulo } from './pedido/preambulo'
import { neutralizarAjustes } from './permissao/ajustesDoClaude'
import { Aprovacoes } from './permissao/aprovacoes'
import { portoes } from './permissao/portoes'
import { conferirServidores, ouvirStderr } from './queixas'
import { erroLegivel, eventoDeErro } from './sessao/erros'
import type { EstadoDoServidor } from './sessao/eventos'
import { AgentSession, type FimDeTurno } from './sessao/sessao'

export interface ProjectRuntimeDeps {
  record: ProjectRecord
  /** The key stored now, if any. */
  apiKey: () => string | null
  git: () => Promise<GitDeps | null>
  window: () => BrowserWindow | null
  /** The connectors. */
  mcpServers: Record<string, McpServerConfig>
  /** The ids of those for which the person gave no key. */
  semChave: ReadonlySet<string>
  /** The library's tools, made anew for each agent. */
  biblioteca: () => Promise<McpServerConfig>
  /** What the agent has to know of the site before it begins, and how to read that anew. */
  sobreOSite: string
  lerSobreOSite: () => Promise<string>
  /** The conversation to go on with. */
  sessaoAnterior: string | null
  /** Where the site can be looked at until `fim`. */
  urlDoSite: (fim: AbortSignal) => Promise<LugarDoSite>
}

/** Refuses what the agent still asks for after its turn has ended, as it does when the money has run out. */
const TERMINOU = 'o turno terminou'

export class ProjectRuntime {
  readonly aprovacoes: Aprovacoes
  readonly ledger: Ledger
  /** Something that it was made from has changed. The next request is for another one. */
  vencido = false
  private readonly taint = new ExternalContentTracker()
  private readonly preambulo: Preambulo
  private readonly portoes: ReturnType<typeof portoes>
  private readonly revisor: Revisor
  private readonly depois: DepoisDoTurno
  private readonly ouvirStderr: (pedaco: string) => void
  private readonly conferirServidores: ReturnType<typeof conferirServidores>
  private readonly conexoesFora = new Set<string>()
  private sessao: AgentSession | null = null
  /** The end of the session before this one. */
  private saida = Promise.resolve()
  /** The key that the session was given. */
  private chave: string | null = null
  /** The person has stopped the agent and not asked for anything since. */
  private parado = false
  private readonly andamento = new Andamento()
  private ultimoUso = USO_DESCONHECIDO

  constructor(private readonly deps: ProjectRuntimeDeps) {
    const { record, window } = deps
    this.preambulo = new Preambulo(deps.sobreOSite)
    this.aprovacoes = new Aprovacoes(
      record.id,
      aprovacao => {
        enviar(window(), 'APPROVALS_REQUESTED', aprovacao)
        notificar(window, `${record.name} — espera você`, 'o agente pede uma confirmação para seguir')
      },
      id => enviar(window(), 'APPROVALS_SETTLED', id),
    )
    this.ledger = new Ledger(homedir(), record.realRoot, linha => this.mostrar('AGENT_LEDGER', linha))
    const onLedger = (linha: NovaLinha) => void this.ledger.append(linha)
    const { ouvir, antesDoComando } = ouvirStderr(record.id, onLedger)
    this.ouvirStderr = ouvir
    this.conferirServidores = conferirServidores(onLedger, deps.semChave)
    this.portoes = portoes({
      context: {
        realRoot: record.realRoot,
        grants: new Set(),
        isSensitiveMcp: isSensitive,
        skillsDoMivo,
        desenhando: () => this.sessao?.tarefa.desenha ?? false,
      },
      aprovacoes: this.aprovacoes,
      taint: this.taint,
      onLedger,
      onComando: antesDoComando,
      onEscrita: arquivo => acompanharEscrita(record.id, arquivo),
      onError: mensagem => this.mostrar('AGENT_EVENT', eventoDeErro(mensagem)),
    })
    this.revisor = new Revisor({
      urlDoSite: deps.urlDoSite,
      ledger: this.ledger,
      // A turn that failed or was stopped is for the person to take up again. One that is under way will end with a review
      // of its own.
      podeDevolver: () => this.andamento.falha === null && !this.parado && !this.trabalhando,
      devolver: (laudo, reprovacao) => {
        this.andamento.reprovacao = reprovacao
        const tarefa = this.sessao?.tarefa
        this.sessaoAtual().send(laudo, '', tarefa)
        // The agent takes a moment to begin. Until then, the page would let the person send something else.
        this.mostrar('AGENT_EVENT', { type: 'inicio' })
      },
    })
    this.depois = new DepoisDoTurno({
      ...deps,
      ledger: this.ledger,
      revisor: this.revisor,
      mostrar: this.mostrar,
      agente: () => this.sessao?.handleParaUso ?? null,
    })
  }

  /** Returns at once: what comes of it reaches the page as events. */
  send(texto: string): void {
    this.sessaoAtual().send(this.comecar(texto), texto, { rotulo: texto, desenha: false })
  }

  /**
   * Sends the Studio's request for studies, with its pictures. The site's history calls it `rotulo`. If nothing comes of it
   * nothing has to be given back: the person's text is still in the Studio.
   */
  enviarComImagens(texto: string, imagens: readonly ImagemDoPedido[], rotulo: string): void {
    this.sessaoAtual().send(comImagens(this.comecar(texto), imagens), '', { rotulo, desenha: true })
  }

  /** Begins what the person has asked for, and answers the request as the agent is to read it. */
  private comecar(texto: string): string {
    this.revisor.recomecar()
    this.taint.startTurn()
    this.parado = false
    this.andamento.reprovacao = null
    return this.preambulo.embrulhar(texto, paginaEscolhida(this.deps.record))
  }

  /**
   * How much of the plan is used up; during a turn, what was known before it. An agent that is asked then would first go to
   * the network, and meanwhile hear neither the person nor the gate.
   */
  async uso(): Promise<UsoDoPlano> {
    if (!this.trabalhando) this.ultimoUso = await lerUso(this.sessao?.handleParaUso ?? null)
    return this.ultimoUso
  }

  /** Without a running agent there is nothing to do: the next one is given the site's model. */
  async trocarModelo(id: ModeloId): Promise<void> {
    await this.sessao?.handleParaUso?.setModel(id).catch(() => {})
  }

  /** Has the running agent look for skills once more: it only knows those that it found when it began. */
  async relerSkills(): Promise<void> {
    await this.sessao?.handleParaUso?.reloadSkills().catch(() => {})
  }

  /** Stops the running turn; the conversation stays. */
  interrupt(): void {
    this.parado = true
    this.sessao?.interrupt()
  }

  /** Whether its agent was given a connector. */
  usa(conexao: string): boolean {
    return Object.hasOwn(this.deps.mcpServers, conexao)
  }

  get trabalhando(): boolean {
    return this.sessao?.running ?? false
  }

  /** Whether a turn is under way, or the review that follows it. */
  get ocupado(): boolean {
    return this.trabalhando || this.revisor.olhando
  }

  /** Tells a page that comes back to the site what the conversation doesn't: how the turn goes, or why it failed. */
  reapresentar(): void {
    this.andamento.contar(this.trabalhando, this.mostrar)
    this.aprovacoes.replay()
  }

  async dispose(): Promise<void> {
    const { trabalhando } = this
    this.revisor.encerrar()
    this.aprovacoes.cancelAll('projeto fechado')
    await Promise.all([this.sessao?.dispose(), this.saida])
    if (trabalhando)
      this.ledger.anotar('avisou', 'o agente parou: algo que ele usa mudou. peça de novo', 'warn')
    await this.depois.guardado
  }

  /** Sends an event to the page. Events name no site, so the page only gets those of the site that it shows. */
  private readonly mostrar: Mostrar = (evento, carga) => {
    if (estaEmCena(this.deps.record.id)) enviar(this.deps.window(), evento, carga)
  }

  /** An agent keeps the key that it was started with. Once another is stored, the next turn gets a new agent. */
  private sessaoAtual(): AgentSession {
    const chave = this.deps.apiKey()
    if (this.sessao && (chave === this.chave || this.sessao.running)) return this.sessao
    if (this.sessao) this.saida = this.sessao.dispose()
    this.chave = chave
    this.sessao = new AgentSession({
      sessaoAnterior: this.sessao ? this.sessao.sessionId : this.deps.sessaoAnterior,
      buildOptions: retomar => this.opcoes(retomar),
      onEvent: evento => {
        // Only a turn without a result ends here. The agent may not have read its request, so the next one tells of the site
        // again.
        if (evento.type === 'resultado' || evento.type === 'erro') this.preambulo.repetir()
        this.ouvir(evento)
      },
      onTurnEnd: fim => this.terminarTurno(fim),
      onServidores: servidores => void this.conferirConexoes(servidores),
      onEspera: frase => {
        this.andamento.espera = this.ledger.anotar('avisou', frase, 'warn')
      },
      onDevolver: texto =>
        enviar(this.deps.window(), 'AGENT_EVENT', {
          type: 'devolvido',
          projectId: this.deps.record.id,
          texto,
        }),
    })
    return this.sessao
  }

  /** Answers the connectors that the agent may have now; the person is asked to let the others in. */
  private autorizar(ids = Object.keys(this.deps.mcpServers)): Promise<Record<string, McpServerConfig>> {
    const pedidas = Object.entries(this.deps.mcpServers).filter(([id]) => ids.includes(id))
    return autorizar(Object.fromEntries(pedidas), {
      fora: this.conexoesFora,
      avisar: (id, frase) => this.ledger.anotar('avisou', `conexão ${nomeDaConexao(id)}: ${frase}`, 'warn'),
      aoMudar: entrou => {
        this.vencido = true
        if (entrou)
          this.ledger.anotar('conectou', `${nomeDaConexao(entrou)}: vale no próximo pedido`, 'normal')
      },
    })
  }

  /** One that has failed may be so because its provider has ended the sign-in. */
  private async conferirConexoes(servidores: readonly EstadoDoServidor[]): Promise<void> {
    await this.autorizar(servidores.filter(({ status }) => status === 'failed').map(({ nome }) => nome))
    this.conferirServidores(servidores.filter(({ nome }) => !this.conexoesFora.has(nome)))
  }

  /** What a new agent is started with. All that may have changed since the last one started is read again. */
  private async opcoes(retomar: string | null): Promise<Options> {
    const { realRoot } = this.deps.record
    // Once the session before this one has ended, the conversation is stored to its end, with what it has cost.
    await this.saida
    const { modeloPadrao, instrucoesPermanentes } = await lerAjustes()
    const settings = await lerSettings(realRoot, modeloDaMaquina(modeloPadrao))
    const budgetUsd = restante(settings)
    if (budgetUsd === 0) throw new Error(erroLegivel('error_max_budget_usd'))
    const forca = acharForca(settings.forca)
    await neutralizarAjustes(realRoot)
    if (forca.subagentes) await renovarAgentes(realRoot)
    const conexoes = await this.autorizar()
    const env = agentEnv(this.chave)
    // What isn't there can't be opened to commands in a sandbox.
    if (env.NPM_CONFIG_PREFIX) await mkdir(env.NPM_CONFIG_PREFIX, { recursive: true })

    return buildOptions({
      hooks: { ...this.portoes.hooks, SessionStart: [aposCompactar(this.deps.lerSobreOSite)] },
      canUseTool: async (...chamada) =>
        this.trabalhando ? this.portoes.canUseTool(...chamada) : { behavior: 'deny', message: TERMINOU },
      realRoot,
      vitrine: await montarVitrine(realRoot),
      env,
      claudeBinary: resolveClaudeBinary(),
      spawn: opcoes => iniciarAgente(opcoes, this.ouvirStderr),
      systemPrompt: montarSystemPrompt(instrucoesPermanentes),
      mcpServers: { ...conexoes, [SERVIDOR_EMBUTIDO]: await this.deps.biblioteca() },
      budgetUsd,
      model: settings.model,
      forca,
      retomar,
    })
  }

  private ouvir(dito: AgentEvent, fim?: FimDeTurno): void {
    const evento = this.andamento.ouvir(dito)
    const acabou = evento.type === 'erro' || evento.type === 'resultado'
    if (evento.type === 'inicio') this.revisor.cancelar()
    if (acabou) this.aprovacoes.cancelarDoAgente(TERMINOU)
    // The page is told first: a notice may have to wait for the desktop.
    this.mostrar('AGENT_EVENT', evento)
    if (!acabou) return
    if (this.sessao) this.depois.fazer(this.sessao.tarefa, this.andamento.resposta, fim)
    this.andamento.resposta = ''
  }

  private terminarTurno(fim: FimDeTurno): void {
    const seguinte = this.sessao?.sessionId ?? null
    void gravarSessao(this.deps.record.id, seguinte)
    if (!seguinte) this.preambulo.repetir()
    this.ouvir(fim.resultado, fim)
  }
}
