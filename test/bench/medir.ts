// What the measurements have in common.
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** How long a step takes, in milliseconds. */
export async function medir(passo: () => Promise<unknown>): Promise<number> {
  const inicio = performance.now()
  await passo()
  return performance.now() - inicio
}

/** Gives `passo` a folder that goes when it has ended. */
export async function emPasta<T>(passo: (pasta: string) => Promise<T>): Promise<T> {
  const pasta = await mkdtemp(join(tmpdir(), 'mivo-bench-'))
  // The threads that do the work keep no process from ending.
  const acordado = setInterval(() => {}, 1_000)
  try {
    return await passo(pasta)
  } finally {
    clearInterval(acordado)
    await rm(pasta, { recursive: true, force: true, maxRetries: 5 })
  }
}
