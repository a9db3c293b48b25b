// The one way to start a child process. No shell reads its arguments, it sees no environment but the one it is given, and
// it is remembered until it has closed.
import { type ChildProcessByStdio, type ChildProcessWithoutNullStreams, spawn } from 'node:child_process'
import { once } from 'node:events'
import type { Readable } from 'node:stream'
import { secretValues } from '../security/redact'
import { track } from './encerrar'
import { type Comando, comandoDoWindows } from './windows'

export interface Programa {
  command: string
  args: readonly string[]
  cwd?: string
  /** The child's whole environment: nothing of ours passes unless it is in here. */
  env: Readonly<Record<string, string | undefined>>
  /** It starts others and waits for them, as npm does. */
  intermediario?: boolean
}

export class SecretInArgvError extends Error {
  override readonly name = 'SecretInArgvError'

  constructor() {
    super('um segredo apareceu na linha de comando de um processo filho')
  }
}

/** Any program on the machine can read the command lines of the others. */
function assertNoSecretsInArgv(args: readonly string[]): void {
  if (args.some(arg => secretValues.estaEm(arg))) throw new SecretInArgvError()
}

/** Throws for a secret among the arguments, and for arguments that no program can be given. */
export function iniciar(programa: Programa, entrada: 'pipe'): ChildProcessWithoutNullStreams
export function iniciar(programa: Programa): ChildProcessByStdio<null, Readable, Readable>
export function iniciar(programa: Programa, entrada: 'pipe' | 'ignore' = 'ignore') {
  assertNoSecretsInArgv(programa.args)
  const windows = process.platform === 'win32'
  const comando: Comando = windows ? comandoDoWindows(programa) : programa
  const child = spawn(comando.command, comando.args, {
    cwd: programa.cwd,
    env: programa.env,
    // Makes it the leader of a process group. On Windows it would open a console window instead.
    detached: !windows,
    windowsHide: true,
    windowsVerbatimArguments: comando.windowsVerbatimArguments,
    stdio: [entrada, 'pipe', 'pipe'],
  })
  return track(child)
}

/**
 * Starts a program with a window of its own, which is the person's from then on: it is neither waited for nor ended with
 * the application. Fails when it can't be started.
 */
export async function entregar({ command, args, cwd, env }: Programa): Promise<void> {
  const child = spawn(command, args, { cwd, env, detached: true, stdio: 'ignore' })
  child.unref()
  await once(child, 'spawn')
}
