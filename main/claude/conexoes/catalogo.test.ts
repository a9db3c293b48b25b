/*
 * Checks rules of the hand-written catalogue that the types can't express: unique ids, pinned
 * versions, https addresses and which connectors are sensitive.
 */
import { expect, test } from 'vitest'
import { ID_CURTO } from '../../../shared/esquemas/base'
import { CATALOG, isSensitive } from './catalogo'

test('every connector has an id of its own, an exact version and, if it is hosted, an address that is safe', () => {
  expect(new Set(CATALOG.map(({ id }) => id)).size).toBe(CATALOG.length)
  for (const { id, pkg, args } of CATALOG) {
    expect(id).toMatch(ID_CURTO)
    expect(pkg).toMatch(/^(@[a-z\d-]+\/)?[a-z\d-]+@\d+\.\d+\.\d+$/)
    if (pkg.startsWith('mcp-remote')) expect(new URL(args[0]!).protocol).toBe('https:')
  }
})

test('only connectors that we know to be harmless are spared the question at every call', () => {
  // Ids are compared to the letter: "Playwright" isn't the catalogue's "playwright", so it counts
  // as unknown and therefore sensitive, like "de-fora".
  const casos = { mivo: false, playwright: false, stripe: true, Playwright: true, 'de-fora': true }
  expect(Object.fromEntries(Object.keys(casos).map(id => [id, isSensitive(id)]))).toEqual(casos)
})
