// What Claude answers in JSON, out of whatever it says around it.
import { mapa } from '../../../shared/leitores'

/** The place in a list that an answer names, as a number or as a text; undefined for anything else. */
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

/** Every value in JSON that stands between such brackets. */
function* trechos(texto: string, abre: string, fecha: string): Generator<unknown> {
  for (let inicio = texto.indexOf(abre); inicio >= 0; inicio = texto.indexOf(abre, inicio + 1)) {
    const fim = fimDoTrecho(texto, inicio, fecha)
    if (fim < 0) continue
    try {
      yield JSON.parse(texto.slice(inicio, fim + 1))
      inicio = fim
    } catch {
      // These brackets hold words; the next ones may hold the answer.
    }
  }
}

const comRegistros = (lido: unknown) => Array.isArray(lido) && lido.some(item => mapa(item))

/**
 * The last list in an answer, or else the last record. Before it Claude may have repeated parts of the
 * question.
 */
export function extrairJson(resposta: string): unknown {
  const listas = [...trechos(resposta, '[', ']')]
  return listas.findLast(comRegistros) ?? listas.at(-1) ?? [...trechos(resposta, '{', '}')].at(-1)
}
