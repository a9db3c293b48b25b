// The person's view of what the agent and the application did in a site, one short line each. Lines live in memory
// only; secrets and paths are masked before a line is kept or sent.
import type { LedgerEntry, LedgerVerb } from '../../../shared/registros/agente'
import { redact, redactPaths } from '../../base/security/redact'

const MAX_LINHAS = 5_000

/** Characters that can't be seen or that turn text around, but for those that emojis are made of. */
const INVISIVEL = /(?!\u200d|\ufe0f)[\p{Default_Ignorable_Code_Point}\u2800]/gu
const VAO = /(?:\s|\u200d|\ufe0f){4,}/g

/** Leaves a command nothing to hide behind, such as a gap that would push its end out of sight. */
export const revelar = (texto: string): string =>
  texto
    .replace(INVISIVEL, letra => `\\u{${letra.codePointAt(0)!.toString(16)}}`)
    .replace(VAO, vao => (vao.length > 80 || vao.replace(/[ \t]/g, '').length > 3 ? '\n⋯\n' : vao))

/** Takes invisible characters out of a text in which nobody misses them. */
export const semInvisiveis = (texto: string): string => texto.replace(INVISIVEL, '')

export type NovaLinha = Pick<LedgerEntry, 'verb' | 'target' | 'severity'> &
  Partial<Pick<LedgerEntry, 'flags' | 'downstreamOfExternal'>>

export class Ledger {
  private linhas: LedgerEntry[] = []
  /** The id of the latest line. */
  ultimoId = 0

  /** `projectRoot` is empty for what belongs to no project. */
  constructor(
    private readonly homedir: string,
    private readonly projectRoot: string,
    private readonly emit: (entry: LedgerEntry) => void,
  ) {}

  append(nova: NovaLinha): LedgerEntry {
    this.ultimoId += 1
    const linha: LedgerEntry = {
      flags: [],
      downstreamOfExternal: false,
      ...nova,
      target: revelar(redactPaths(redact(nova.target), this.homedir, this.projectRoot)),
      id: this.ultimoId,
      at: new Date().toISOString(),
    }
    this.linhas.push(linha)
    if (this.linhas.length > MAX_LINHAS) this.linhas.shift()
    this.emit(linha)
    return linha
  }

  /** A line about something else than a tool call. */
  anotar(verb: LedgerVerb, target: string, severity: LedgerEntry['severity']): LedgerEntry {
    return this.append({ verb, target, severity })
  }

  /** Marks the last line of a turn with the git checkpoint that it ended with, and sends it once more. */
  attachCheckpoint(sha: string, ultimaDoTurno = this.ultimoId): void {
    const onde = this.linhas.findLastIndex(({ id }) => id <= ultimaDoTurno)
    const linha = this.linhas[onde]
    if (!linha) return
    const marcada = { ...linha, checkpoint: sha }
    this.linhas[onde] = marcada
    this.emit(marcada)
  }

  entries(): readonly LedgerEntry[] {
    return [...this.linhas]
  }

  clear(): void {
    this.linhas = []
  }
}
