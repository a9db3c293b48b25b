// A file is written under another name first. When the application is killed in the middle, that one stays, and it may be as large
// as all that a store holds.
import { randomUUID } from 'node:crypto'
import fs from 'node:fs/promises'
import { join } from 'node:path'
import { codigo } from './insistir'

/** Where to write what is to become the given file. The name tells who writes there. */
export const provisorio = (arquivo: string): string => `${arquivo}.tmp-${process.pid}-${randomUUID()}`

const PROVISORIO = /\.tmp-(?:(\d+)-)?[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}$/
/** After so long nobody writes there any more, whoever it was: an earlier Mivo didn't tell. */
const SEM_DONO_MS = 60 * 60_000

function vive(pid: number): boolean {
  try {
    return process.kill(pid, 0)
  } catch (erro) {
    return codigo(erro) === 'EPERM'
  }
}

function ehResto(pid: number, mtimeMs: number): boolean {
  const idade = Date.now() - mtimeMs
  // In a container, each run may get the same number.
  if (pid === process.pid) return idade > process.uptime() * 1_000
  return pid ? !vive(pid) : idade > SEM_DONO_MS
}

const limpas = new Set<string>()

/** Deletes what earlier runs have left in a folder; only the first call for it does. Never fails. */
export async function limparProvisorios(pasta: string): Promise<void> {
  if (limpas.has(pasta)) return
  limpas.add(pasta)
  for (const nome of await fs.readdir(pasta).catch(() => [])) {
    const [achado, pid] = PROVISORIO.exec(nome) ?? []
    if (!achado) continue
    const caminho = join(pasta, nome)
    const { mtimeMs } = await fs.stat(caminho).catch(() => ({ mtimeMs: Date.now() }))
    if (ehResto(Number(pid ?? 0), mtimeMs)) await fs.rm(caminho, { force: true }).catch(() => {})
  }
}
