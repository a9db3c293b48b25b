/*
 * Pins the edges of the chat column's figures: the colour bands, the cost text and the countdown
 * to a reset.
 */
import { expect, test } from 'vitest'
import { faixaDoContexto, faixaDoUso, faltaPara, textoDoCusto } from './medidas'

test('a band begins at its bound, before any rounding', () => {
  expect([0.599, 0.6, 0.849, 0.85].map(faixaDoContexto)).toEqual(['ok', 'atencao', 'atencao', 'cheio'])
  expect([74.6, 75, 89.5, 90].map(faixaDoUso)).toEqual(['ok', 'atencao', 'atencao', 'critico'])
})

// 0.00001 is above zero, so it's formatted with four decimals and doesn't read "$0".
test.each([
  [0, null, '$0'],
  [0.00001, null, '$0.0000'],
  [0.5, 5, '$0.5000 / $5.00'],
])('%d dollars under a cap of %s read "%s"', (custo, teto, texto) =>
  expect(textoDoCusto(custo, teto)).toBe(texto),
)

const AGORA = Date.parse('2026-03-01T12:00:00Z')

// 59 min 40 s rounds to 60 minutes, hence "1h"; 125 minutes leave 5, padded to "05".
test.each([
  [null, null],
  ['amanhã', null],
  ['2026-03-01T11:00:00Z', 'zerando agora'],
  ['2026-03-01T12:59:00Z', 'reinicia em 59 min'],
  ['2026-03-01T12:59:40Z', 'reinicia em 1h'],
  [AGORA + 125 * 60_000, 'reinicia em 2h05'],
])('a window that resets at %s: %s', (zeraEm, texto) => expect(faltaPara(zeraEm, AGORA)).toBe(texto))
