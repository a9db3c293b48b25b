// What every query of the agent is started with. The options decide what it sees and may use, and one wrong value is
// enough for a tool to run without the person's word: hence the check at the end of each build.
import { join } from 'node:path'
import type { CanUseTool, McpServerConfig, Options, Settings } from '@anthropic-ai/claude-agent-sdk'
import type { Forca } from '../../../../shared/forca'
import { estaEm } from '../../../base/disco/caminhos'
import { VETADAS } from '../../conexoes/catalogo'

export interface EntradasDasOpcoes {
  /** The working copy. */
  realRoot: string
  /** The folder made by `montarVitrine`. */
  vitrine: string
  /** All that the agent sees of the environment. */
  env: Record<string, string>
  claudeBinary: string
  spawn: NonNullable<Options['spawnClaudeCodeProcess']>
  systemPrompt: string
  hooks: NonNullable<Options['hooks']>
  canUseTool: CanUseTool
  mcpServers: Record<string, McpServerConfig>
  /** What is left to spend; null without a cap. */
  budgetUsd: number | null
  /** Null for the default model. */
  model: string | null
  forca: Forca
  /** The conversation to go on with. */
  retomar: string | null
}

export const SETTINGS: Settings = {
  // What a site's skills and sub-agents could run by merely being opened. Our own hooks aren't meant here.
  disableAllHooks: true,
  disableSkillShellExecution: true,
  // Tools from elsewhere: the person's account, other sessions.
  disableClaudeAiConnectors: true,
  syncClaudeAiSkills: false,
  syncClaudeAiPlugins: false,
  crossSessionInbound: 'refuse',
  // A memory of its own, which the person would neither see nor be able to edit.
  autoMemoryEnabled: false,
  // By default, whatever has rested for a month is deleted: a site's conversation, and those the person has elsewhere.
  cleanupPeriodDays: 3650,
  // Texts for programmers, paid for in every round.
  disableBundledSkills: true,
  skillOverrides: { 'plugin-authoring': 'off', doctor: 'off' },
  includeGitInstructions: false,
  attribution: false,
  env: {
    DISABLE_TELEMETRY: '1',
    DISABLE_ERROR_REPORTING: '1',
    // A turn ends when its work has ended: a sub-agent left behind would answer in a turn nobody asked for.
    CLAUDE_CODE_DISABLE_BACKGROUND_TASKS: '1',
    // Without this there is no "TodoWrite".
    CLAUDE_CODE_ENABLE_TASKS: '0',
    // An "@" and a path in the text of a skill would put that file into the conversation, past the gate.
    CLAUDE_CODE_DISABLE_FILE_MENTIONS: '1',
    // Turns that a file of the site asks for.
    CLAUDE_CODE_DISABLE_CRON: '1',
    // A connector that doesn't start holds up the first answer for as long, in milliseconds.
    MCP_TIMEOUT: '10000',
  },
}

/** A pattern that fits every path but one. What has a meaning in patterns stands for any character there. */
const tudoMenos = (caminho: string) => `!${caminho.replaceAll('\\', '/').replace(/[()[\]{}*+@!$^|,]/g, '?')}`

/** Bash comes to Windows only with git. The agent's program offers one of both there, whichever it finds. */
const comPowerShell = (ferramentas: readonly string[]) =>
  ferramentas.flatMap(nome => (nome === 'Bash' ? ['Bash', 'PowerShell'] : nome))

