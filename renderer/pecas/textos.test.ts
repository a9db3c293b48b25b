/*
 * Pins down the gallery's count line and the size of the stage for a piece, mostly at their edges.
 */
import { expect, test } from 'vitest'
import { contagem } from './busca'
import { alturaDoPalco, larguraDoPalco } from './detalhe'

// Page 20 counts from 0, so it begins at 20 × 48 + 1 = 961, and the total cuts its end from 1008
// to 1000.
test.each([
  [{ total: 1, pagina: 0, paginas: 1 }, '1 peça'],
  [{ total: 48, pagina: 0, paginas: 1 }, '48 peças'],
  [{ total: 3_363, pagina: 0, paginas: 71 }, '3.4k peças · mostrando 1–48'],
  [{ total: 1_000, pagina: 20, paginas: 21 }, '1k peças · mostrando 961–1000'],
])('of %o the count says "%s"', (achadas, texto) => {
  expect(contagem(achadas)).toBe(texto)
})

// The last two rows hold the limits: large sizes stop at 1600 by 1200, while 0 and NaN still give
// 380 by 440.
test.each([
  [500.2, 300, [565, 440]],
  [2_000, 1_500, [1600, 1200]],
  [0, Number.NaN, [380, 440]],
])('a piece of %f by %f pixels has a stage that holds it and its code', (largura, altura, palco) => {
  expect([larguraDoPalco(largura), alturaDoPalco(altura)]).toEqual(palco)
})
