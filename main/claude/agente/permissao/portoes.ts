// Where the agent's program meets the policy and the person. It asks the gate before each tool call and, when the answer
// is to ask, the permission callback, which waits for the person. Whatever goes wrong on the way refuses the call: left to
// itself, the agent takes a gate that failed for one with nothing to say, and runs the tool.
import type {
  CanUseTool,
  HookCallback,
  HookPermissionDecision,
  Options,
  SyncHookJSONOutput,
} from '@anthropic-ai/claude-agent-sdk'
import type { LedgerVerb } from '../../../../shared/registros/agente'
import type { ExternalContentTracker } from '../../../aplicativo/ledger/conteudoExterno'
import type { NovaLinha } from '../../../aplicativo/ledger/ledger'
import { containPath } from '../../../base/security/paths'
import { redact } from '../../../base/security/redact'
import { esperarVez, passarVez } from '../../../site/editor/vezDeGravar'
import { anotarComando } from '../../../site/projetos/mudancas'
import { type Aprovacoes, montarAprovacao, type NovaAprovacao } from './aprovacoes'
import { describeTarget, verbFor, verbNoInfinitivo } from './chamadas'
import { flagCommand } from './comandos'
import {
  evaluate,
  type PolicyContext,
  type PolicyDecision,
  pathArg,
  SHELL_TOOLS,
  type ToolCall,
  textoEscrito,
  WRITE_TOOLS,
} from './politica'
import { ondeLeva } from './recusas'

const FALHA = 'o portão de política do Mivo falhou; negado por segurança'
const SEM_RESPOSTA =
  'a pessoa não respondeu a tempo. siga com o que dá para fazer sem isso, e ofereça de novo quando fizer sentido.'
const RECUSADO =
  'a pessoa preferiu não fazer isso agora. não insista e não tente por outro caminho: siga com o resto do pedido e, se este passo for essencial, explique em uma linha o que ele destravaria.'

/** One line for what the policy decided about a call. */
function linhaDaDecisao(
  { name, input }: ToolCall,
  { verdict, reason, detalhe }: PolicyDecision,
  downstreamOfExternal: boolean,
): NovaLinha {
  const alvo = describeTarget(name, input)
  const flags = typeof input.command === 'string' ? flagCommand(input.command) : []
  const comum = { flags, downstreamOfExternal }
  switch (verdict) {
    case 'allow':
      return { ...comum, verb: verbFor(name), target: alvo, severity: 'normal' }
    case 'ask':
      return {
        ...comum,
        verb: 'avisou',
        target: `pediu para ${verbNoInfinitivo(name)} ${alvo}`,
        severity: 'warn',
      }
    case 'deny':
      return {
        ...comum,
        verb: 'negou',
        target: `${verbFor(name)} ${detalhe ?? `${alvo} — ${reason}`}`,
        severity: 'deny',
      }
  }
}

const responder = (
  permissionDecision: HookPermissionDecision,
  permissionDecisionReason: string,
  updatedInput?: Record<string, unknown>,
): SyncHookJSONOutput => ({
  hookSpecificOutput: {
    hookEventName: 'PreToolUse',
    permissionDecision,
    permissionDecisionReason,
    ...(updatedInput && { updatedInput }),
  },
})

export interface PortaoDeps {
  context: PolicyContext
  aprovacoes: Aprovacoes
  taint: ExternalContentTracker
  onLedger: (linha: NovaLinha) => void
  /** The agent asks to run a command. */
  onComando: () => void
  /** A file of the site has just been written. */
  onEscrita: (arquivo: string) => void
  /** Told why the gate itself failed, with secrets masked. */
  onError: (texto: string) => void
}

function createPreToolUseGate(deps: PortaoDeps): HookCallback {
  const { context, aprovacoes, taint, onLedger, onComando, onError } = deps

  async function julgar(call: ToolCall, toolUseId: string): Promise<SyncHookJSONOutput> {
    const decision = await evaluate(call, context)
    if (decision.verdict === 'ask' && SHELL_TOOLS.includes(call.name)) onComando()
    onLedger(linhaDaDecisao(call, decision, taint.turnTainted))
    if (decision.external) taint.mark()
    switch (decision.verdict) {
      case 'allow':
        if (WRITE_TOOLS.includes(call.name)) await esperarVez(context.realRoot, toolUseId)
        return responder('allow', decision.ruleId, decision.updatedInput)
      case 'deny':
        return responder('deny', decision.recado ?? decision.reason)
      case 'ask':
        aprovacoes.prepare(toolUseId, montarAprovacao(call, decision))
        return responder('ask', decision.ruleId, decision.updatedInput)
    }
  }

  return async entrada => {
    if (entrada.hook_event_name !== 'PreToolUse') return {}
    const call: ToolCall = {
      name: entrada.tool_name,
      input: (entrada.tool_input ?? {}) as ToolCall['input'],
      servidor: entrada.mcp_server?.name,
      sessao: entrada.session_id,
    }
    try {
      return await julgar(call, entrada.tool_use_id)
    } catch (erro) {
      onError(redact(erro instanceof Error ? erro.stack : erro))
      return responder('deny', FALHA)
    }
  }
}

