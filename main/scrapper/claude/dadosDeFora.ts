// Texts that strangers have written, made safe to be quoted in a question to Claude.
import { randomUUID } from 'node:crypto'
import { emUmaLinha } from '../../base/leitores'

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
