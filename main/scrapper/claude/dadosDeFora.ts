// Texts that strangers have written, made safe to be quoted in a question to Claude.
import { randomUUID } from 'node:crypto'
import { emUmaLinha } from '../../../shared/leitores'

/** Parts a list into batches, since one question about too many of them isn't answered well. */
export function emLotes<T>(itens: readonly T[], tamanho: number): T[][] {
  const quantos = Math.ceil(itens.length / tamanho)
  return Array.from({ length: quantos }, (_, i) => itens.slice(i * tamanho, (i + 1) * tamanho))
}

/** The mark that ends a block of data: new for each question, so that nobody can know it beforehand. */
export const novaMarca = (): string => randomUUID().slice(0, 8)

/**
 * Puts a text between tags that nothing in it can close. Just before it, a question has to say that what
 * follows is no order.
 */
export const blocoDeDados = (conteudo: string, marca: string): string =>
  `<dados_${marca}>\n${conteudo.replaceAll('<', '‹')}\n</dados_${marca}>`

/** A stranger's text as one line that ends no block, opens no code and hides nothing. */
export const desarmar = (valor: unknown, limite = 200): string =>
  emUmaLinha(
    String(valor ?? '')
      .replace(/[\r\n]+/g, ' ')
      .replace(/[\p{Cc}\p{Default_Ignorable_Code_Point}]/gu, '')
      // After the invisible letters are gone, as some may have kept backticks apart.
      .replace(/`{2,}/g, '`')
      .replaceAll('<', '‹')
      .replaceAll('>', '›'),
    limite,
  )
