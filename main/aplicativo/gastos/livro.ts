// The usage book: what every turn of the agent consumed on this machine, one line for each model, in one file a month.
// It counts only what Mivo has spent. Booking never costs the turn that it books, so nothing in here fails but the
// deletion.
import { readdir, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { emDados } from '../../base/disco/dados'
import { apagarTudo, naFila, poucaPaciencia } from '../../base/disco/disco'
import { acrescentarLinhas, esquecerLinhas, lerLinhas } from '../../base/disco/linhas'
import type { Consumo } from './custoDoTurno'

interface Procedencia {
  /** Empty for what belongs to no site. */
  projeto: string
  origem: 'chat' | 'scrapper'
  /** The agent's session, empty when unknown. */
  sessao: string
}

export interface Lancamento extends Consumo, Procedencia {
  /** UTC, as all times in the book; only the statement has local days. */
  em: string
}

export function lancamentos(
  consumos: readonly Consumo[],
  { projeto, origem, sessao }: Procedencia,
): Lancamento[] {
  const em = new Date().toISOString()
  return consumos.map(consumo => ({ ...consumo, em, projeto, origem, sessao }))
}

/** Whatever is done with the book happens in the order of asking, so what is booked after a deletion stays. */
function noLivro<T>(passo: (livro: string) => Promise<T>): Promise<T> {
  const livro = emDados('uso')
  return naFila(livro, () => passo(livro))
}

/** Books the lines of one turn, which share their time. */
export async function registrar(linhas: readonly Lancamento[]): Promise<void> {
  const [primeira] = linhas
  if (!primeira) return
  const mes = `${primeira.em.slice(0, 7)}.jsonl`
  await noLivro(livro => acrescentarLinhas(join(livro, mes), linhas, noLivro))
}

/** Fails when something of the book is left: nobody may be told that it is gone. */
export const apagar = (): Promise<void> =>
  noLivro(livro => {
    esquecerLinhas(livro)
    return apagarTudo(livro, poucaPaciencia())
  })

/** The book's size on disk. */
export const tamanhoEmBytes = (): Promise<number> =>
  noLivro(async livro => {
    const medir = (nome: string) => stat(join(livro, nome)).catch(() => ({ size: 0 }))
    const meses = await Promise.all((await readdir(livro)).map(medir))
    return meses.reduce((soma, { size }) => soma + size, 0)
  }).catch(() => 0)

const ehLancamento = (lido: unknown): lido is Lancamento => {
  const { em, projeto } = Object(lido)
  return typeof em === 'string' && typeof projeto === 'string'
}

/** Shows every line of the book as it is at this moment. */
export const percorrer = (ver: (linha: Lancamento) => void): Promise<void> =>
  noLivro(async livro => {
    const meses = (await readdir(livro)).filter(nome => nome.endsWith('.jsonl'))
    for (const mes of meses)
      for await (const lido of lerLinhas(join(livro, mes))) if (ehLancamento(lido)) ver(lido)
  }).catch(() => {})
