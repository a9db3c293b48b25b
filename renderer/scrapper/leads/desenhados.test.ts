/*
 * Checks which places a scrolled column draws, for a very long list and a very short one.
 */
import { expect, test } from 'vitest'
import { desenhados } from './desenhados'

const VISTA = { primeira: 1_000, linhas: 12, porLinha: 2 }

test('of a long column only what shows is drawn, and what Tab may reach next', () => {
  const lugares = desenhados(50_000, VISTA, 40)
  const aVista = lugares.slice(4, -1)
  expect(lugares.slice(0, 4)).toEqual([0, 39, 40, 41])
  expect(lugares.at(-1)).toBe(49_999)
  expect(aVista).toEqual(Array.from(aVista, (_, i) => aVista[0]! + i))
  expect(aVista[0]).toBeLessThanOrEqual(2_000)
  expect(aVista.at(-1)).toBeGreaterThanOrEqual(2_000 + 24)
  expect(aVista.length).toBeLessThan(100)
})

// The window overlaps the fixed places and runs past both ends; duplicates and places outside the
// list must go.
test('a short column is drawn whole, each card once', () => {
  expect(desenhados(3, { ...VISTA, primeira: 0 }, 2)).toEqual([0, 1, 2])
})
