// Windows neither opens, moves nor deletes what another program keeps open, nor moves a folder around it, and virus
// scanners, indexers and sync clients open whatever is new. That passes. So whoever moves a file or a folder, or deletes a
// folder, does it with `mover` and `apagarTudo`, and wraps what else may meet them in `insistir`.
import { renameSync } from 'node:fs'
import fs from 'node:fs/promises'
import { setTimeout as pausa } from 'node:timers/promises'

export const codigo = (erro: unknown) => (erro as NodeJS.ErrnoException).code ?? ''

const PASSAGEIROS = ['EBUSY', 'EPERM', 'EACCES', 'EMFILE', 'ENFILE', 'ENOTEMPTY']

/** Whether another program has the file. Elsewhere than on Windows, one that may not be read now may never be. */
export const estaPreso = (erro: unknown): boolean =>
  PASSAGEIROS.includes(codigo(erro)) &&
  (process.platform === 'win32' || !['EPERM', 'EACCES'].includes(codigo(erro)))

/** How long it goes on, in milliseconds: a scanner takes seconds for a large folder. */
const paciencia = () => (process.platform === 'win32' ? 10_000 : 400)

/** The same while a person waits for the answer. */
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
 * A file that has the new name is replaced, a folder with anything in it never is. `aindaVale` is asked right before that, at
 * each try, as another program may have written there meanwhile; after a no nothing moves. Answers whether it has.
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

/** What Windows also refuses, with the same words: to replace a folder, or a file that may only be read. */
async function abrirLugar(caminho: string): Promise<void> {
  const la = await fs.lstat(caminho).catch(() => null)
  if (la?.isDirectory()) throw Object.assign(new Error(`já existe a pasta ${caminho}`), { code: 'EEXIST' })
  if (la?.isFile() && process.platform === 'win32') await fs.chmod(caminho, 0o666).catch(() => {})
}

/**
 * A file, or a folder with everything in it; nothing when there is none. The system's own `maxRetries` would begin anew in
 * each folder on the way to a file that is held, and could go on for hours.
 */
export const apagarTudo = (caminho: string, pacienciaMs?: number): Promise<void> =>
  insistir(() => fs.rm(caminho, { recursive: true, force: true }), pacienciaMs)
