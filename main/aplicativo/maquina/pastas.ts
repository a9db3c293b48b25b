// The application's own folders, and those of the person.
import { mkdir } from 'node:fs/promises'
import { homedir } from 'node:os'
import { app, shell } from 'electron'
import { emDados, pastaDeDados } from '../../base/disco/dados'

const DA_PESSOA = ['desktop', 'documents', 'downloads', 'music', 'pictures', 'videos'] as const

/** Where people keep everything they have, whatever it is called on this machine and wherever it was moved. */
export function pastasDaPessoa(): string[] {
  const conhecidas = DA_PESSOA.flatMap(qual => {
    try {
      return [app.getPath(qual)]
    } catch {
      return [] // Electron fails for a folder that the system can't find.
    }
  })
  return [homedir(), ...conhecidas]
}

export function pastaDoApp(qual: 'dados' | 'projetos' | 'uso' | 'logs' | 'tresd'): string | null {
  // No log files are written: logs go to standard error.
  if (qual === 'logs') return null
  return qual === 'dados' ? pastaDeDados() : emDados(qual)
}

/** Opens a folder in the system's file manager, if need be a new one. Answers whether it opened. */
export async function abrirPastaDoApp(qual: Parameters<typeof pastaDoApp>[0]): Promise<boolean> {
  const pasta = pastaDoApp(qual)
  if (!pasta) return false
  await mkdir(pasta, { recursive: true }).catch(() => undefined)
  return (await shell.openPath(pasta)) === ''
}
