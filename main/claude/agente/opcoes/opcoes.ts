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
  // A site's skills and sub-agents may bring hooks, which run commands as soon as one is opened. Our own, given with the
  // options, still run.
  disableAllHooks: true,
  disableSkillShellExecution: true,
  // Tools and messages from the person's account or from other sessions have no place in a site.
  disableClaudeAiConnectors: true,
  syncClaudeAiSkills: false,
  syncClaudeAiPlugins: false,
  crossSessionInbound: 'refuse',
  // The agent would keep a memory of its own, which the person would neither see nor be able to edit.
  autoMemoryEnabled: false,
  // By default, the agent's program deletes each conversation that has rested for a month, even those that the person has
  // elsewhere.
  cleanupPeriodDays: 3650,
  // Texts for programmers, which would be paid for in every round.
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
    // A file of the site could otherwise have turns begin by the clock.
    CLAUDE_CODE_DISABLE_CRON: '1',
    // How long, in milliseconds, a connector that doesn't start may hold up the first answer.
    MCP_TIMEOUT: '10000',
  },
}

/** A pattern that fits every path but this one. Characters with a meaning in patterns become "?", which fits any character. */
const tudoMenos = (caminho: string) => `!${caminho.replaceAll('\\', '/').replace(/[()[\]{}*+@!$^|,]/g, '?')}`

/** On Windows there is Bash only where git is installed. The agent's program offers either that or PowerShell. */
const comPowerShell = (ferramentas: readonly string[]) =>
  ferramentas.flatMap(nome => (nome === 'Bash' ? ['Bash', 'PowerShell'] : nome))

export function buildOptions(entradas: EntradasDasOpcoes): Options {
  const { budgetUsd, model, forca, retomar } = entradas
  const npm = entradas.env.NPM_CONFIG_PREFIX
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
    // Without this, "@" and a path in a message would put that file into it, past the gate.
    verbatimPrompts: true,
    includePartialMessages: true,
    mcpServers: entradas.mcpServers,
    strictMcpConfig: true,
    sandbox: {
      enabled: true,
      failIfUnavailable: false,
      autoAllowBashIfSandboxed: false,
      // Windows has no sandbox yet, and without this PowerShell, unlike Bash, could run nothing there.
      allowUnsandboxedCommands: process.platform === 'win32',
      // Where npm puts what it installs for all sites.
      ...(npm && { filesystem: { allowWrite: [npm] } }),
    },
    effort: forca.esforco,
    // Without a title of ours, the model is asked for one after every turn.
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
