// Runs a program and answers with what it said. Whatever differs from system to system is decided once for
// all children: how they start in `iniciar.ts`, how they end in `encerrar.ts`, what becomes of them when the
// application is killed in `orfaos.ts`, and what they see of the environment in `env.ts`. Programs are found
// by `aplicativo/maquina/`.
import type { ChildProcessByStdio } from 'node:child_process'
import type { Readable, Writable } from 'node:stream'
import { foiDerrubado, killTree, PRAZO_PARA_SAIR_MS } from './encerrar'
import { iniciar, type Programa, SecretInArgvError } from './iniciar'

export interface RunSafeOptions extends Programa {
  cwd: string
  /** What it reads from its standard input, which is empty otherwise. */
  entrada?: Uint8Array
  timeoutMs?: number
  /** Characters of output to keep, both streams together. */
  maxOutputBytes?: number
  /** Keep as many of the last characters of each stream instead, for what tells at its end how it went. */
  ultimos?: number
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

/** How long output is still awaited from descendants that hold the pipes of a child that has exited. */
const ESPERA_DOS_CANOS_MS = 1_000

/** Fails only with `SecretInArgvError`, before anything is started; whatever else goes wrong is in the result. */
export async function runSafe(options: RunSafeOptions): Promise<RunSafeResult> {
  const { timeoutMs = 120_000, maxOutputBytes = 2 * 1024 * 1024, ultimos, entrada } = options
  const resultado: RunSafeResult = { code: null, stdout: '', stderr: '', timedOut: false, truncated: false }
  let child: ChildProcessByStdio<Writable | null, Readable, Readable>
  try {
    child = entrada ? iniciar(options, 'pipe') : iniciar(options)
  } catch (erro) {
    if (erro instanceof SecretInArgvError) throw erro
    return resultado // Arguments that no program can be given: too long, or with a NUL in them.
  }

  // The program may end before it has read all of its input.
  child.stdin?.on('error', () => {}).end(entrada)

  let guardados = 0
  for (const canal of ['stdout', 'stderr'] as const) {
    // Letters of several bytes may be cut between two pieces: the stream's decoder puts them together again.
    child[canal].setEncoding('utf8').on('data', (pedaco: string) => {
      if (ultimos) resultado[canal] = (resultado[canal] + pedaco).slice(-ultimos)
      else if (guardados >= maxOutputBytes) resultado.truncated = true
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
  if (foiDerrubado(child)) resultado.code = null
  return { ...resultado } // A copy: a descendant that still holds the pipes may go on writing.
}
