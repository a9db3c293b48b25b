import { expect, test } from 'vitest'
import { lugarDaPrevia } from './lugarDaPrevia'

test.each([
  ['at its right', { esq: 276, dir: 544 }, 1440, { left: 556, width: 380 }],
  ['at its left where the right has no room', { esq: 1128, dir: 1396 }, 1440, { left: 736, width: 380 }],
  ['narrower on the side with more room: the right', { esq: 260, dir: 488 }, 819, { left: 500, width: 311 }],
  ['or the left', { esq: 260, dir: 488 }, 640, { left: 8, width: 240 }],
])('a preview stands beside its card, %s', (_, card, janela, lugar) => {
  expect(lugarDaPrevia(card, janela)).toEqual(lugar)
})

test('nor does it stand behind the message that is being written', () => {
  expect(lugarDaPrevia({ esq: 680, dir: 948 }, 1440, true)).toEqual({ left: 288, width: 380 })
  const semLugar = { esq: 260, dir: 488 }
  expect(lugarDaPrevia(semLugar, 1024, true)).toEqual(lugarDaPrevia(semLugar, 1024))
})
