// Two runs of the application may share their data folder. Each reads a stored file, changes it and writes it
// back, and what the other wrote in between would be lost. So a run takes a lock first. The system gives it
// to one process at a time and takes it back when that process ends, however it ends: no old lock is ever
// left behind.
import { createHash } from 'node:crypto'
import { constants } from 'node:fs'
import fs from 'node:fs/promises'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { setTimeout as pausa } from 'node:timers/promises'

type Soltar = () => Promise<unknown>

/** Linux has no files that open for one process alone, but names for sockets that end with their process. */
const tomarNome = (nome: string) =>
  new Promise<Soltar>((certo, falhou) => {
    const porta = createServer(visita => visita.destroy())
    porta.once('error', falhou)
    porta.listen(`\0${nome}`, () => certo(() => new Promise(fim => porta.close(fim))))
  })

/**
 * The flag that opens a file for one process alone, which Node doesn't name. On macOS it is O_EXLOCK, and
 * would wait for the file without O_NONBLOCK; on Windows it is libuv's own.
 */
const SOZINHO = process.platform === 'win32' ? 0x10000000 : 0x20 | constants.O_NONBLOCK

async function tomarArquivo(nome: string): Promise<Soltar> {
  const aberto = await fs.open(join(tmpdir(), nome), constants.O_RDWR | constants.O_CREAT | SOZINHO, 0o600)
  return () => aberto.close()
}

const tomar = process.platform === 'linux' ? tomarNome : tomarArquivo

const TOMADA = ['EADDRINUSE', 'EAGAIN', 'EBUSY']

/** A step takes milliseconds. One that takes longer was stopped in the middle, and mustn't stop the others as well. */
const PACIENCIA_MS = 3_000

/** The pause between two steps of one process, so that another process that waits gets its turn. */
const VEZ_DOS_OUTROS_MS = 1

/** Where the system gives no lock, a change that might meet another one is better than none. */
const SEM_TRANCA: Soltar = async () => {}

/** Takes the lock. Null when another process keeps it for too long. */
async function esperarVez(nome: string): Promise<Soltar | null> {
  const ate = Date.now() + PACIENCIA_MS
  while (Date.now() < ate) {
    try {
      return await tomar(nome)
    } catch (erro) {
      if (!TOMADA.includes((erro as NodeJS.ErrnoException).code ?? '')) return SEM_TRANCA
      await pausa(1 + Math.random() * 3)
    }
  }
  return null
}

/**
 * Runs a step that reads a file and writes what follows from it, while no other process does so. `seOcupado`
 * takes its place when another process keeps the lock for too long. By default that is the step all the same.
 */
export async function trancado<T>(
  arquivo: string,
  passo: () => Promise<T>,
  seOcupado: () => Promise<T> = passo,
): Promise<T> {
  const soltar = await esperarVez(
    `mivo-${createHash('sha256').update(resolve(arquivo)).digest('hex').slice(0, 20)}`,
  )
  try {
    return await (soltar ? passo : seOcupado)()
  } finally {
    await soltar?.()
    await pausa(VEZ_DOS_OUTROS_MS)
  }
}
