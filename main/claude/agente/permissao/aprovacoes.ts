// The questions that wait for the person. A card has no time limit: it ends when the person answers, when the agent
// gives up on the call, or when the site's runtime closes, and the page is told each time.
import type { Aprovacao, RespostaDaAprovacao } from '../../../../shared/registros/agente'
import { revelar } from '../../../aplicativo/ledger/ledger'
import { nomeDaConexao } from '../../conexoes/catalogo'
import { flagCommand, pacoteSuspeito, parseInstallIntent } from './comandos'
import { mcpServerOf, type PolicyDecision, type ToolCall } from './politica'

function kindOf({ name, input }: ToolCall, { ruleId }: PolicyDecision): Aprovacao['kind'] {
  // First, as a connector takes any field that the model adds, also one that reads like a command.
  if (name.startsWith('mcp__')) return 'mcp'
  if (typeof input.command === 'string') return 'bash'
  return ruleId === 'fs.read.fora' ? 'leitura-fora' : 'desconhecida'
}

/** A card before it's shown: then it gets an id, and the site's. */
export type NovaAprovacao = Omit<Aprovacao, 'id' | 'projectId'>

export function montarAprovacao(call: ToolCall, decision: PolicyDecision): NovaAprovacao {
  const kind = kindOf(call, decision)
  const command = kind === 'bash' ? String(call.input.command) : ''
  const install = parseInstallIntent(command)
  const motivo = kind === 'leitura-fora' ? '' : decision.reason
  return {
    toolName: call.name,
    conexao: kind === 'mcp' ? nomeDaConexao(call.servidor ?? mcpServerOf(call.name) ?? 'uma conexão') : null,
    kind,
    detail: revelar(command || [motivo, decision.detalhe].filter(Boolean).join('\n')),
    flags: flagCommand(command),
    install,
    suspiciousPackages: install?.packages.map(({ name }) => name).filter(pacoteSuspeito) ?? [],
    grantKey: decision.grantKey ?? null,
    external: decision.external ?? false,
  }
}

/** How a question ended: as the person answered, or without them, with a word for the agent if it wasn't its doing. */
export type Desfecho = RespostaDaAprovacao | { kind: 'aborted'; message?: string }

interface Pendente {
  aprovacao: Aprovacao
  /** The agent asks, and may give up on the call. */
  doAgente: boolean
  encerrar: (desfecho: Desfecho) => void
}

export class Aprovacoes {
  private readonly preparados = new Map<string, NovaAprovacao>()
  private readonly pendentes = new Map<string, Pendente>()

  /** `emit` shows a card; `encerrado` is told the id of every card that stops waiting, however it ended. */
  constructor(
    private readonly projectId: string,
    private readonly emit: (aprovacao: Aprovacao) => void,
    private readonly encerrado: (id: string) => void,
  ) {}

  /** Keeps the card of a call that was judged until the agent asks about that call. */
  prepare(toolUseId: string, aprovacao: NovaAprovacao): void {
    this.preparados.set(toolUseId, aprovacao)
  }

  take(toolUseId: string): NovaAprovacao | null {
    const aprovacao = this.preparados.get(toolUseId) ?? null
    this.preparados.delete(toolUseId)
    return aprovacao
  }

  /** The agent gives a `signal` with each of its calls; without one it's the person's own. */
  create(id: string, nova: NovaAprovacao, signal?: AbortSignal): Promise<Desfecho> {
    if (signal?.aborted) return Promise.resolve({ kind: 'aborted' })
    signal?.addEventListener('abort', () => this.settle(id, { kind: 'aborted' }), { once: true })
    const aprovacao = { ...nova, id, projectId: this.projectId }
    return new Promise(encerrar => {
      this.pendentes.set(id, { aprovacao, doAgente: signal !== undefined, encerrar })
      this.emit(aprovacao)
    })
  }

  /** Answers whether such a card was waiting. */
  settle(id: string, desfecho: Desfecho): boolean {
    const pendente = this.pendentes.get(id)
    if (!pendente) return false
    this.pendentes.delete(id)
    pendente.encerrar(desfecho)
    this.encerrado(id)
    return true
  }

  cancelAll(message: string): void {
    for (const id of this.pendentes.keys()) this.settle(id, { kind: 'aborted', message })
  }

  /** What the person has asked for themselves doesn't end with a turn. */
  cancelarDoAgente(message: string): void {
    for (const [id, { doAgente }] of this.pendentes)
      if (doAgente) this.settle(id, { kind: 'aborted', message })
  }

  /** Shows every waiting card again, to a page that has forgotten them. */
  replay(): void {
    for (const { aprovacao } of this.pendentes.values()) this.emit(aprovacao)
  }
}
