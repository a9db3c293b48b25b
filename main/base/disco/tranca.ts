// Two runs of the application may share their data folder. Each reads a stored file, changes it and writes it back, and
// what the other wrote in between would be lost, so only one of them does so at a time. The system keeps this right and
// takes it back when a process ends, however it ends: nothing is left behind that would have to be found out of date.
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

/** macOS calls this flag O_EXLOCK and would wait for the file; on Windows it is libuv's own. Node names neither. */
const SOZINHO = process.platform === 'win32' ? 0x10000000 : 0x20 | constants.O_NONBLOCK

async function tomarArquivo(nome: string): Promise<Soltar> {
  const aberto = await fs.open(join(tmpdir(), nome), constants.O_RDWR | constants.O_CREAT | SOZINHO, 0o600)
  return () => aberto.close()
}

const tomar = process.platform === 'linux' ? tomarNome : tomarArquivo

const TOMADA = ['EADDRINUSE', 'EAGAIN', 'EBUSY']

/** A step takes milliseconds. One that takes longer was stopped in the middle, and mustn't stop the others as well. */
const PACIENCIA_MS = 3_000

/** Between two steps of one process, in which another that waits gets its turn. */
const VEZ_DOS_OUTROS_MS = 1

/** Where the system gives no lock, a change that might meet another one is better than none. */
const SEM_TRANCA: Soltar = async () => {}

/** Null when another process keeps it. */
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
 * Runs a step that reads a file and writes what follows from it, while no other process does so. When one doesn't come to
 * its end, `seOcupado` is done: the step all the same, unless it takes long and mustn't ever meet another.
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
