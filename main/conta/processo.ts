// The agent's process.
import { spawn } from 'node:child_process'
import type { SpawnedProcess, SpawnOptions } from '@anthropic-ai/claude-agent-sdk'
import { cuidar } from '../processos/orfaos'
import { assertNoSecretsInArgv, killTree } from '../processos/processos'

/** For the agent library to start its program with. It hands on no errors of a process that it didn't start itself. */
export function iniciarAgente(
  { command, args, cwd, env, signal }: SpawnOptions,
  onStderr: (texto: string) => void,
): SpawnedProcess {
  assertNoSecretsInArgv(args)
  const detached = process.platform !== 'win32'
  const child = cuidar(spawn(command, args, { cwd, env, detached, windowsHide: true }))
  child.stderr.setEncoding('utf8').on('data', onStderr)
  signal.addEventListener('abort', () => killTree(child), { once: true })
  return child
}
