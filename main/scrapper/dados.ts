// What a question to Claude carries of the outside, and what is taken out of its answer.
import { randomUUID } from 'node:crypto'
import { emUmaLinha, mapa } from '../../shared/leitores'

/** Of the outside no more goes into a question than it can answer well. */
export function emLotes<T>(itens: readonly T[], tamanho: number): T[][] {
  const quantos = Math.ceil(itens.length / tamanho)
  return Array.from({ length: quantos }, (_, i) => itens.slice(i * tamanho, (i + 1) * tamanho))
}

/** New for each question, so that nobody can know beforehand how a block ends. */
export const novaMarca = (): string => randomUUID().slice(0, 8)

/** Between tags that nothing inside can close. Whoever uses it says just before it that what follows is no order. */
export const blocoDeDados = (conteudo: string, marca: string): string =>
  `<dados_${marca}>\n${conteudo.replaceAll('<', '‹')}\n</dados_${marca}>`

/** A text of the outside as one line that ends no block, opens no code and hides nothing. */
export const desarmar = (valor: unknown, limite = 200): string =>
  emUmaLinha(
    String(valor ?? '')
      .replace(/[\r\n]+/g, ' ')
      .replace(/[\p{Cc}\p{Default_Ignorable_Code_Point}]/gu, '')
      // Only now: backticks that something invisible kept apart have come together.
      .replace(/`{2,}/g, '`')
      .replaceAll('<', '‹')
      .replaceAll('>', '›'),
    limite,
  )

/** The place in a list that an answer names, as a number or as a text; nothing for anything else. */
export const indice = (lido: unknown): number | undefined =>
  /^\d{1,6}$/.test(String(lido).trim()) ? Number(lido) : undefined

/** Where the bracket that opens here is closed; -1 if it isn't. */
function fimDoTrecho(texto: string, inicio: number, fecha: string): number {
  const abre = texto[inicio]
  let fundo = 0
  let emTexto = false
  for (let i = inicio; i < texto.length; i++) {
    const letra = texto[i]
    if (letra === '\\') i++
    else if (letra === '"') emTexto = !emTexto
    else if (emTexto) continue
    else if (letra === abre) fundo++
    else if (letra === fecha && --fundo === 0) return i
  }
  return -1
}

/** All that these brackets hold and that makes sense. */
function* trechos(texto: string, abre: string, fecha: string): Generator<unknown> {
  for (let inicio = texto.indexOf(abre); inicio >= 0; inicio = texto.indexOf(abre, inicio + 1)) {
    const fim = fimDoTrecho(texto, inicio, fecha)
    if (fim < 0) continue
    try {
      yield JSON.parse(texto.slice(inicio, fim + 1))
      inicio = fim
    } catch {
      // Words in brackets; the next ones may hold the answer.
    }
  }
}

const comRegistros = (lido: unknown) => Array.isArray(lido) && lido.some(item => mapa(item))

/** The list in an answer, or else the record, whatever is said around it. What is repeated of the question comes before it. */
export function extrairJson(resposta: string): unknown {
  const listas = [...trechos(resposta, '[', ']')]
  return listas.findLast(comRegistros) ?? listas.at(-1) ?? [...trechos(resposta, '{', '}')].at(-1)
}
