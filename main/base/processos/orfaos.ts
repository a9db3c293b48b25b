// Children that run for long are written down for as long as they do. If the application is killed, a busy
// agent goes on working, and spending, and a site's server keeps its port, with nobody to stop them: the next
// start ends those that were left alone. On Windows the children of a process end together with it, and only
// what these have started is left.
import type { ChildProcess } from 'node:child_process'
import { readFile, readlink } from 'node:fs/promises'
import { emDados } from '../disco/dados'
import { Arquivo, json } from '../disco/disco'
import { allEnded, killGroup, killTree } from './encerrar'
import { runSafe } from './processos'
import { encerrarSobras } from './sobras'

interface Processo {
  /** Its parent; another one once the parent is gone. */
  pai: number
  /** When it started, and which program it is: the number may go to another process later, this doesn't. */
  quem: string
}

export type Anotado = Processo & { pid: number }

const FORMATO = json<Anotado[]>(lido =>
  Array.isArray(lido) ? lido.filter(anotado => typeof anotado?.quem === 'string') : [],
)

const anotacoes = () => new Arquivo(emDados('processos'), FORMATO)

/** Writes down a child that runs for long, if the disk lets it. What the child has started ends with it. */
export function cuidar<C extends ChildProcess>(child: C): C {
  child.once('exit', () => killTree(child))
  void anotar(child).catch(() => {})
  return child
}

async function anotar(child: ChildProcess): Promise<void> {
  const { pid } = child
  if (!pid) return
  const arquivo = anotacoes()
  const fim = new Promise(saiu => child.once('exit', saiu))
  // Windows takes long to tell of a process, and of this one we know all: it's our child, and has just
  // started.
  const processo =
    process.platform === 'win32' ? { pai: process.pid, quem: String(Date.now()) } : await olhar(pid)
  if (!processo) return
  await arquivo.mudar(atuais => [...atuais, { pid, ...processo }])
  await fim
  await arquivo.mudar(atuais => atuais.filter(anotado => anotado.pid !== pid))
}

/** Ends what was left by an application that is gone, with everything that it has started. */
export async function encerrarOrfaos(): Promise<void> {
  const arquivo = anotacoes()
  const anotados = await arquivo.ler()
  if (!anotados.length) return
  const findos = await (process.platform === 'win32' ? encerrarSobras : encerrarGrupos)(anotados)
  if (findos.length) await arquivo.mudar(atuais => atuais.filter(({ pid }) => !findos.includes(pid)))
}

/** Answers the numbers that needn't be written down any longer. */
async function encerrarGrupos(anotados: readonly Anotado[]): Promise<number[]> {
  const findos: number[] = []
  for (const { pid, pai, quem } of anotados) {
    const processo = await olhar(pid)
    const vive = processo?.quem === quem
    if (vive && processo.pai === pai) continue // Another application is running, and this one is at work for it.
    if (vive) killGroup(pid)
    findos.push(pid)
  }
  await allEnded()
  return findos
}

/** Null when there is no such process, or it is somebody else's. */
export const olhar = (pid: number): Promise<Processo | null> =>
  (process.platform === 'linux' ? lerProc : perguntarAoPs)(pid).catch(() => null)

async function lerProc(pid: number): Promise<Processo> {
  const [estado, programa] = await Promise.all([
    readFile(`/proc/${pid}/stat`, 'utf8'),
    readlink(`/proc/${pid}/exe`),
  ])
  // The name, in brackets, may hold anything; what follows it are fields 3 and on: state, parent, ..., 22: start.
  const campos = estado.slice(estado.lastIndexOf(')') + 2).split(' ')
  // Linux marks a program that an update has replaced meanwhile.
  return { pai: Number(campos[1]), quem: `${campos[19]} ${programa.replace(/ \(deleted\)$/, '')}` }
}

async function perguntarAoPs(pid: number): Promise<Processo | null> {
  // A program may change the name that `comm` gives; npm does.
  const args = ['-o', 'ppid=,lstart=,ucomm=', '-p', String(pid)]
  const { stdout } = await runSafe({ command: '/bin/ps', args, cwd: '/', env: {} })
  const [, pai, quem] = /^\s*(\d+)\s+(.+)/.exec(stdout) ?? []
  return quem ? { pai: Number(pai), quem } : null
}