export function buildOptions(entradas: EntradasDasOpcoes): Options {
  const { budgetUsd, model, forca, retomar } = entradas
  const comSkills = forca.ferramentas.includes('Skill')
  const options: Options = {
    cwd: entradas.realRoot,
    additionalDirectories: [],
    settingSources: comSkills ? ['project'] : [],
    projectConfigRoot: entradas.vitrine,
    // The site's own rules are read, those of the folders above it aren't.
    settings: { ...SETTINGS, claudeMdExcludes: [tudoMenos(join(entradas.realRoot, 'CLAUDE.md'))] },
    settingsDelivery: 'initialize',
    permissionMode: 'default',
    tools: process.platform === 'win32' ? comPowerShell(forca.ferramentas) : [...forca.ferramentas],
    skills: comSkills ? 'all' : [],
    disallowedTools: [...VETADAS, ...(forca.subagentes ? [] : ['Task', 'Agent'])],
    allowedTools: [],
    hooks: entradas.hooks,
    canUseTool: entradas.canUseTool,
    env: entradas.env,
    pathToClaudeCodeExecutable: entradas.claudeBinary,
    spawnClaudeCodeProcess: entradas.spawn,
    // A resumed conversation would keep the instructions that it began with, whatever the person has changed since.
    systemPrompt: { type: 'custom', prompt: entradas.systemPrompt, snapshot: false },
    // Otherwise "@" and a path in a message put that file into it, past the gate.
    verbatimPrompts: true,
    includePartialMessages: true,
    mcpServers: entradas.mcpServers,
    strictMcpConfig: true,
    sandbox: {
      enabled: true,
      failIfUnavailable: false,
      autoAllowBashIfSandboxed: false,
      // Windows has none yet, and this alone would keep PowerShell, unlike Bash, from running anything.
      allowUnsandboxedCommands: process.platform === 'win32',
    },
    effort: forca.esforco,
    // Without one, the model is asked for a title after every turn.
    title: 'Mivo',
    ...(budgetUsd !== null && { maxBudgetUsd: budgetUsd }),
    ...(model !== null && { model }),
    ...(retomar !== null && { resume: retomar }),
  }
  assertHardened(options)
  return options
}

export class OptionsAssertionError extends Error {
  override readonly name = 'OptionsAssertionError'
}

const ligadas = ({ skills }: Options) => skills === 'all' || Boolean(skills?.length)
const oferecida = ({ tools }: Options) => Array.isArray(tools) && tools.includes('Skill')
const leOProjeto = ({ settingSources }: Options) => Boolean(settingSources?.includes('project'))

/** Each rule answers what is wrong, or nothing. */
const REGRAS: readonly ((options: Options) => string | false)[] = [
  o => Boolean(o.allowedTools?.length) && 'allowedTools deixaria ferramentas passarem sem perguntar à pessoa',
  o =>
    o.permissionMode !== 'default' &&
    `o modo de permissão tem de ser "default", e veio "${o.permissionMode}"`,
  o =>
    (!o.settingSources || o.settingSources.some(fonte => fonte !== 'project')) &&
    'settingSources só pode ser vazio ou ["project"]',
  o =>
    oferecida(o) !== ligadas(o) &&
    `a ferramenta Skill e as skills andam juntas (ferramenta: ${oferecida(o)}, skills: ${ligadas(o)})`,
  o =>
    oferecida(o) && !leOProjeto(o) && 'sem "project" em settingSources as skills do site não são encontradas',
  o => o.skills === undefined && 'skills precisa ser dito, mesmo vazio',
  o =>
    o.sandbox?.enabled === true &&
    o.sandbox.autoAllowBashIfSandboxed !== false &&
    'o sandbox aprovaria comandos sozinho',
  o => o.strictMcpConfig !== true && 'servidores MCP do site começariam sozinhos',
  o => o.verbatimPrompts !== true && 'um "@caminho" na mensagem leria arquivos sem passar pelo portão',
  o =>
    (typeof o.settings !== 'object' ||
      !o.settings.disableAllHooks ||
      !o.settings.disableSkillShellExecution) &&
    'hooks e skills do site rodariam comandos sozinhos',
  o =>
    leOProjeto(o) &&
    (!o.projectConfigRoot || estaEm(o.projectConfigRoot, o.cwd ?? '')) &&
    'os ajustes do agente sairiam da pasta do próprio site',
]

/** Throws at the first rule that the options break. */
export function assertHardened(options: Options): void {
  for (const regra of REGRAS) {
    const erro = regra(options)
    if (erro) throw new OptionsAssertionError(erro)
  }
}
