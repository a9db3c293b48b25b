/*
 * Holds two readers of numbers apart: lerMedida takes a leading number and its unit and ignores
 * the rest, while lerDigitado wants the whole text to be one number.
 */
import { expect, test } from 'vitest'
import { lerDigitado, lerMedida } from './numeros'

test.each([
  ['64px', 64, 'px'],
  [' -1.5rem', -1.5, 'rem'],
  ['.05em', 0.05, 'em'],
  ['1.2', 1.2, ''],
  ['0', 0, ''],
  ['10px 20px', 10, 'px'],
])('"%s" begins with the number %d', (valor, numero, unidade) => {
  expect(lerMedida(valor)).toEqual({ numero, unidade })
})

test.each(['', 'auto', 'calc(1px + 2px)', 'var(--x1)'])('"%s" begins with no number', valor => {
  expect(lerMedida(valor)).toBeNull()
})

// The first comma alone becomes a point, so '1,2,3' turns into '1.2,3' and gives null.
test.each([
  ['33,5', 33.5],
  [' 33.5 ', 33.5],
  ['-,5', -0.5],
  ['7,', 7],
  ['', null],
  ['12px', null],
  ['1,2,3', null],
])('"%s" typed is %s', (texto, numero) => {
  expect(lerDigitado(texto)).toBe(numero)
})
