/*
 * Pins the words of `contagem` for one piece, a single page, a first page of many and a short last
 * page.
 */
import { expect, test } from 'vitest'
import { contagem } from './contagem'

test.each([
  [{ total: 1, pagina: 0, paginas: 1 }, '1 peça'],
  [{ total: 48, pagina: 0, paginas: 1 }, '48 peças'],
  [{ total: 3_363, pagina: 0, paginas: 71 }, '3.4k peças · mostrando 1–48'],
  [{ total: 1_000, pagina: 20, paginas: 21 }, '1k peças · mostrando 961–1000'],
])('of %o the count says "%s"', (achadas, texto) => {
  expect(contagem(achadas, 48, 'peça', 'peças')).toBe(texto)
})
