// The application's own folders: which of them the person may open, and how much of the disk each one takes.
import { lstat, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { app } from 'electron'
import type { PesoDaPasta } from '../../shared/registros/aplicacao'

const PESADAS = ['uso', 'projetos', 'mercado', 'catalogo', 'biblioteca', 'scrapper', 'logos', 'heros']

/** Files asked for their size at the same time, for each folder being measured. */
const DE_CADA_VEZ = 32

export function pastaDoApp(qual: 'dados' | 'projetos' | 'uso' | 'logs'): string | null {
  // No log files are written: logs go to standard error.
  if (qual === 'logs') return null
  const dados = app.getPath('userData')
  return qual === 'dados' ? dados : join(dados, qual)
}

const tamanho = (arquivo: string) =>
  lstat(arquivo).then(
    ({ size }) => size,
    () => 0,
  )

/** Bytes of everything under a folder. Links count nothing, and neither does what can't be read. */
export async function pesar(pasta: string): Promise<number> {
  let total = 0
  const pendentes = [pasta]
  for (let atual = pendentes.pop(); atual !== undefined; atual = pendentes.pop()) {
    const aqui = atual
    const entradas = await readdir(aqui, { withFileTypes: true }).catch(() => [])
    const arquivos: string[] = []
    for (const entrada of entradas) {
      if (entrada.isDirectory()) pendentes.push(join(aqui, entrada.name))
      else if (!entrada.isSymbolicLink()) arquivos.push(join(aqui, entrada.name))
    }
    for (let i = 0; i < arquivos.length; i += DE_CADA_VEZ) {
      const tamanhos = await Promise.all(arquivos.slice(i, i + DE_CADA_VEZ).map(tamanho))
      for (const bytes of tamanhos) total += bytes
    }
  }
  return total
}

export async function pesarPastas(): Promise<PesoDaPasta[]> {
  const dados = app.getPath('userData')
  const pesos = await Promise.all(
    PESADAS.map(async pasta => ({ pasta, bytes: await pesar(join(dados, pasta)) })),
  )
  return pesos.filter(({ bytes }) => bytes > 0).sort((a, b) => b.bytes - a.bytes)
}
