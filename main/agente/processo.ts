// The agent's process. If the application is killed, a busy agent goes on working, and spending, with nobody to stop
// it. So each one is written down for as long as it runs, and the next start ends those that were left alone. Windows
// needs none of this: there the children of a process end together with it.
import { spawn } from 'node:child_process'
import { readFile, readlink } from 'node:fs/promises'
import type { SpawnedProcess, SpawnOptions } from '@anthropic-ai/claude-agent-sdk'
import { Arquivo, json } from '../disco/disco'
import { allEnded, assertNoSecretsInArgv, killGroup, killTree, runSafe, track } from '../processos/processos'

const windows = process.platform === 'win32'

interface Processo {
  /** Its parent; another one once the parent is gone. */
  pai: number
  /** When it started, and which program it is: its number may be given to others later, this isn't. */
  quem: string
}

type Agente = Processo & { pid: number }

let arquivo: Arquivo<Agente[]> | undefined

export function usarArquivoDeAgentes(caminho: string): void {
  const limpar = (lido: unknown): Agente[] =>
    Array.isArray(lido) ? lido.filter(agente => typeof agente?.quem === 'string') : []
  arquivo = new Arquivo(caminho, json(limpar))
}

/** For the agent library to start its program with. It hands on no errors of a process that it didn't start itself. */
export function iniciarAgente(
  { command, args, cwd, env, signal }: SpawnOptions,
  onStderr: (texto: string) => void,
): SpawnedProcess {
  assertNoSecretsInArgv(args)
  const child = track(spawn(command, args, { cwd, env, detached: !windows, windowsHide: true }))
  child.stderr.setEncoding('utf8').on('data', onStderr)
  signal.addEventListener('abort', () => killTree(child), { once: true })
  // The connectors that it started may still be there.
  const fim = new Promise<void>(saiu => child.once('exit', () => saiu(killTree(child))))
  if (!windows && arquivo && child.pid) void anotar(arquivo, child.pid, fim)
  return child
}

async function anotar(agentes: Arquivo<Agente[]>, pid: number, fim: Promise<void>): Promise<void> {
  const processo = await olhar(pid)
  if (!processo) return
  await agentes.mudar(atuais => [...atuais, { pid, ...processo }])
  await fim
  await agentes.mudar(atuais => atuais.filter(agente => agente.pid !== pid))
}

/** Ends the agents whose application is gone, with the commands that they are running. */
export async function encerrarOrfaos(): Promise<void> {
  const agentes = (await arquivo?.ler()) ?? []
  const findos = new Set<number>()
  for (const { pid, pai, quem } of agentes) {
    const processo = await olhar(pid)
    const vive = processo?.quem === quem
    if (vive && processo.pai === pai) continue // Another application is running, and this one is at work for it.
    if (vive) killGroup(pid)
    findos.add(pid)
  }
  if (!findos.size) return
  await allEnded()
  await arquivo?.mudar(atuais => atuais.filter(({ pid }) => !findos.has(pid)))
}

/** Null when there is no such process, or it is somebody else's. */
export const olhar = (pid: number, sistema = process.platform): Promise<Processo | null> =>
  (sistema === 'linux' ? lerProc : perguntarAoPs)(pid).catch(() => null)

async function lerProc(pid: number): Promise<Processo> {
  const [estado, programa] = await Promise.all([
    readFile(`/proc/${pid}/stat`, 'utf8'),
    readlink(`/proc/${pid}/exe`),
  ])
  // The name, in brackets, may hold anything; what follows it are fields 3 and on: state, parent, ..., 22: start.
  const campos = estado.slice(estado.lastIndexOf(')') + 2).split(' ')
  // An update may have replaced the program meanwhile.
  return { pai: Number(campos[1]), quem: `${campos[19]} ${programa.replace(/ \(deleted\)$/, '')}` }
}

async function perguntarAoPs(pid: number): Promise<Processo | null> {
  const args = ['-o', 'ppid=,lstart=,comm=', '-p', String(pid)]
  const { stdout } = await runSafe({ command: '/bin/ps', args, cwd: '/', env: {} })
  const [, pai, quem] = /^\s*(\d+)\s+(.+)/.exec(stdout) ?? []
  return quem ? { pai: Number(pai), quem } : null
}
