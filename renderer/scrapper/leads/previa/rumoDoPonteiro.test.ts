import { expect, test } from 'vitest'
import { vaiPara } from './rumoDoPonteiro'

const PREVIA = { left: 500, right: 880, top: 300, bottom: 800 }

test.each([
  ['down to its buttons', { x: 400, y: 320 }, { x: 410, y: 350 }, true],
  ['straight down to the next card', { x: 400, y: 320 }, { x: 400, y: 350 }, false],
  ['too steeply', { x: 400, y: 320 }, { x: 402, y: 350 }, false],
  ['away from it', { x: 400, y: 320 }, { x: 390, y: 325 }, false],
  ['from its other side', { x: 1000, y: 320 }, { x: 990, y: 340 }, true],
])('whether the pointer goes to the preview: %s', (_, de, para, vai) => {
  expect(vaiPara(PREVIA, de, para)).toBe(vai)
})
