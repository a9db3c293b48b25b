import { realpath } from 'node:fs/promises'
import { homedir } from 'node:os'
import { basename, dirname, join } from 'node:path'
import { existe } from '../../base/disco/caminhos'
import { nodeEmbarcado } from '../../base/processos/embarcados'
import { minimalBase } from '../../base/processos/env'
import { runSafe } from '../../base/processos/processos'
import { localizar } from './localizar'

export interface NodeRuntime {
  nodePath: string
  /** npm's command-line script, run as node's first argument. */
  npmCliPath: string
}

/** What npm itself says when it reaches nobody. A package's own script may miss something else, such as a database. */
export const SEM_REDE =
  /^npm (?:error|ERR!) code (?:ENOTFOUND|EAI_AGAIN|ETIMEDOUT|ECONNREFUSED|ECONNRESET|ENETUNREACH)/m

/** Where npm lies beside a node: in a packaged build, on Windows, elsewhere, and in a few hand-made installations. */
const NPM_AO_LADO = ['npm-runtime/npm', 'node_modules/npm', '../lib/node_modules/npm', '../node_modules/npm']

async function acharNpm(pasta: string): Promise<string | null> {
  for (const npm of NPM_AO_LADO) {
    const lugar = join(pasta, npm, 'bin', 'npm-cli.js')
    if (await existe(lugar)) return lugar
  }
  // Linux distributions keep npm in a place of their own, to which the command beside node leads.
  const comando = await realpath(join(pasta, 'npm')).catch(() => '')
  return basename(comando) === 'npm-cli.js' ? comando : null
}

async function comNpm(nodePath: string | null): Promise<NodeRuntime | null> {
  const npmCliPath = nodePath && (await acharNpm(dirname(nodePath)))
  return npmCliPath ? { nodePath, npmCliPath } : null
}

/** How long a terminal may take to answer: its start-up files may do anything, even ask the person something. */
const PRAZO_DO_TERMINAL_MS = 10_000

/**
 * nvm, fnm, mise and the like put node on the path in terminals alone, which a program opened from the macOS desktop
 * doesn't learn of. What they put there may be a stand-in, so node itself is asked where it lies.
 */
async function nodeDoTerminal(): Promise<string | null> {
  const env = minimalBase()
  const { stdout } = await runSafe({
    command: env.SHELL ?? '/bin/zsh',
    args: ['-ilc', 'node -p process.execPath'],
    cwd: homedir(),
    env,
    timeoutMs: PRAZO_DO_TERMINAL_MS,
  })
  // The start-up files may have something to say as well.
  return stdout.split('\n').findLast(linha => /^\/.+\/node$/.test(linha)) ?? null
}

async function procurar(): Promise<NodeRuntime | null> {
  const node = await comNpm(nodeEmbarcado() ?? (await localizar('node')))
  return node ?? (process.platform === 'darwin' ? comNpm(await nodeDoTerminal()) : null)
}

let runtime: Promise<NodeRuntime | null> | undefined

/** The node that runs builds, dev servers and connectors, looked for once in a run, with npm; null without either. */
export const findNodeRuntime = (): Promise<NodeRuntime | null> => (runtime ??= procurar())
