// The questions that wait for the person. A card has no time limit: it ends when the person answers, when the agent
// gives up on the call, or when the site's runtime closes, and the page is told each time.
import type { ApprovalAnswer, ApprovalCard } from '../../../shared/registros/agente'
import { semViradas } from '../ledger'
import { flagCommand, pacoteSuspeito, parseInstallIntent } from './comandos'
import type { PolicyDecision } from './politica'

interface PedidoDeCartao {
  projectId: string
  toolName: string
  input: Readonly<Record<string, unknown>>
  decision: PolicyDecision
}

function kindOf({ toolName, input, decision }: PedidoDeCartao): ApprovalCard['kind'] {
  // First, as a connector takes any field that the model adds, also one that reads like a command.
  if (toolName.startsWith('mcp__')) return 'mcp'
  if (typeof input.command === 'string') return 'bash'
  return decision.ruleId === 'fs.read.fora' ? 'leitura-fora' : 'desconhecida'
}

/** A card without the id that it gets when it's shown. */
export type Cartao = Omit<ApprovalCard, 'id'>

export function buildCard(pedido: PedidoDeCartao): Cartao {
  const { projectId, toolName, input, decision } = pedido
  const kind = kindOf(pedido)
  const command = kind === 'bash' ? String(input.command) : ''
  const install = parseInstallIntent(command)
  return {
    projectId,
    toolName,
    kind,
    detail: semViradas(command || [decision.reason, decision.detalhe].filter(Boolean).join('\n')),
    flags: flagCommand(command),
    install,
    suspiciousPackages: install?.packages.map(({ name }) => name).filter(pacoteSuspeito) ?? [],
    grantKey: decision.grantKey ?? null,
    external: decision.external ?? false,
  }
}

/** How a question ended: as the person answered, cancelled from here, or given up by the agent. */
export type Desfecho = ApprovalAnswer | { kind: 'deny'; message: string } | { kind: 'aborted' }

interface Pendente {
  card: ApprovalCard
  encerrar: (desfecho: Desfecho) => void
}

export class Approvals {
  private readonly preparados = new Map<string, Cartao>()
  private readonly pendentes = new Map<string, Pendente>()

  /** `emit` shows a card; `encerrado` is told the id of every card that stops waiting, however it ended. */
  constructor(
    private readonly emit: (card: ApprovalCard) => void,
    private readonly encerrado: (id: string) => void,
  ) {}

  /** Keeps the card of a call that was judged until the agent asks about that call. */
  prepare(toolUseId: string, card: Cartao): void {
    this.preparados.set(toolUseId, card)
  }

  take(toolUseId: string): Cartao | null {
    const card = this.preparados.get(toolUseId) ?? null
    this.preparados.delete(toolUseId)
    return card
  }

  create(id: string, cartao: Cartao, signal?: AbortSignal): Promise<Desfecho> {
    const card = { ...cartao, id }
    if (signal?.aborted) return Promise.resolve({ kind: 'aborted' })
    signal?.addEventListener('abort', () => this.settle(id, { kind: 'aborted' }), { once: true })
    return new Promise(encerrar => {
      this.pendentes.set(id, { card, encerrar })
      this.emit(card)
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

  /** Answers how many cards it ended: those of one project, or all of them. */
  cancelAll(projectId: string | null, message = 'cancelado'): number {
    const ids = [...this.pendentes]
      .filter(([, { card }]) => projectId === null || card.projectId === projectId)
      .map(([id]) => id)
    for (const id of ids) this.settle(id, { kind: 'deny', message })
    return ids.length
  }

  /** Shows every waiting card again, to a page that has forgotten them. */
  replay(): void {
    for (const { card } of this.pendentes.values()) this.emit(card)
  }
}
