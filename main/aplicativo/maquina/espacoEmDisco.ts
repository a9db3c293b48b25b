// How much of the disk the application's folders take. The packages of a few sites are hundreds of thousands of files, so
// a thread of its own counts them: neither the window nor other work with files waits for it.
import { Worker } from 'node:worker_threads'
import type { PesoDaPasta } from '../../../shared/registros/aplicacao'
import { pastaDeDados } from '../../base/disco/dados'
import { emComum } from '../../base/processos/vagas'

const PESADAS = ['uso', 'projetos', 'mercado', 'catalogo', 'biblioteca', 'scrapper', 'logos', 'heros']

/** How often what has been counted so far is told. */
const INTERVALO_MS = 250

type Tarefa = { dados: string; pastas: readonly string[]; intervalo: number }

/** The thread gets only the text of this function, which therefore uses nothing from outside it. */
function contar(): void {
  const { lstatSync, readdirSync } = process.getBuiltinModule('node:fs')
  const { parentPort, workerData } = process.getBuiltinModule('node:worker_threads')
  const { dados, pastas, intervalo } = workerData as Tarefa
  // Electron would show an .asar file as a folder.
  process.noAsar = true

  const listar = (pasta: string) => {
    try {
      return readdirSync(pasta, { withFileTypes: true })
    } catch {
      return []
    }
  }
  /** Files with several names, such as those that snapshots of a site share, count once. */
  const vistos = new Set<number>()
  const tamanho = (arquivo: string) => {
    try {
      const { size, nlink, ino } = lstatSync(arquivo)
      if (nlink > 1 && vistos.has(ino)) return 0
      if (nlink > 1) vistos.add(ino)
      return size
    } catch {
      return 0
    }
  }

  const pesos = pastas.map(pasta => ({ pasta, bytes: 0 }))
  let contado = performance.now()
  for (const peso of pesos) {
    const pendentes = [`${dados}/${peso.pasta}`]
    for (let aqui = pendentes.pop(); aqui !== undefined; aqui = pendentes.pop()) {
      for (const entrada of listar(aqui)) {
        const caminho = `${aqui}/${entrada.name}`
        if (entrada.isDirectory()) pendentes.push(caminho)
        else if (!entrada.isSymbolicLink()) peso.bytes += tamanho(caminho)
      }
      if (performance.now() - contado < intervalo) continue
      contado = performance.now()
      parentPort!.postMessage(pesos)
    }
  }
  parentPort!.postMessage(pesos)
}

type Ouvinte = (ateAgora: PesoDaPasta[]) => void

const pesar = (ouvinte: Ouvinte): Promise<PesoDaPasta[]> =>
  new Promise((pronto, falhou) => {
    let pesos: PesoDaPasta[] = []
    const workerData: Tarefa = { dados: pastaDeDados(), pastas: PESADAS, intervalo: INTERVALO_MS }
    new Worker(`(${contar})()`, { eval: true, workerData })
      .on('message', (contados: PesoDaPasta[]) => {
        pesos = contados.filter(({ bytes }) => bytes > 0).sort((a, b) => b.bytes - a.bytes)
        ouvinte(pesos)
      })
      .once('error', falhou)
      .once('exit', () => pronto(pesos))
  })

const juntos = emComum<PesoDaPasta[]>()

/**
 * Bytes of everything under each folder that holds any, the largest first. Links count nothing, and neither does what can't
 * be read. Whoever asks while a count is on gets the answer of that one.
 */
export const pesarPastas = (ouvinte: Ouvinte): Promise<PesoDaPasta[]> =>
  juntos('pastas', () => pesar(ouvinte))
