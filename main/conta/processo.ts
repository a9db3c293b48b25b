// The agent's process.
import type { SpawnedProcess, SpawnOptions } from '@anthropic-ai/claude-agent-sdk'
import { killTree } from '../processos/encerrar'
import { iniciar } from '../processos/iniciar'
import { cuidar } from '../processos/orfaos'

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
