// The application's own folders.
import { mkdir } from 'node:fs/promises'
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
