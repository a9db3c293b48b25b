import { expect, test } from 'vitest'
import { cabeEmAlgumaTela } from './janela'

const TELAS = [
  { x: 0, y: 0, width: 1920, height: 1040 },
  { x: -1280, y: 0, width: 1280, height: 1024 },
]

test.each([
  [1920 - 201, 1040 - 101, true],
  [1920 - 200, 0, false],
  [0, 1040 - 100, false],
  [-1280, 0, true],
  [-1280 - 1440 + 200, 0, false],
  [3000, 0, false],
])('a window left at %i, %i can be reached: %s', (x, y, cabe) => {
  expect(cabeEmAlgumaTela(x, y, 1440, 900, TELAS)).toBe(cabe)
})
