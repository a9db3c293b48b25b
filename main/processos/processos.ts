// The one way to start and stop child processes. Every child is started without a shell and leads a process group of
// its own, so that it can be ended together with everything it started; and every child is remembered until it has
// closed, so that none outlives the application.
import { type ChildProcess, spawn } from 'node:child_process'
import { setTimeout as pausa } from 'node:timers/promises'
import { secretValues } from '../security/redact'
import { type Comando, comandoDoWindows, doSistema } from './windows'

export interface RunSafeOptions {
  command: string
  args: readonly string[]
  cwd: string
  /** The child's whole environment: nothing of ours passes unless it is in here. */
  env: Readonly<Record<string, string>>
  timeoutMs?: number
  /** Characters of output to keep, both streams together. */
  maxOutputBytes?: number
  /** Ends the child, with everything it started, before its time. */
  signal?: AbortSignal
}

export interface RunSafeResult {
  /** Null when the program couldn't be started or was ended by a signal. */
  code: number | null
  stdout: string
  stderr: string
  timedOut: boolean
  /** Output was dropped at the cap. */
  truncated: boolean
}

/** How long a group that was asked to end may take before it is ended by force. */
const PRAZO_PARA_SAIR_MS = 2_000
/** How long output is still awaited from descendants that hold the pipes of a child that has exited. */
const ESPERA_DOS_CANOS_MS = 1_000

const windows = process.platform === 'win32'

export class SecretInArgvError extends Error {
  override readonly name = 'SecretInArgvError'

  constructor() {
    super('um segredo apareceu na linha de comando de um processo filho')
  }
}

/** Any program on the machine can read the command lines of the others. */
export function assertNoSecretsInArgv(args: readonly string[]): void {
  if (args.some(arg => secretValues.ordenados.some(valor => arg.includes(valor))))
    throw new SecretInArgvError()
}

const filhos = new Set<ChildProcess>()
/** Groups that were asked to end and may still have members, each with the end of the wait for it. */
const saindo = new Map<number, Promise<void>>()

export function track<C extends ChildProcess>(child: C): C {
  filhos.add(child)
  child.once('close', () => filhos.delete(child))
  // The same event also tells of a signal that couldn't be sent, and then the child lives on.
  child.on('error', () => child.pid === undefined && filhos.delete(child))
  return child
}

function sinalizar(grupo: number, sinal: NodeJS.Signals | 0): boolean {
  try {
    return process.kill(-grupo, sinal)
  } catch {
    return false
  }
}

async function insistir(grupo: number): Promise<void> {
  const fim = performance.now() + PRAZO_PARA_SAIR_MS
  // Looked at often, so that the id of a group that is gone isn't kept until it may belong to another.
  do {
    await pausa(50)
    if (!sinalizar(grupo, 0)) return
  } while (performance.now() < fim)
  sinalizar(grupo, 'SIGKILL')
}

/** Asks a process group to end, and insists. False when there is no such group. */
export function killGroup(grupo: number): boolean {
  if (!sinalizar(grupo, 'SIGTERM')) return false
  if (!saindo.has(grupo))
    saindo.set(
      grupo,
      insistir(grupo).finally(() => saindo.delete(grupo)),
    )
  return true
}

/** Resolves when nothing is left of the groups that were asked to end. */
export async function allEnded(): Promise<void> {
  while (saindo.size) await Promise.all(saindo.values())
}

export function killTree(child: ChildProcess): void {
  const { pid } = child
  const saiu = child.exitCode !== null || child.signalCode !== null
  // Of a child that has closed nothing is left, and its id may belong to another program by now.
  if (pid === undefined || (saiu && !filhos.has(child))) return
  if (windows) {
    const taskkill = doSistema('taskkill.exe', process.env)
    spawn(taskkill, ['/pid', String(pid), '/f', '/t'], { windowsHide: true, stdio: 'ignore' })
      .on('error', () => child.kill('SIGKILL'))
      .unref()
  } else if (!killGroup(pid)) child.kill('SIGKILL')
}

export function killAll(): void {
  for (const child of [...filhos]) {
    killTree(child)
    filhos.delete(child)
  }
}

// Once the main process is gone nobody can insist any more: what hasn't ended by now is ended by force.
process.on('exit', () => {
  killAll()
  for (const grupo of saindo.keys()) sinalizar(grupo, 'SIGKILL')
})

function iniciar({ cwd, env, ...pedido }: RunSafeOptions) {
  const comando: Comando = windows ? comandoDoWindows(pedido.command, pedido.args, env) : pedido
  return spawn(comando.command, comando.args, {
    cwd,
    env,
    detached: !windows,
    windowsHide: true,
    windowsVerbatimArguments: comando.windowsVerbatimArguments,
    stdio: ['ignore', 'pipe', 'pipe'],
  })
}

/** Fails only with `SecretInArgvError`, before anything is started; whatever else goes wrong is in the result. */
export async function runSafe(options: RunSafeOptions): Promise<RunSafeResult> {
  const { timeoutMs = 120_000, maxOutputBytes = 2 * 1024 * 1024 } = options
  assertNoSecretsInArgv(options.args)

  const resultado: RunSafeResult = { code: null, stdout: '', stderr: '', timedOut: false, truncated: false }
  let child: ReturnType<typeof iniciar>
  try {
    child = track(iniciar(options))
  } catch {
    return resultado // Arguments that no program can be given: too long, or with a NUL in them.
  }

  let guardados = 0
  for (const canal of ['stdout', 'stderr'] as const) {
    // Letters of several bytes may be cut between two pieces: the stream's decoder puts them together again.
    child[canal].setEncoding('utf8').on('data', (pedaco: string) => {
      if (guardados >= maxOutputBytes) resultado.truncated = true
      else {
        resultado[canal] += pedaco
        guardados += pedaco.length
      }
    })
  }

  options.signal?.addEventListener('abort', () => killTree(child), { once: true })
  if (options.signal?.aborted) killTree(child)

  const prazos: NodeJS.Timeout[] = []
  resultado.code = await new Promise<number | null>(terminar => {
    const desistir = (ms: number, code: number | null) => {
      // Timers come before pending reads: one more turn lets in what already lies in the pipes.
      prazos.push(setTimeout(() => setImmediate(terminar, code), ms))
    }
    child.on('error', () => child.pid === undefined && terminar(null))
    child.once('exit', code => {
      prazos.forEach(clearTimeout)
      desistir(ESPERA_DOS_CANOS_MS, code)
    })
    child.once('close', terminar)
    prazos.push(
      setTimeout(() => {
        resultado.timedOut = true
        killTree(child)
        desistir(PRAZO_PARA_SAIR_MS + ESPERA_DOS_CANOS_MS, null)
      }, timeoutMs),
    )
  })
  prazos.forEach(clearTimeout)
  return { ...resultado } // A copy: a descendant that still holds the pipes may go on writing.
}
