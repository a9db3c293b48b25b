/*
 * Checks how sizes and positions of any kind are forced into usable values, and how changes reach
 * the disk. `abrir` builds a store on the same layout.json each time, so a second one in a test
 * reads back what the first wrote.
 */
import fs from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { terminarGravacoes } from '../../base/disco/disco'
import { JANELA_INICIAL, LayoutStore, limitarChat, limparJanela } from './layout'

let pasta: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
})
afterEach(async () => {
  // The mocks go first, so that writes still pending end with the real `rename`.
  vi.restoreAllMocks()
  await terminarGravacoes()
})

async function abrir() {
  const layout = new LayoutStore(join(pasta, 'layout.json'))
  await layout.load()
  return layout
}

// Numbers are clamped and then rounded, while the text '700' counts as no number and gives the
// default, as NaN does.
test.each([
  [200, 320],
  [5_000, 1_200],
  [500.6, 501],
  [Number.NaN, 420],
  ['700', 420],
])('a chat column of %s becomes %s', (dado, esperado) => {
  expect(limitarChat(dado)).toBe(esperado)
})

// Each last column holds only what differs from `JANELA_INICIAL`. A width has a minimum but no
// maximum, so 5,000 stays.
test.each([
  ['null', null, {}],
  [
    'one too small, half placed',
    { largura: 500, altura: 300, x: 12.4 },
    { largura: 1_024, altura: 680, x: 12 },
  ],
  ['one on a screen to the left', { largura: 5_000, x: -1_919.6, y: 0 }, { largura: 5_000, x: -1_920, y: 0 }],
  ['texts for values', { altura: '800', y: '1', maximizada: 'true' }, {}],
  ['a maximised one', { maximizada: true }, { maximizada: true }],
])('the rectangle of %s is made possible', (_, dada, diferenca) => {
  expect(limparJanela(dada)).toEqual({ ...JANELA_INICIAL, ...diferenca })
})

test('a window dragged about is stored where it ended, with the last width of the chat', async () => {
  const rename = vi.spyOn(fs, 'rename')
  const layout = await abrir()
  for (let x = 0; x <= 200; x++) void layout.setJanela({ x, y: 10 })
  expect(await layout.set(200)).toBe(320)
  // Only `x` is passed, so the `y` of 10 has to survive from the stored rectangle.
  for (let x = 200; x >= 0; x--) void layout.setJanela({ x })
  void layout.setJanela({ maximizada: true })
  await terminarGravacoes()

  // The 403 changes of the window and the one of the width may cost two renames at most.
  expect(rename.mock.calls.length).toBeLessThanOrEqual(2)
  expect(await fs.readFile(join(pasta, 'layout.json'), 'utf8')).toBe(`{
  "chatW": 320,
  "janela": {
    "largura": 1440,
    "altura": 900,
    "x": 0,
    "y": 10,
    "maximizada": true
  }
}`)
  const outro = await abrir()
  expect([outro.chatW, outro.janela]).toEqual([320, layout.janela])
})

test('a failed write fails the change of the width, but troubles no window on the move', async () => {
  const layout = await abrir()
  vi.spyOn(fs, 'rename').mockRejectedValue(new Error('disco cheio'))
  await expect(layout.set(700)).rejects.toThrow('disco cheio')
  const movida = layout.setJanela({ x: 1, y: 1 })
  await terminarGravacoes()
  await movida
  // Both changes hold in memory, although every rename failed.
  expect([layout.chatW, layout.janela.x]).toEqual([700, 1])
})
