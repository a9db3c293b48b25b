// The application's own folders.
import { lstat, mkdir, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { app, shell } from 'electron'

export function pastaDoApp(qual: 'dados' | 'projetos' | 'uso' | 'logs' | 'tresd'): string | null {
  // No log files are written: logs go to standard error.
  if (qual === 'logs') return null
  const dados = app.getPath('userData')
  return qual === 'dados' ? dados : join(dados, qual)
}

/** In the system's file manager. A folder that nothing was stored in yet is made first. Answers whether it opened. */
export async function abrirPastaDoApp(qual: Parameters<typeof pastaDoApp>[0]): Promise<boolean> {
  const pasta = pastaDoApp(qual)
  if (!pasta) return false
  await mkdir(pasta, { recursive: true }).catch(() => undefined)
  return (await shell.openPath(pasta)) === ''
}

/** Bytes of what lies directly in a folder, for one with few files. */
export async function pesar(pasta: string): Promise<number> {
  const nomes = await readdir(pasta).catch(() => [])
  const tamanhos = await Promise.all(
    nomes.map(nome =>
      lstat(join(pasta, nome)).then(
        ({ size }) => size,
        () => 0,
      ),
    ),
  )
  return tamanhos.reduce((soma, tamanho) => soma + tamanho, 0)
}
