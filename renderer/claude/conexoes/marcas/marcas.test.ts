/*
 * Fails with the ids themselves when the catalogue has connectors that the map of marks lacks.
 */
import { expect, test } from 'vitest'
import { CATALOG } from '../../../../main/claude/conexoes/catalogo'
import { MARCAS } from './marcas'

test('every connector that Mivo offers has a mark', () => {
  expect(CATALOG.map(({ id }) => id).filter(id => !MARCAS.has(id))).toEqual([])
})
