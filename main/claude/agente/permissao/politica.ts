// Every tool call of the agent, and of those that it hands work to, is judged here before it runs: allowed, refused or
// put to the person. What the model asks for may come from a page or a file that it read, so nothing is taken on trust:
// a path counts by where it really leads, a connector by the name under which it was registered.
import { readFile } from 'node:fs/promises'
import { basename, resolve } from 'node:path'
import { PASTA_NA_COPIA } from '../../../base/disco/arvore'
import { realpathOuMesmo } from '../../../base/disco/caminhos'
import { containPath } from '../../../base/security/paths'
import { comoRoda } from '../../../site/servidor/programas'
import { SERVIDOR_EMBUTIDO } from '../../conexoes/catalogo'
import { explicarRecusa, type Recusa } from './recusas'

export interface ToolCall {
  /** As the agent gives it; case matters. */
  name: string
  input: Readonly<Record<string, unknown>>
  /** The connector that the tool belongs to: another one may take a name that reads like its own. */
  servidor?: string
  /** The agent's session, whose id names the folders in which it keeps what commands printed. */
  sessao?: string
}

export interface PolicyContext {
  /** The working copy's real path. */
  realRoot: string
  /** What the person allowed until the site's runtime ends. */
  grants: Set<string>
  isSensitiveMcp: (serverId: string) => boolean
  /** Asked each time, as the person may switch one on or off meanwhile. */
  skillsDoMivo: () => ReadonlySet<string>
  /** Whether the turn under way only draws studies. */
  desenhando: () => boolean
}

export interface PolicyDecision {
  verdict: 'allow' | 'deny' | 'ask'
  ruleId: string
  reason: string
  /** For the person, who can't tell it from the reason: what the call would do, or why it is none of the site's. */
  detalhe?: string
  /** For the agent, why a call is refused and how to go on. */
  recado?: string
  /** The call's input, with the canonical path in place of the one asked for. */
  updatedInput?: Record<string, unknown>
  /** What the person may allow for the rest of the session. */
  grantKey?: string
  /** Brings something from outside the site into the conversation. */
  external?: boolean
}

export const WRITE_TOOLS: readonly string[] = ['Write', 'Edit', 'MultiEdit', 'NotebookEdit']
const READ_TOOLS = ['Read', 'Glob', 'Grep']
export const SHELL_TOOLS: readonly string[] = ['Bash', 'PowerShell']
/** "TaskStop" is the name by which newer agents call "KillShell". */
const SEM_EFEITO = ['TodoWrite', 'BashOutput', 'KillShell', 'TaskStop']
const WEB_TOOLS = ['WebFetch', 'WebSearch']

const PATH_FIELD = new Map([
  ...['Write', 'Edit', 'MultiEdit', 'Read'].map(nome => [nome, 'file_path'] as const),
  ['NotebookEdit', 'notebook_path'],
  ...['Glob', 'Grep'].map(nome => [nome, 'path'] as const),
])

const ESCRITA_FORA =
  'esse caminho fica fora da pasta deste site, entao nao da para escrever la. se o arquivo precisa existir no site, escreva dentro do projeto (public/ para arquivo servido, src/ para codigo) e siga. nao tente outro caminho para o mesmo lugar — diga a pessoa onde voce colocou.'
const SO_ESTUDOS = `este pedido só desenha estudos: escreva dentro de ${PASTA_NA_COPIA}/, e nada mais muda no site nem roda nesta máquina. ler e abrir skills continua valendo. se a pessoa quiser mudar o site, ela pede no chat depois.`
/** Who may change one page that runs here can have any program run: there is no use in asking for each. */
const PAGINAS = 'paginas'
const PAGINAS_RODAM =
  'as páginas deste site também rodam programas neste computador, enquanto ele é montado. deixar o Claude mudá-las?'

const texto = (valor: unknown) => (typeof valor === 'string' ? valor : '')

export function pathArg({ name, input }: ToolCall): { field: string; value: string } | null {
  const field = PATH_FIELD.get(name)
  const value = field && texto(input[field])
  return field && value ? { field, value } : null
}

/** What a call would put into a file. */
export const textoEscrito = ({ input }: ToolCall): string =>
  [input, ...(Array.isArray(input.edits) ? input.edits.map(Object) : [])]
    .map(({ content, new_string, new_source }) => texto(content ?? new_string ?? new_source))
    .filter(Boolean)
    .join('\n')

/** The server in "mcp__server__tool"; a name with single underscores in it is one name. */
export const mcpServerOf = (toolName: string): string | null =>
  /^mcp__([^_]+(?:_[^_]+)*)__/.exec(toolName)?.[1] ?? null

const decidir = (
  verdict: PolicyDecision['verdict'],
  ruleId: string,
  reason: string,
  mais: Partial<PolicyDecision> = {},
): PolicyDecision => ({ verdict, ruleId, reason, ...mais })

/** What a file will have in it: an edit gives only a piece, which may be harmless by itself. */
async function comoFica(call: ToolCall, arquivo: string): Promise<string> {
  const novo = textoEscrito(call)
  if (typeof call.input.content === 'string') return novo
  const antes = await readFile(arquivo, 'utf8').catch(() => '')
  const trecho = texto(call.input.old_string)
  return trecho && antes.includes(trecho) ? antes.replaceAll(trecho, () => novo) : antes + novo
}

