import { lstat } from 'node:fs/promises'
import { andar } from '../../base/disco/arvore'

/** How often each site has changed since the application started, by working copy. */
const vezes = new Map<string, number>()

/** To be called after every change of a site's files that Mivo makes, or lets somebody make. */
export const anotarMudanca = (realRoot: string): void => void vezes.set(realRoot, mudancasEm(realRoot) + 1)

export const mudancasEm = (realRoot: string): number => vezes.get(realRoot) ?? 0

/** Commands in each site's folder: how many are running, and how many have ended. */
const comandos = new Map<string, { abertos: number; feitos: number }>()

/**
 * To be called when a command begins in a site's folder. Which files it changes, if any, nobody tells. To be called when it has
 * ended: what this answers.
 */
export function anotarComando(realRoot: string): () => void {
  const dele = comandos.get(realRoot) ?? { abertos: 0, feitos: 0 }
  comandos.set(realRoot, dele)
  dele.abertos += 1
  return () => {
    dele.abertos -= 1
    dele.feitos += 1
  }
}

/** How many commands have ended in a site's folder; null while one is running. */
export const comandosEm = (realRoot: string): number | null => {
  const { abertos, feitos } = comandos.get(realRoot) ?? { abertos: 0, feitos: 0 }
  return abertos ? null : feitos
}

/** What whoever reads a site's files for longer than a step may take compares before and after. */
export interface Versao {
  mudancas: number
  /** Null while a command may be running. */
  comandos: number | null
}

/** The files of a folder with their sizes and times: another answer later means that somebody has written there. */
export async function marcasDe(raiz: string, pular: ReadonlySet<string>): Promise<string> {
  const marcas: string[] = []
  for await (const { rel, caminho, tipo } of andar(raiz, { pular })) {
    if (tipo !== 'arquivo') continue
    const { size, mtimeMs } = await lstat(caminho).catch(() => ({ size: 0, mtimeMs: 0 }))
    marcas.push(`${rel}|${size}|${mtimeMs}`)
  }
  return marcas.sort().join('\n')
}
