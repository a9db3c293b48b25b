// One queue for each file: what was asked for first happens first, so an older state can never land last.
import { resolve } from 'node:path'

interface Fila {
  caminho: string
  /** Steps asked for and not yet done. */
  passos: number
  /** Settles, never with an error, when all of them are done. */
  fim: Promise<void>
  /** The whole-file write at the end of the queue, as long as it hasn't begun. */
  espera: Gravacao | null
}

interface Gravacao {
  passo: () => Promise<void>
  feita: Promise<void>
  /** Ends the wait of a postponed write. */
  ja: () => void
}

const filas = new Map<string, Fila>()

function filaDe(arquivo: string): Fila {
  const caminho = resolve(arquivo)
  const fila = filas.get(caminho) ?? { caminho, passos: 0, fim: Promise.resolve(), espera: null }
  filas.set(caminho, fila)
  return fila
}

function entrar<T>(fila: Fila, passo: () => Promise<T>): Promise<T> {
  const sair = () => {
    fila.passos -= 1
    if (fila.passos === 0) filas.delete(fila.caminho)
  }
  fila.passos += 1
  const feito = fila.fim.then(passo)
  fila.fim = feito.then(sair, sair)
  return feito
}

/**
 * Runs a step once everything asked of this file before is done: a read, an append, a read together with the write
 * that follows from it. The step must not wait for another step of the same file.
 */
export function naFila<T>(arquivo: string, passo: () => Promise<T>): Promise<T> {
  const fila = filaDe(arquivo)
  fila.espera?.ja()
  fila.espera = null
  return entrar(fila, passo)
}

/**
 * As `naFila`, for a step that writes the whole file: while it waits, a newer one takes its place and answers for
 * both. With `atraso` it waits that many milliseconds for newer ones, unless something else needs the file sooner.
 */
export function gravacaoNaFila(arquivo: string, passo: () => Promise<void>, atraso = 0): Promise<void> {
  const fila = filaDe(arquivo)
  fila.espera ??= novaGravacao(fila, atraso)
  fila.espera.passo = passo
  if (!atraso) fila.espera.ja()
  return fila.espera.feita
}

function novaGravacao(fila: Fila, atraso: number): Gravacao {
  let ja = () => {}
  const vez = new Promise<void>(chegou => {
    const relogio = setTimeout(chegou, atraso)
    ja = () => {
      clearTimeout(relogio)
      chegou()
    }
  })
  const gravacao: Gravacao = { passo: async () => {}, feita: Promise.resolve(), ja }
  gravacao.feita = entrar(fila, async () => {
    await vez
    if (fila.espera === gravacao) fila.espera = null
    await gravacao.passo()
  })
  return gravacao
}

/**
 * Resolves when nothing is left to write, postponed writes included. The process must not end before it, nor may it
 * be asked before the windows have closed: closing them still changes what is stored.
 */
export async function terminarGravacoes(): Promise<void> {
  while (filas.size) {
    const abertas = [...filas.values()]
    for (const fila of abertas) fila.espera?.ja()
    await Promise.all(abertas.map(fila => fila.fim))
  }
}
