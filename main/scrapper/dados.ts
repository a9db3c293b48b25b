// What a question to Claude carries of the outside, and what is taken out of its answer.
import { randomUUID } from 'node:crypto'

/** New for each question, so that nobody can know beforehand how a block ends. */
export const novaMarca = (): string => randomUUID().slice(0, 8)

/** Between tags that nothing inside can close. Whoever uses it says just before it that what follows is no order. */
export const blocoDeDados = (conteudo: string, marca: string): string =>
  `<dados_${marca}>\n${conteudo.replaceAll('<', '‹')}\n</dados_${marca}>`

/** The place in a list that an answer names, as a number or as a text; nothing for anything else. */
export const indice = (lido: unknown): number | undefined =>
  /^\d{1,6}$/.test(String(lido).trim()) ? Number(lido) : undefined

/** The text from its first opening bracket to the one that closes it; nothing if none does. */
function trecho(texto: string, abre: string, fecha: string): string | undefined {
  const inicio = texto.indexOf(abre)
  if (inicio < 0) return undefined
  let fundo = 0
  let emTexto = false
  for (let i = inicio; i < texto.length; i++) {
    const letra = texto[i]
    if (letra === '\\') i++
    else if (letra === '"') emTexto = !emTexto
    else if (emTexto) continue
    else if (letra === abre) fundo++
    else if (letra === fecha && --fundo === 0) return texto.slice(inicio, i + 1)
  }
  return undefined
}

/** The list or the record in an answer, whatever was said around it. */
export function extrairJson(resposta: string): unknown {
  const semCercas = resposta.replace(/```(?:json)?([\s\S]*?)```/gi, '$1')
  const json = trecho(semCercas, '[', ']') ?? trecho(semCercas, '{', '}')
  try {
    return json === undefined ? undefined : JSON.parse(json)
  } catch {
    return undefined
  }
}
