// Claude's program: where it lies on this machine, and how it is started. It comes with the agent library, in a package of
// its own for each system and processor, which an installation may leave out.
import { existsSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { Options, SpawnedProcess, SpawnOptions } from '@anthropic-ai/claude-agent-sdk'
import { killTree } from '../../base/processos/encerrar'
import { iniciar } from '../../base/processos/iniciar'
import { cuidar } from '../../base/processos/orfaos'

const daqui = createRequire(import.meta.url)
const PACOTE = `@anthropic-ai/claude-agent-sdk-${process.platform}-${process.arch}`
const PROGRAMA = process.platform === 'win32' ? 'claude.exe' : 'claude'

export class ClaudeBinaryNotFoundError extends Error {
  override readonly name = 'ClaudeBinaryNotFoundError'

  constructor(detalhe: string) {
    super(`binário do Claude não encontrado: ${detalhe}`)
  }
}

/** Answers the full path, or fails with `ClaudeBinaryNotFoundError`. */
export function resolveClaudeBinary(resolver: (modulo: string) => string = daqui.resolve): string {
  let manifesto: string
  try {
    manifesto = resolver(`${PACOTE}/package.json`)
  } catch {
    throw new ClaudeBinaryNotFoundError(`pacote ${PACOTE} ausente — reinstale sem --omit=optional`)
  }
  const executavel = join(dirname(manifesto), PROGRAMA)
  if (!existsSync(executavel)) throw new ClaudeBinaryNotFoundError(executavel)
  return executavel
}

/** As `resolveClaudeBinary`, but null when the program is missing. */
export function acharClaude(): string | null {
  try {
    return resolveClaudeBinary()
  } catch {
    return null
  }
}

/**
 * Given to the agent library, which starts its program through this. It hands on no error output of a process that it didn't
 * start itself, so `onStderr` gets that.
 */
export function iniciarAgente(
  { signal, ...programa }: SpawnOptions,
  onStderr: (texto: string) => void,
): SpawnedProcess {
  const child = cuidar(iniciar(programa, 'pipe'))
  child.stderr.setEncoding('utf8').on('data', onStderr)
  signal.addEventListener('abort', () => killTree(child), { once: true })
  return child
}

/** Where an agent runs that has no site, its program and all that it sees of the environment. */
export interface ForaDosSites {
  claudeBinary: string
  env: Record<string, string>
  cwd: string
}

/**
 * Options for an agent without a site. It reads nobody's rules, starts no connector, takes each text as it is, and leaves no
 * conversation behind.
 */
export const foraDosSites = ({ claudeBinary, env, cwd }: ForaDosSites) =>
  ({
    cwd,
    env,
    pathToClaudeCodeExecutable: claudeBinary,
    spawnClaudeCodeProcess: opcoes => iniciarAgente(opcoes, () => {}),
    settingSources: [],
    strictMcpConfig: true,
    verbatimPrompts: true,
    persistSession: false,
  }) satisfies Options
