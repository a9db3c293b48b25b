// Windows neither opens, moves nor deletes what another program keeps open, nor moves a folder around it, and
// virus scanners, indexers and sync clients open whatever is new for a moment. So files and folders are moved
// with `mover` and deleted with `apagarTudo`, and any other step that may meet such a program goes into
// `insistir`, which tries it again.
import { renameSync } from 'node:fs'
import fs from 'node:fs/promises'
import { setTimeout as pausa } from 'node:timers/promises'

export const codigo = (erro: unknown): string => Object(erro).code ?? ''

const PASSAGEIROS = ['EBUSY', 'EPERM', 'EACCES', 'EMFILE', 'ENFILE', 'ENOTEMPTY']

/** Whether another program has the file open. Only on Windows may a refused permission mean that. */
export const estaPreso = (erro: unknown): boolean =>
  PASSAGEIROS.includes(codigo(erro)) &&
  (process.platform === 'win32' || !['EPERM', 'EACCES'].includes(codigo(erro)))

/** How long `insistir` goes on, in milliseconds: a scanner takes seconds for a large folder. */
const paciencia = () => (process.platform === 'win32' ? 10_000 : 400)

/** How long it goes on while a person waits for the answer. */
export const poucaPaciencia = () => Math.min(paciencia(), 2_000)

const MAIOR_PAUSA_MS = 1_000

export async function insistir<T>(tentar: () => Promise<T>, pacienciaMs = paciencia()): Promise<T> {
  for (let ms = 10, esperado = 0; esperado < pacienciaMs; ms = Math.min(ms * 3, MAIOR_PAUSA_MS)) {
    try {
      return await tentar()
    } catch (erro) {
      if (!PASSAGEIROS.includes(codigo(erro))) throw erro
    }
    await pausa(ms)
    esperado += ms
  }
  return tentar()
}

/**
 * Moves a file or a folder, and answers whether it did. A file of the new name is replaced, a folder with
 * anything in it never is. `aindaVale` is asked right before each try, as another program may have written
 * there meanwhile; after a no nothing moves.
 */
export const mover = (de: string, para: string, aindaVale?: () => boolean): Promise<boolean> =>
  insistir(async () => {
    if (aindaVale && !aindaVale()) return false
    try {
      if (aindaVale) renameSync(de, para)
      else await fs.rename(de, para)
      return true
    } catch (erro) {
      if (PASSAGEIROS.includes(codigo(erro))) await abrirLugar(para)
      throw erro
    }
  })

/**
 * Windows refuses to replace a folder or a read-only file with the same error as one that is open, and no
 * waiting helps there: a folder is a failure at once, a read-only file is made writable.
 */
async function abrirLugar(caminho: string): Promise<void> {
  const la = await fs.lstat(caminho).catch(() => null)
  if (la?.isDirectory()) throw Object.assign(new Error(`já existe a pasta ${caminho}`), { code: 'EEXIST' })
  if (la?.isFile() && process.platform === 'win32') await fs.chmod(caminho, 0o666).catch(() => {})
}

/**
 * Deletes a file, or a folder with everything in it, if there is one. Node's own `maxRetries` would begin
 * anew in each folder on the way to a file that is held, and could go on for hours.
 */
export const apagarTudo = (caminho: string, pacienciaMs?: number): Promise<void> =>
  insistir(() => fs.rm(caminho, { recursive: true, force: true }), pacienciaMs)
