// What the agent may not do before the person has answered. An approval has no time limit: it ends when the person answers,
// when the agent gives up on the call, or when the site's runtime closes, and the page is told each time.
import type { Aprovacao, RespostaDaAprovacao } from '../../../../shared/registros/agente'
import { revelar } from '../../../aplicativo/ledger/ledger'
import { nomeDaConexao } from '../../conexoes/catalogo'
import { flagCommand, pacoteSuspeito, parseInstallIntent } from './comandos'
import { mcpServerOf, type PolicyDecision, type ToolCall } from './politica'

function kindOf({ name, input }: ToolCall, { ruleId }: PolicyDecision): Aprovacao['kind'] {
  // Connectors come first: their tools take any field that the model adds, even one called "command".
  if (name.startsWith('mcp__')) return 'mcp'
  if (typeof input.command === 'string') return 'bash'
  return ruleId === 'fs.read.fora' ? 'leitura-fora' : 'desconhecida'
}

/** An approval before the person is asked for it: then it gets an id, and the site's. */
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

/** How it ended: as the person answered, or without them. Then `message` tells the agent why, unless it gave up itself. */
export type Desfecho = RespostaDaAprovacao | { kind: 'aborted'; message?: string }

interface Pendente {
  aprovacao: Aprovacao
  /** Asked for by the agent, which may give up on the call. */
  doAgente: boolean
  encerrar: (desfecho: Desfecho) => void
}

export class Aprovacoes {
  private readonly preparados = new Map<string, NovaAprovacao>()
  private readonly pendentes = new Map<string, Pendente>()

  /** `emit` shows an approval; `encerrado` is told the id of each one that stops waiting, however it ended. */
  constructor(
    private readonly projectId: string,
    private readonly emit: (aprovacao: Aprovacao) => void,
    private readonly encerrado: (id: string) => void,
  ) {}

  /** Keeps what was made of a judged call until the agent asks the person about that call. */
  prepare(toolUseId: string, aprovacao: NovaAprovacao): void {
    this.preparados.set(toolUseId, aprovacao)
  }

  take(toolUseId: string): NovaAprovacao | null {
    const aprovacao = this.preparados.get(toolUseId) ?? null
    this.preparados.delete(toolUseId)
    return aprovacao
  }

  /** Asks the person. Each of the agent's calls has a `signal`; a command that the person typed has none. */
  create(id: string, nova: NovaAprovacao, signal?: AbortSignal): Promise<Desfecho> {
    if (signal?.aborted) return Promise.resolve({ kind: 'aborted' })
    signal?.addEventListener('abort', () => this.settle(id, { kind: 'aborted' }), { once: true })
    const aprovacao = { ...nova, id, projectId: this.projectId }
    return new Promise(encerrar => {
      this.pendentes.set(id, { aprovacao, doAgente: signal !== undefined, encerrar })
      this.emit(aprovacao)
    })
  }

  /** Answers whether such an approval was waiting. */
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

  /** Ends what the agent waits for. A command that the person typed doesn't end with a turn. */
  cancelarDoAgente(message: string): void {
    for (const [id, { doAgente }] of this.pendentes)
      if (doAgente) this.settle(id, { kind: 'aborted', message })
  }

  /** Shows all that wait once more, to a page that has forgotten them. */
  replay(): void {
    for (const { aprovacao } of this.pendentes.values()) this.emit(aprovacao)
  }
}
