import { mkdir, mkdtemp, realpath, rm, symlink, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { onTestFinished } from 'vitest'

/**
 * A folder that belongs to the running test alone and is gone when it has ended. Also works in `beforeEach`.
 */
export async function pastaDoTeste(): Promise<string> {
  const pasta = await realpath(await mkdtemp(join(tmpdir(), 'mivo-')))
  onTestFinished(() => rm(pasta, { recursive: true, force: true, maxRetries: 5 }))
  return pasta
}

/** The texts of files, by their paths in a folder. */
export type Arquivos = Record<string, string>

/** Writes files into a folder, beside what it has already. */
export async function escrever(pasta: string, arquivos: Arquivos): Promise<void> {
  for (const [rel, texto] of Object.entries(arquivos)) {
    await mkdir(dirname(join(pasta, rel)), { recursive: true })
    await writeFile(join(pasta, rel), texto)
  }
}

/** A link to a file or a folder. Windows lets only developers make one, and the test goes on without it there. */
export const ligar = (alvo: string, lugar: string): Promise<void> =>
  symlink(alvo, lugar).catch(erro => {
    if (process.platform !== 'win32') throw erro
  })
