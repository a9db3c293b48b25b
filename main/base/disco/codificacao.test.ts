/*
 * Checks that text comes out right from latin1 bytes and from UTF-8 cut within a letter.
 */
import { expect, test } from 'vitest'
import { textoDaPagina } from './codificacao'

test.each([
  ['in an older encoding', Buffer.from('Gestão', 'latin1'), 'Gestão'],
  ['cut off within a letter', Buffer.from('Gestão').subarray(0, -2), 'Gest'],
])('reads a page %s', (_, bytes, texto) => {
  expect(textoDaPagina(bytes)).toBe(texto)
})
