// An edit as the stretches of a text that it replaces. The agent may have changed the same file since the person saw it:
// then the edit is taken over to where its place is by now, or refused when that very place has changed.
import type { Resultado } from '../../shared/registros/resultado'
import type { Trecho } from './leitura'

export interface Troca extends Trecho {
  readonly texto: string
}

/** What an edit replaces, from the first place to the last, or why it doesn't. */
export type Edicao = Resultado<{ trocas: Troca[] }>

export const trocar = (...trocas: Troca[]): Edicao => ({
  ok: true,
  trocas: trocas.sort((a, b) => a.inicio - b.inicio),
})

export function aplicar(texto: string, trocas: readonly Troca[]): string {
  let [novo, fim] = ['', 0]
  for (const troca of trocas) {
    novo += texto.slice(fim, troca.inicio) + troca.texto
    fim = troca.fim
  }
  return novo + texto.slice(fim)
}

/** Null when the text has changed at one of the places, or right beside it. */
export function levar(trocas: Troca[], de: string, para: string): Troca[] | null {
  if (de === para) return trocas
  const menor = Math.min(de.length, para.length)
  let inicio = 0
  while (inicio < menor && de[inicio] === para[inicio]) inicio++
  let resto = 0
  while (resto < menor - inicio && de.at(-1 - resto) === para.at(-1 - resto)) resto++
  const fim = de.length - resto
  if (trocas.some(troca => troca.inicio <= fim && troca.fim >= inicio)) return null
  const passo = para.length - de.length
  return trocas.map(troca =>
    troca.fim < inicio ? troca : { ...troca, inicio: troca.inicio + passo, fim: troca.fim + passo },
  )
}
