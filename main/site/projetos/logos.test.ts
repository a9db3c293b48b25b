/*
 * Checks that a logo survives the way from data URL to file and back, and that a refused one
 * leaves nothing on disk. Each test gets an empty data folder of its own.
 */
import { readdir } from 'node:fs/promises'
import { extname } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { usarPastaDeDados } from '../../base/disco/dados'
import { guardarLogo, lerLogo } from './logos'

let pasta: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
  usarPastaDeDados(pasta)
})

/**
 * Three bytes of `x` encode to `eHh4`, which is where the case with a line break finds its `eH`.
 */
const url = (tipo: string, bytes = 3) =>
  `data:image/${tipo};base64,${Buffer.alloc(bytes, 'x').toString('base64')}`
const MAX = 4 * 1024 * 1024

test.each([
  ['png', '.png', 'png'],
  ['jpeg', '.jpg', 'jpeg'],
  ['jpg', '.jpg', 'jpeg'],
  ['svg+xml', '.svg', 'svg+xml'],
])('a logo of the type %s is stored as %s and comes back as %s', async (tipo, extensao, lido) => {
  // Exactly `MAX` bytes are still accepted; one more is refused below.
  const arquivo = await guardarLogo(url(tipo, MAX))
  expect(extname(arquivo!)).toBe(extensao)
  // Not `toEqual`: its report of a difference would take minutes.
  expect((await lerLogo(arquivo!)) === url(lido, MAX)).toBe(true)
})

test.each([
  undefined,
  '',
  url('bmp'),
  url('svg'),
  url('png+xml'),
  url('png').replace('eH', 'e\nH'),
  url('png').replace(';base64', ''),
  url('png', 0),
  url('png', MAX + 1),
  'data:image/png;base64,====',
])('what is no acceptable image is not stored (%#)', async dataUrl => {
  expect(await guardarLogo(dataUrl)).toBeNull()
  expect(await readdir(pasta)).toEqual([])
})

test('a site without a logo, or whose logo has gone missing, has none', async () => {
  // `sumiu.png` fails on reading, while `projects.json` is turned down by its extension before any
  // read.
  expect([await lerLogo(), await lerLogo('sumiu.png'), await lerLogo('projects.json')]).toEqual([
    null,
    null,
    null,
  ])
})
