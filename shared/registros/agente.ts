import type { Envio } from '../contrato'

export type LedgerVerb =
  | 'leu'
  | 'criou'
  | 'editou'
  | 'procurou'
  | 'rodou'
  | 'abriu'
  | 'planejou'
  | 'usou'
  | 'conectou'
  | 'negou'
  | 'avisou'
  | 'bloqueou'

/** What makes a shell command dangerous. */
export type CommandFlag = 'destrutivo' | 'privilegio' | 'pipe-para-shell' | 'forca-git' | 'baixa-e-executa'

export interface LedgerEntry {
  verb: LedgerVerb
  target: string
  severity: 'normal' | 'warn' | 'deny'
  flags: CommandFlag[]
  /** Outside content had already entered the turn when the line was written. */
  downstreamOfExternal: boolean
  /** Counts from 1 within one ledger; two ledgers may give the same. */
  id: number
  at: string
  checkpoint?: string
}

/** What a site's agent tells the page, which shows one site at a time: so only `devolvido` names its site. */
export type AgentEvent =
  | { type: 'inicio' }
  | { type: 'delta'; text: string }
  | { type: 'fimDoBloco' }
  | {
      type: 'resultado'
      custoDoTurnoUsd: number
      duracaoMs: number
      tokensDoTurno: number
      erro: string | null
    }
  | {
      type: 'contexto'
      tokens: number
      limite: number
      porCategoria: CategoriaDoContexto[]
      grade: QuadradoDoContexto[]
    }
  | { type: 'erro'; mensagem: string }
  /** Requests that came to nothing: they belong into the chat box of their site again, whatever the page shows. */
  | { type: 'devolvido'; projectId: string; texto: string }

export interface CategoriaDoContexto {
  nome: string
  tokens: number
  cor: string
}

export interface QuadradoDoContexto {
  cor: string
  cheio: boolean
}

/** The packages that a shell command would install. */
export interface InstallIntent {
  manager: string
  packages: { name: string; version: string | null }[]
}

/** What the person is asked before a sensitive tool call. */
export interface Aprovacao {
  id: string
  projectId: string
  toolName: string
  /** The name of the connector that the tool belongs to. */
  conexao: string | null
  kind: 'bash' | 'mcp' | 'leitura-fora' | 'desconhecida'
  detail: string
  flags: CommandFlag[]
  install: InstallIntent | null
  suspiciousPackages: string[]
  /** Names what the person can allow for the whole session; null when only this one call can be allowed. */
  grantKey: string | null
  external: boolean
}

/** The person's answer to an approval card. */
export type RespostaDaAprovacao = Envio<'APPROVALS_RESPOND'>['answer']

/** One message of the saved conversation. */
export interface Fala {
  quem: 'voce' | 'agente'
  texto: string
  em: string
}
