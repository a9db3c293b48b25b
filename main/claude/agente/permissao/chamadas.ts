// A tool call in words for the person: what the agent does, and to what.
import type { LedgerVerb } from '../../../../shared/registros/agente'
import { lerUrl } from '../../../base/security/windows/enderecos'
import { SUFIXO_COPIA } from '../../../site/projetos/pastas'
import { nomeDaConexao } from '../../conexoes/catalogo'
import { nomeDaSkill } from '../../skills/embutidas'

/** A tool without a line here "rodou". */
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

/** What a tool call is about, in the words of its own input. */
export function describeTarget(toolName: string, input: Readonly<Record<string, unknown>>): string {
  // A connector takes any field that the model adds, also one that reads like a command.
  if (ehConector(toolName)) {
    const [, servidor, ferramenta] = toolName.split('__')
    return `${nomeDaConexao(servidor || '?')}: ${ferramenta || '?'}`
  }
  const { command, pattern, url, host, skill } = input
  if (typeof command === 'string') return command
  const caminho = [input.file_path, input.notebook_path, input.path].find(ehTexto)
  if (caminho) return shortPath(caminho)
  if (typeof pattern === 'string') return pattern
  if (typeof url === 'string') return lerUrl(url)?.host ?? 'url inválida'
  if (ehTexto(host)) return host
  if (ehTexto(skill)) return nomeDaSkill(skill.slice(skill.lastIndexOf(':') + 1))
  return toolName
}
