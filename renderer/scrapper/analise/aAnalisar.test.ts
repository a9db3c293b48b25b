/*
 * Checks which leads go into a batch and how its duration is worded.
 */
import { expect, test } from 'vitest'
import type { Lead } from '../../../shared/registros/scrapper'
import { aAnalisar, minutosDoLote } from './aAnalisar'

test('a batch has the first 500 sites that nobody has looked at', () => {
  // One more than a batch takes, so the last must fall out. The two others stand in front and may
  // not use up a place.
  const semAnalise = Array.from(
    { length: 501 },
    (_, i) => ({ id: `${i}`, temSite: true, analise: null }) as Lead,
  )
  const outros = [
    { temSite: false, analise: null },
    { temSite: true, analise: {} },
  ] as Lead[]
  expect(aAnalisar([...outros, ...semAnalise])).toEqual(semAnalise.slice(0, 500))
})

// At 8 seconds each, 11 sites are 88 s, rounded to 90; 12 are 96 s, and minutes round up to 2. 443
// are 3544 s, which rounds up to 60 minutes and so reads as an hour.
test.each([
  [1, 'uns 10s'],
  [11, 'uns 90s'],
  [12, 'uns 2 min'],
  [442, 'uns 59 min'],
  [443, 'mais de 1h'],
  [900, 'mais de 2h'],
])('%i sites take %s', (sites, texto) => {
  expect(minutosDoLote(sites)).toBe(texto)
})
