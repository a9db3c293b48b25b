// One queue for each file: what was asked for first happens first, so an older state can never land last.
import { resolve } from 'node:path'
import { tentarJa } from './maisTarde'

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
  /** Has the write wait at most so many milliseconds from now on. */
  em: (atraso: number) => void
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
  fila.espera?.em(0)
  fila.espera = null
  return entrar(fila, passo)
}

/**
 * As `naFila`, for a step that writes the whole file: while it waits, a newer one takes its place and answers for
 * both. With `atraso` it waits that many milliseconds for newer ones, unless something else needs the file sooner.
 */
export function gravacaoNaFila(arquivo: string, passo: () => Promise<void>, atraso = 0): Promise<void> {
  const fila = filaDe(arquivo)
  fila.espera ??= novaGravacao(fila)
  fila.espera.passo = passo
  fila.espera.em(atraso)
  return fila.espera.feita
}

function novaGravacao(fila: Fila): Gravacao {
  let chegar = () => {}
  const vez = new Promise<void>(chegou => {
    chegar = chegou
  })
  let hora = Number.POSITIVE_INFINITY
  let relogio: NodeJS.Timeout | undefined
  function em(atraso: number): void {
    if (Date.now() + atraso >= hora) return
    hora = Date.now() + atraso
    clearTimeout(relogio)
    if (atraso) relogio = setTimeout(chegar, atraso)
    else chegar()
  }
  const gravacao: Gravacao = { passo: async () => {}, feita: Promise.resolve(), em }
  gravacao.feita = entrar(fila, async () => {
    await vez
    if (fila.espera === gravacao) fila.espera = null
    await gravacao.passo()
  })
  return gravacao
}

/**
 * Resolves when nothing is left to write, postponed writes included. The process must not end before that. To
 * be called once the windows have closed, as closing them still changes what is stored.
 */
export async function terminarGravacoes(): Promise<void> {
  void tentarJa()
  while (filas.size) {
    const abertas = [...filas.values()]
    for (const fila of abertas) fila.espera?.em(0)
    await Promise.all(abertas.map(fila => fila.fim))
  }
}
