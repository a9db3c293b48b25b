// Small programs of the desktop that do for us what only it can: ask for a folder, show a notice, keep a key. They
// get their arguments as they are, never through a command shell, and none outlives the application.
import { type ChildProcessWithoutNullStreams, spawn } from 'node:child_process'
import { accessSync, constants, statSync } from 'node:fs'
import { delimiter, isAbsolute, join } from 'node:path'

const running = new Set<ChildProcessWithoutNullStreams>()

process.on('exit', () => {
  for (const program of running) end(program)
})

/** Where a program is installed, or nothing. */
export function findProgram(name: string): string | undefined {
  // A relative folder is whichever one we were started in, and anybody may have left a program there.
  const folders = (process.env.PATH ?? '').split(delimiter).filter(folder => isAbsolute(folder))
  return folders.map(folder => join(folder, name)).find(canRun)
}

function canRun(path: string): boolean {
  try {
    accessSync(path, constants.X_OK)
    return statSync(path).isFile()
  } catch {
    return false
  }
}

/** Starts a program that goes on talking until it is ended. */
export function start(name: string, args: readonly string[]): ChildProcessWithoutNullStreams {
  const program = spawn(name, args, {
    // A group of its own, so that whatever it starts can be ended along with it.
    detached: process.platform !== 'win32',
    env: {
      // Without any locale, titles with accents are refused.
      LANG: 'C.UTF-8',
      // Where no session bus is running, a program would start one and leave it behind unless it's told the place.
      DBUS_SESSION_BUS_ADDRESS: `unix:path=${process.env.XDG_RUNTIME_DIR ?? `/run/user/${process.getuid?.()}`}/bus`,
      ...process.env,
    },
  })
  running.add(program)
  program.once('close', () => running.delete(program))
  // The program may end without reading what it was sent.
  program.stdin.on('error', () => {})
  return program
}

export function end(program: ChildProcessWithoutNullStreams, signal: NodeJS.Signals = 'SIGKILL'): void {
  if (program.pid === undefined) return
  try {
    process.kill(process.platform === 'win32' ? program.pid : -program.pid, signal)
  } catch {
    // The program had ended already.
  }
}

export interface Outcome {
  /** Null when it was ended from outside. */
  code: number | null
  stdout: string
  stderr: string
}

interface Limits {
  input?: string
  /** Ends the program, by `endWith` where it needs to tidy up. */
  signal?: AbortSignal
  endWith?: NodeJS.Signals
}

/** Runs a program to its end. Rejects only when it can't be started. */
export function run(
  name: string,
  args: readonly string[],
  { input = '', signal, endWith }: Limits = {},
): Promise<Outcome> {
  return new Promise((resolve, reject) => {
    signal?.throwIfAborted()
    const program = start(name, args)
    const stop = () => end(program, endWith)
    signal?.addEventListener('abort', stop, { once: true })
    const outcome: Outcome = { code: null, stdout: '', stderr: '' }
    for (const stream of ['stdout', 'stderr'] as const)
      program[stream].setEncoding('utf8').on('data', text => {
        outcome[stream] += text
      })
    program.once('error', reject)
    program.once('close', code => {
      signal?.removeEventListener('abort', stop)
      resolve({ ...outcome, code })
    })
    program.stdin.end(input)
  })
}
