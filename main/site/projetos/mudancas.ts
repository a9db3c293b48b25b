// What tells that a site's files have changed, or may have: steps and commands are counted, and files have sizes and times.
import { lstat } from 'node:fs/promises'
import { andar } from '../../base/disco/arvore'

/** What whoever reads a site's files for longer than a step may take compares before and after. */
export interface Versao {
  mudancas: number
  /** How many commands have ended in the site's folder; null while one may be running. */
  comandos: number | null
}

/** What has happened in each site since the application started, by working copy. */
const contagens = new Map<string, { mudancas: number; abertos: number; feitos: number }>()

function contagemDe(realRoot: string) {
  const contagem = contagens.get(realRoot) ?? { mudancas: 0, abertos: 0, feitos: 0 }
  contagens.set(realRoot, contagem)
  return contagem
}

/** To be called after every change of a site's files that Mivo makes, or lets somebody make. */
export function anotarMudanca(realRoot: string): void {
  contagemDe(realRoot).mudancas += 1
}

/**
 * To be called when a command begins in a site's folder. Which files it changes, if any, nobody tells. To be called when it has
 * ended: what this answers.
 */
export function anotarComando(realRoot: string): () => void {
  const contagem = contagemDe(realRoot)
  contagem.abertos += 1
  return () => {
    contagem.abertos -= 1
    contagem.feitos += 1
  }
}

export function versaoDe(realRoot: string): Versao {
  const { mudancas, abertos, feitos } = contagemDe(realRoot)
  return { mudancas, comandos: abertos ? null : feitos }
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
