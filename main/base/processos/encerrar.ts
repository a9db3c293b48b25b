// How a child ends together with everything that it has started, so that nothing outlives the application.
// On Linux and macOS it leads a process group, which is asked to end and, when it doesn't, made to. Windows has no way to
// ask: there taskkill ends all that hangs below a process, for as long as that one lives.
import { type ChildProcess, spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { setTimeout as pausa } from 'node:timers/promises'
import { doSistema } from './windows'

/** How long what was asked to end may take before it is ended by force. */
export const PRAZO_PARA_SAIR_MS = 2_000

const filhos = new Set<ChildProcess>()
/** The numbers of what was told to end and may still run, each with the end of the wait for it. */
const saindo = new Map<number, Promise<void>>()

/** What was ended by force on Windows, which knows no signals: it leaves with a code as if by itself. */
const derrubados = new WeakSet<ChildProcess>()
export const foiDerrubado = (child: ChildProcess): boolean => derrubados.has(child)

const vive = (child: ChildProcess) => child.exitCode === null && child.signalCode === null

/** Remembers a child until it has closed. */
export function track<C extends ChildProcess>(child: C): C {
  filhos.add(child)
  child.once('close', () => filhos.delete(child))
  // An error also tells of a signal that couldn't be sent, and then the child lives on.
  child.on('error', () => child.pid === undefined && filhos.delete(child))
  return child
}

function esperarPor(numero: number, fim: () => Promise<void>): void {
  if (!saindo.has(numero))
    saindo.set(
      numero,
      fim().finally(() => saindo.delete(numero)),
    )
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
  esperarPor(grupo, () => insistir(grupo))
  return true
}

/** Ends processes on Windows, with all below them. It may get stuck, hence the timeout. */
const taskkill = (...numeros: number[]) =>
  [
    doSistema('taskkill.exe', process.env),
    ['/f', '/t', ...numeros.flatMap(numero => ['/pid', String(numero)])],
    { windowsHide: true, stdio: 'ignore', timeout: 5_000 },
  ] as const

async function derrubar(child: ChildProcess, numero: number): Promise<void> {
  await once(spawn(...taskkill(numero)), 'exit').catch(() => {})
  // In case taskkill has failed. On a child that is gone this has no effect.
  child.kill('SIGKILL')
}

export function killTree(child: ChildProcess): void {
  const { pid } = child
  if (pid === undefined) return
  if (process.platform === 'win32') {
    // Once the child has exited, its number may soon be another program's, and no longer leads to what the
    // child has started.
    if (!vive(child)) return
    derrubados.add(child)
    esperarPor(pid, () => derrubar(child, pid))
    return
  }
  // Of a child that has closed nothing is left, and its id may belong to another program by now.
  if (!vive(child) && !filhos.has(child)) return
  if (!killGroup(pid)) child.kill('SIGKILL')
}

export function killAll(): void {
  for (const child of [...filhos]) {
    killTree(child)
    filhos.delete(child)
  }
}

/** Resolves when nothing is left of what was told to end. */
export async function allEnded(): Promise<void> {
  while (saindo.size) await Promise.all(saindo.values())
}

// Once the main process is gone nobody can insist any more: what hasn't ended by now is ended by force.
process.on('exit', () => {
  if (process.platform === 'win32') {
    // Synchronous, as taskkill itself would end with us.
    const vivos = [...filhos].flatMap(child => (child.pid && vive(child) ? child.pid : []))
    const numeros = [...saindo.keys(), ...vivos]
    if (numeros.length) spawnSync(...taskkill(...numeros))
    return
  }
  killAll()
  for (const grupo of saindo.keys()) sinalizar(grupo, 'SIGKILL')
})
