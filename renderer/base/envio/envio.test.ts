/*
 * Checks the refusals that need only a file's name, type and size, with undefined for a file that
 * may go on to be read.
 */
import { expect, test } from 'vitest'
import { recusaDe } from './envio'

// Exactly 14,000,000 bytes still pass. An empty type is made up for by a HEIC name, but not for a
// folder.
test.each([
  ['IMG_2041.JPG', 'image/jpeg', 14_000_000, 'image/*', undefined],
  ['IMG_2041.JPG', 'image/jpeg', 14_000_001, 'image/*', 'arquivo acima de 14 MB'],
  ['vazia.png', 'image/png', 0, 'image/*', 'arquivo vazio'],
  ['IMG_2042.HEIC', '', 1, 'image/*', undefined],
  ['contrato.PDF', 'application/pdf', 1, 'image/*', '.pdf não é um tipo aceito'],
  ['uma pasta', '', 4_096, 'image/*', 'sem extensão não é um tipo aceito'],
  ['contrato.PDF', 'application/pdf', 1, '.csv,.pdf', undefined],
])('%s of type "%s" with %i bytes, where %s goes: %s', (name, type, size, aceita, recusa) => {
  expect(recusaDe({ name, type, size }, aceita)).toBe(recusa)
})