async function julgarEscrita(
  call: ToolCall,
  { realRoot, grants, desenhando }: PolicyContext,
): Promise<PolicyDecision> {
  const path = pathArg(call)
  if (!path)
    return decidir('deny', 'fs.write.sem-caminho', 'sem caminho para validar', { recado: ESCRITA_FORA })
  const achado = await containPath({ realRoot, candidate: path.value, intent: 'write' })
  if (!achado.ok) {
    const detalhe = await explicarRecusa(realRoot, path.value, achado)
    return decidir('deny', 'fs.write.escape', achado.reason, { detalhe, recado: ESCRITA_FORA })
  }
  if (desenhando() && !achado.relative.startsWith(`${PASTA_NA_COPIA}/`)) return soEstudos(achado.relative)
  const updatedInput = { ...call.input, [path.field]: achado.canonical }
  const roda = await comoRoda(realRoot, achado.relative, await comoFica(call, achado.canonical))
  // Mivo takes a study out of the site after the turn, and leaves whatever else was put there.
  const ehEstudo = desenhando() && /^[^/]+\/[^/]+\.html$/.test(achado.relative)
  if (!roda || (roda === 'pagina' && (ehEstudo || grants.has(PAGINAS))))
    return decidir('allow', 'fs.write.ok', achado.relative, { updatedInput })
  if (roda === 'pagina') {
    const detalhe = `\n${achado.relative}\n${textoEscrito(call)}`
    return decidir('ask', 'fs.write.pagina', PAGINAS_RODAM, { grantKey: PAGINAS, detalhe, updatedInput })
  }
  const reason = `${achado.relative} — decide o que roda neste computador junto com o site`
  return decidir('ask', 'fs.write.programa', reason, { detalhe: textoEscrito(call), updatedInput })
}

/** Where a search by pattern begins. The rest of the pattern only chooses among what lies there. */
const inicioDoPadrao = (padrao: string) => padrao.replace(/(?<![^\\/])[^\\/]*[*?[{].*/s, '')

/** What a command printed is kept outside the site when there is much of it, and the agent is told to read it there. */
const ehSaidaDeComando = async ({ name, sessao }: ToolCall, caminho: string) =>
  sessao !== undefined &&
  name !== 'Glob' &&
  (await realpathOuMesmo(resolve(caminho))).split(/[\\/]/).includes(sessao)

async function julgarLeitura(call: ToolCall, { realRoot }: PolicyContext): Promise<PolicyDecision> {
  const path = pathArg(call)
  const onde = path?.value ?? realRoot
  const conter = (candidate: string) => containPath({ realRoot, candidate, intent: 'read' })
  const perguntar = async (caminho: string, recusa: Recusa) =>
    decidir('ask', 'fs.read.fora', recusa.reason, {
      detalhe: await explicarRecusa(realRoot, caminho, recusa),
    })
  const achado = await conter(onde)
  if (!achado.ok && achado.reason === 'escapes-root' && (await ehSaidaDeComando(call, onde)))
    return decidir('allow', 'fs.read.saida', basename(onde))
  if (!achado.ok) return perguntar(onde, achado)
  if (call.name === 'Glob') {
    const caminho = resolve(achado.canonical, inicioDoPadrao(texto(call.input.pattern)))
    const inicio = await conter(caminho)
    if (!inicio.ok) return perguntar(caminho, inicio)
  }
  if (!path) return decidir('allow', 'fs.read.raiz', 'cwd')
  const updatedInput = { ...call.input, [path.field]: achado.canonical }
  return decidir('allow', 'fs.read.dentro', achado.relative, { updatedInput })
}

function julgarConector(
  servidor: string,
  { name, input }: ToolCall,
  { grants, isSensitiveMcp }: PolicyContext,
): PolicyDecision {
  const detalhe = `${name.replace(/^mcp__.+?__/, '')} ${JSON.stringify(input, null, 2)}`
  if (isSensitiveMcp(servidor)) return decidir('ask', 'mcp.sensivel', servidor, { detalhe })
  const grantKey = `mcp:${servidor}`
  return grants.has(grantKey)
    ? decidir('allow', 'mcp.concedido', servidor, { external: true })
    : decidir('ask', 'mcp.primeiro-uso', servidor, { grantKey, external: true, detalhe })
}

function julgarSkill({ input }: ToolCall, { skillsDoMivo }: PolicyContext): PolicyDecision {
  const skill = texto(input.skill)
  const id = skill.slice(skill.lastIndexOf(':') + 1)
  return skillsDoMivo().has(id)
    ? decidir('allow', 'skill.ativada', id)
    : decidir('ask', 'skill.desconhecida', id || 'Skill', { external: true })
}

/** What would change the site while the agent was only asked for studies. */
const soEstudos = (oQue: string) =>
  decidir('deny', 'estudo', oQue, { detalhe: `${oQue} — este pedido só desenha estudos`, recado: SO_ESTUDOS })

export async function evaluate(call: ToolCall, context: PolicyContext): Promise<PolicyDecision> {
  const { name, input } = call
  if (WRITE_TOOLS.includes(name)) return julgarEscrita(call, context)
  if (READ_TOOLS.includes(name)) return julgarLeitura(call, context)
  const servidor = call.servidor ?? mcpServerOf(name)
  const mexe = SHELL_TOOLS.includes(name) || (servidor === SERVIDOR_EMBUTIDO && /__inserir_/.test(name))
  if (mexe && context.desenhando()) return soEstudos(texto(input.command) || name)
  if (SHELL_TOOLS.includes(name)) return decidir('ask', 'bash.any', texto(input.command))
  if (servidor) return julgarConector(servidor, call, context)
  if (name === 'Skill') return julgarSkill(call, context)
  if (SEM_EFEITO.includes(name)) return decidir('allow', 'sem-efeito', name)
  if (WEB_TOOLS.includes(name)) return decidir('allow', 'web.externo', name, { external: true })
  // The sandbox asks for each host that a running command wants to reach.
  if (name === 'SandboxNetworkAccess') return decidir('ask', 'sandbox.rede', texto(input.host) || name)
  return decidir('ask', 'default', name, { detalhe: JSON.stringify(input, null, 2) })
}
