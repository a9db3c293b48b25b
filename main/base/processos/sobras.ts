// What a killed application has left running on Windows. There are no process groups there: each process only has the number
// of its parent, which another program may get once the parent has ended. Times tell the two apart.
import type { Anotado } from './orfaos'
import { runSafe } from './processos'
import { doSistema } from './windows'

export interface NaLista {
  pid: number
  pai: number
  /** When it started, in milliseconds since 1970. */
  inicio: number
}

/** How far the clock that dates a note may be off from the one that dates processes. */
const FOLGA_MS = 1_000
/** How long a process that only starts another one may take for it on a busy machine. */
const PRIMEIRO_FILHO_MS = 10_000

/**
 * The numbers of what a process that was noted down has left behind, itself included; null while the application that
 * started it is running.
 */
export function sobrasDe(anotado: NaLista, lista: readonly NaLista[]): number[] | null {
  if (lista.some(({ pid, inicio }) => pid === anotado.pai && inicio <= anotado.inicio)) return null
  // Since the process ended, its number may have gone through many hands. Only what began right after it is
  // surely its own.
  const daqui = ({ inicio }: NaLista) =>
    inicio >= anotado.inicio - FOLGA_MS && inicio <= anotado.inicio + PRIMEIRO_FILHO_MS
  const familia = lista.filter(um => [um.pid, um.pai].includes(anotado.pid) && daqui(um))
  // Who still runs has had its number all the time, so whoever names it as a parent and isn't older is its child.
  for (const { pid, inicio } of familia)
    familia.push(...lista.filter(um => um.pai === pid && um.inicio >= inicio && !familia.includes(um)))
  return familia.map(({ pid }) => pid)
}

const PERGUNTA =
  'Get-CimInstance Win32_Process | Where-Object CreationDate | ForEach-Object {' +
  " '{0} {1} {2}' -f $_.ProcessId, $_.ParentProcessId, ([DateTimeOffset]$_.CreationDate).ToUnixTimeMilliseconds() }"

const rodar = (programa: string, args: string[]) =>
  runSafe({ command: doSistema(programa, process.env), args, cwd: '/', env: {}, timeoutMs: 60_000 })

/** Every process of the machine, or none where PowerShell isn't allowed to tell. It takes a second or more. */
async function listar(): Promise<NaLista[]> {
  const args = ['-NoProfile', '-NonInteractive', '-Command', PERGUNTA]
  const { stdout } = await rodar('WindowsPowerShell\\v1.0\\powershell.exe', args)
  return Array.from(stdout.matchAll(/^(\d+) (\d+) (\d+)/gm), ([, pid, pai, inicio]) => ({
    pid: Number(pid),
    pai: Number(pai),
    inicio: Number(inicio),
  }))
}

/** Answers the numbers that needn't be written down any longer. */
export async function encerrarSobras(anotados: readonly Anotado[]): Promise<number[]> {
  const lista = await listar()
  if (!lista.length) return []
  const findos: number[] = []
  const sobras: number[] = []
  for (const { pid, pai, quem } of anotados) {
    const dele = sobrasDe({ pid, pai, inicio: Number(quem) }, lista)
    if (!dele) continue
    findos.push(pid)
    sobras.push(...dele)
  }
  if (sobras.length) await rodar('taskkill.exe', ['/f', ...sobras.flatMap(pid => ['/pid', String(pid)])])
  return findos
}
