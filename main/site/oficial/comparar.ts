// Comparing thousands of files without holding the rest of the application up: several at a time, a piece of each.
import { type FileHandle, open } from 'node:fs/promises'

const JUNTOS = 8
const PEDACO = 256 * 1024

/**
 * Whether a step answers true for any of the items. None is begun after the first that does, or that fails, and those
 * already begun have ended when this ends.
 */
export async function algum<T>(itens: readonly T[], passo: (item: T) => Promise<boolean>): Promise<boolean> {
  const fila = itens.values()
  const falhas: unknown[] = []
  let achou = false
  const trabalhar = async () => {
    for (const item of fila) {
      if (achou || falhas.length) return
      try {
        if (await passo(item)) achou = true
      } catch (erro) {
        falhas.push(erro)
      }
    }
  }
  await Promise.all(Array.from({ length: JUNTOS }, trabalhar))
  if (falhas.length) throw falhas[0]
  return achou
}

async function difere(a: FileHandle, b: FileHandle): Promise<boolean> {
  const [{ size }, outro] = await Promise.all([a.stat(), b.stat()])
  if (size !== outro.size) return true
  const pedaco = Math.min(size, PEDACO)
  const [um, dois] = [Buffer.allocUnsafe(pedaco), Buffer.allocUnsafe(pedaco)]
  for (let lidos = 0; lidos < size; ) {
    const [{ bytesRead }, par] = await Promise.all([
      a.read(um, 0, pedaco, lidos),
      b.read(dois, 0, pedaco, lidos),
    ])
    // A file that ends early is being written.
    if (bytesRead === 0 || bytesRead !== par.bytesRead) return true
    if (um.compare(dois, 0, bytesRead, 0, bytesRead) !== 0) return true
    lidos += bytesRead
  }
  return false
}

/** Whether two files differ. One that can't be read counts as different. */
export async function mudou(de: string, para: string): Promise<boolean> {
  const abertos: FileHandle[] = []
  try {
    for (const caminho of [de, para]) abertos.push(await open(caminho))
    return await difere(abertos[0]!, abertos[1]!)
  } catch {
    return true
  } finally {
    for (const aberto of abertos) await aberto.close()
  }
}
