/*
 * Each row holds a phone as written and what the three functions of `telefone` make of it: the
 * text shown, whether it counts as a mobile number, and the digits that a link to WhatsApp takes.
 */
import { expect, test } from 'vitest'
import { ehCelular, formatarTelefone, telefoneInternacional } from './telefone'

test.each([
  ['+55 (11) 98765-4321', '(11) 98765-4321', true, '5511987654321'],
  ['(11) 3456-7890', '(11) 3456-7890', false, '551134567890'],
  ['011 98765 4321', '011987654321', false, '5511987654321'],
  // What isn't a Brazilian number stays as it came.
  ['987654321', '987654321', false, '55987654321'],
  ['+1 415 555 26711', '141555526711', false, '141555526711'],
  ['', '', false, ''],
])('the phone %s', (telefone, mostrado, celular, internacional) => {
  expect(formatarTelefone(telefone)).toBe(mostrado)
  expect(ehCelular(telefone)).toBe(celular)
  expect(telefoneInternacional(telefone)).toBe(internacional)
})
