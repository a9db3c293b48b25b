/*
 * Checks rounding, both limits and unusable sizes: 500.2 becomes 501, and with 64 more, 565.
 */
import { expect, test } from 'vitest'
import { alturaDoPalco, larguraDoPalco } from './detalhe'

test.each([
  [500.2, 300, [565, 440]],
  [2_000, 1_500, [1600, 1200]],
  [0, Number.NaN, [380, 440]],
])('a piece of %f by %f pixels has a stage that holds it and its code', (largura, altura, palco) => {
  expect([larguraDoPalco(largura), alturaDoPalco(altura)]).toEqual(palco)
})
