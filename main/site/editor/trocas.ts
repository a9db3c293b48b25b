// An edit as the stretches of a text that it replaces. The agent may have changed the same file since the person saw it:
// then the edit is taken over to where its place is by now, or refused when that very place has changed.
import type { Resultado } from '../../../shared/registros/resultado'
import type { Trecho } from './leitura'

export interface Troca extends Trecho {
  readonly texto: string
}

/** The replacements of an edit, from the first place to the last, or why it can't be made. */
export type Edicao = Resultado<{ trocas: Troca[] }>

export const trocar = (...trocas: Troca[]): Extract<Edicao, { ok: true }> => ({
  ok: true,
  trocas: trocas.sort((a, b) => a.inicio - b.inicio),
})

/** Of an element that is replaced whole, what should change inside goes with it. */
export function aplicar(texto: string, trocas: readonly Troca[]): string {
  let [novo, fim] = ['', 0]
  for (const troca of trocas) {
    if (troca.inicio < fim) continue
    novo += texto.slice(fim, troca.inicio) + troca.texto
    fim = troca.fim
  }
  return novo + texto.slice(fim)
}

/** What a text ends its lines with. */
export const quebraDe = (texto: string): string => /\r?\n/.exec(texto)?.[0] ?? '\n'

/** How much of what surrounds an edit has to be the same for its place to be known again. */
const ENTORNO = 80

/**
 * Takes the replacements from the places that they have in one text to those in its later version. Null when the text has
 * changed there or right beside it, or nobody can tell where these places are by now.
 */
export function levar(trocas: Troca[], de: string, para: string): Troca[] | null {
  if (de === para || !trocas.length) return trocas
  const passo = passoDe({ inicio: trocas[0]!.inicio, fim: trocas.at(-1)!.fim }, de, para)
  return passo === null
    ? null
    : trocas.map(({ inicio, fim, texto }) => ({ inicio: inicio + passo, fim: fim + passo, texto }))
}

function passoDe({ inicio, fim }: Trecho, de: string, para: string): number | null {
  const menor = Math.min(de.length, para.length)
  let comeco = 0
  while (comeco < menor && de[comeco] === para[comeco]) comeco++
  let resto = 0
  while (resto < menor && de.at(-1 - resto) === para.at(-1 - resto)) resto++
  // The equal beginning and the equal end overlap where something has been repeated, or one of several equal things is
  // gone: it may be any of them.
  if (fim < Math.min(comeco, menor - resto)) return 0
  if (inicio > de.length - Math.min(resto, menor - comeco)) return para.length - de.length

  // More than one place has changed, and that of the edit may lie between them.
  const antes = Math.max(0, inicio - ENTORNO)
  const entorno = de.slice(antes, fim + ENTORNO)
  const lugar = lugarUnico(entorno, para)
  return lugar !== null && lugarUnico(entorno, de) !== null ? lugar - antes : null
}

function lugarUnico(trecho: string, texto: string): number | null {
  const lugar = texto.indexOf(trecho)
  return lugar >= 0 && lugar === texto.lastIndexOf(trecho) ? lugar : null
}