function createCanUseTool({ context, aprovacoes, onLedger }: PortaoDeps): CanUseTool {
  /** The agent asks by itself about some files that the policy allows, such as a site's ".gitmodules". */
  function pedidaPeloAgente(call: ToolCall): NovaAprovacao {
    const reason = describeTarget(call.name, call.input)
    const decision: PolicyDecision = { verdict: 'ask', ruleId: 'agente', reason, detalhe: textoEscrito(call) }
    onLedger(linhaDaDecisao(call, decision, false))
    return montarAprovacao(call, decision)
  }

  return async (toolName, input, { toolUseID, requestId, signal }) => {
    const aprovacao = aprovacoes.take(toolUseID) ?? pedidaPeloAgente({ name: toolName, input })
    const resposta = await aprovacoes.create(requestId, aprovacao, signal)
    const alvo = describeTarget(toolName, input)
    const contar = (verb: LedgerVerb, target: string, severity: NovaLinha['severity']) =>
      onLedger({ verb, target, severity })
    switch (resposta.kind) {
      case 'aborted':
        contar('avisou', `${alvo} — interrompido antes de você responder`, 'warn')
        return { behavior: 'deny', message: resposta.message ?? SEM_RESPOSTA }
      case 'deny':
        contar('negou', `${alvo} — recusado por você`, 'deny')
        return { behavior: 'deny', message: RECUSADO }
      case 'allow':
        contar('rodou', alvo, 'normal')
        if (resposta.scope === 'session' && aprovacao.grantKey) context.grants.add(aprovacao.grantKey)
        return { behavior: 'allow' }
    }
  }
}

/** Warns when what was just written turns out to lie outside the site, through a link that was put there meanwhile. */
export function createPostToolUseTaint({
  context,
  onLedger,
  onEscrita,
}: Pick<PortaoDeps, 'context' | 'onLedger' | 'onEscrita'>): HookCallback {
  return async entrada => {
    if (entrada.hook_event_name !== 'PostToolUse' || !WRITE_TOOLS.includes(entrada.tool_name)) return {}
    const path = pathArg({ name: entrada.tool_name, input: entrada.tool_input as ToolCall['input'] })
    if (!path) return {}
    const achado = await containPath({
      realRoot: context.realRoot,
      candidate: path.value,
      intent: 'read',
    })
    if (achado.ok) {
      onEscrita(achado.canonical)
      return {}
    }
    const onde = await ondeLeva(context.realRoot, path.value, achado)
    onLedger({
      verb: 'avisou',
      target: `caminho escrito agora resolve para fora do projeto: ${onde} — a escrita não foi impedida, confira o arquivo`,
      severity: 'deny',
      downstreamOfExternal: true,
    })
    return {}
  }
}

const aoAcabar =
  (context: PolicyContext): HookCallback =>
  async (_, toolUseId = '') => {
    passarVez(toolUseId)
    // Any tool may have changed files, as a command does: only the files tell.
    anotarComando(context.realRoot)()
    return {}
  }

/** Tells the person of a connector's call that failed: its line in the ledger was written before it ran. */
const marcarFalha =
  ({ onLedger }: Pick<PortaoDeps, 'onLedger'>): HookCallback =>
  async entrada => {
    if (entrada.hook_event_name !== 'PostToolUseFailure' || !entrada.mcp_server || entrada.is_interrupt)
      return {}
    const alvo = describeTarget(entrada.tool_name, {})
    onLedger({ verb: 'avisou', target: `${alvo} — não deu certo`, severity: 'warn' })
    return {}
  }

/** What stands in a query's options between the agent and its tools. */
export const portoes = (deps: PortaoDeps): Required<Pick<Options, 'hooks' | 'canUseTool'>> => ({
  hooks: {
    // The agent refuses a call by itself when the gate is late, and when it fails only if told so.
    PreToolUse: [{ hooks: [createPreToolUseGate(deps)], timeout: 10, onFailure: 'block' }],
    PostToolUse: [{ hooks: [aoAcabar(deps.context), createPostToolUseTaint(deps)], timeout: 10 }],
    PostToolUseFailure: [{ hooks: [aoAcabar(deps.context), marcarFalha(deps)], timeout: 10 }],
  },
  canUseTool: createCanUseTool(deps),
})
