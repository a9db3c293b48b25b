// The person's view of what the agent and the application did in a site, one short line each. Lines live in memory
// only; secrets and paths are masked before a line is kept or sent.
import type { LedgerEntry, LedgerVerb } from '../../shared/registros/agente'
import { SUFIXO_COPIA } from '../projetos/pastas'
import { redact, redactPaths } from '../security/redact'
import { lerUrl } from '../security/windows/enderecos'

const MAX_LINHAS = 5_000

/** Tools without a line here "rodou". */
const VERBOS = new Map<string, LedgerVerb>([
  ['Read', 'leu'],
  ['Write', 'criou'],
  ['Edit', 'editou'],
  ['MultiEdit', 'editou'],
  ['NotebookEdit', 'editou'],
  ['Glob', 'procurou'],
  ['Grep', 'procurou'],
  ['WebFetch', 'abriu'],
  ['WebSearch', 'abriu'],
  // Asked by the sandbox for each host that a command wants to reach.
  ['SandboxNetworkAccess', 'abriu'],
  ['TodoWrite', 'planejou'],
  ['Skill', 'usou'],
])

const INFINITIVOS: Partial<Record<LedgerVerb, string>> = {
  leu: 'ler',
  criou: 'criar',
  editou: 'editar',
  procurou: 'procurar',
  abriu: 'abrir',
  planejou: 'planejar',
  usou: 'usar',
  conectou: 'conectar',
}

const ehConector = (toolName: string) => toolName.startsWith('mcp__')

export const verbFor = (toolName: string): LedgerVerb =>
  ehConector(toolName) ? 'conectou' : (VERBOS.get(toolName) ?? 'rodou')

export const verbNoInfinitivo = (toolName: string) => INFINITIVOS[verbFor(toolName)] ?? 'rodar'

/** The file and its folder; nobody but us knows the working copy by its name. */
function shortPath(path: string): string {
  const [pasta = '', arquivo] = path.split(/[/\\]/).filter(Boolean).slice(-2)
  return arquivo && !pasta.endsWith(SUFIXO_COPIA) ? `${pasta}/${arquivo}` : (arquivo ?? pasta)
}

const ehTexto = (valor: unknown): valor is string => typeof valor === 'string' && valor !== ''

/** Characters that can't be seen or that turn text around, but for those that emojis are made of. */
const INVISIVEL = /(?!\u200d|\ufe0f)[\p{Default_Ignorable_Code_Point}\u2800]/gu
const VAO = /(?:\s|\u200d|\ufe0f){4,}/g

/** Leaves a command nothing to hide behind, such as a gap that would push its end out of sight. */
export const revelar = (texto: string): string =>
  texto
    .replace(INVISIVEL, letra => `\\u{${letra.codePointAt(0)!.toString(16)}}`)
    .replace(VAO, vao => (vao.length > 80 || vao.replace(/[ \t]/g, '').length > 3 ? '\n⋯\n' : vao))

/** What a tool call is about, in the words of its own input. */
export function describeTarget(toolName: string, input: Readonly<Record<string, unknown>>): string {
  // A connector takes any field that the model adds, also one that reads like a command.
  if (ehConector(toolName)) {
    const [, servidor, ferramenta] = toolName.split('__')
    return `${servidor || '?'}: ${ferramenta || '?'}`
  }
  const { command, pattern, url, host, skill } = input
  if (typeof command === 'string') return command
  const caminho = [input.file_path, input.notebook_path, input.path].find(ehTexto)
  if (caminho) return shortPath(caminho)
  if (typeof pattern === 'string') return pattern
  if (typeof url === 'string') return lerUrl(url)?.host ?? 'url invalida'
  if (ehTexto(host)) return host
  if (ehTexto(skill)) return skill.slice(skill.lastIndexOf(':') + 1)
  return toolName
}

export type NovaLinha = Pick<LedgerEntry, 'verb' | 'target' | 'severity'> &
  Partial<Pick<LedgerEntry, 'flags' | 'downstreamOfExternal'>>

export class Ledger {
  private linhas: LedgerEntry[] = []
  /** Of the latest line. */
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
