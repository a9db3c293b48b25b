// The agent's process.
import type { Options, SpawnedProcess, SpawnOptions } from '@anthropic-ai/claude-agent-sdk'
import { killTree } from '../../base/processos/encerrar'
import { iniciar } from '../../base/processos/iniciar'
import { cuidar } from '../../base/processos/orfaos'

/** For the agent library to start its program with. It hands on no errors of a process that it didn't start itself. */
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

/** It reads nobody's rules, starts no connector, takes each text as it is, and leaves no conversation behind. */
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
