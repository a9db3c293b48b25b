/*
 * Pins the written form of numbers around the edges where unit or decimals change, and of times in
 * a fixed zone.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { bytesEmTexto, contagem, dia, diaEHora, dinheiro, formatarTokens, peso } from './formatos'

afterEach(() => void vi.unstubAllEnvs())

// 1.005 * 100 falls just short of 100.5; cutting it to 15 digits before rounding gives 1,01.
test.each([
  [
    formatarTokens,
    { 999: '999', 1000: '1.0 k', 9999: '10.0 k', 10000: '10 k', 999999: '1000 k', 2500000: '2.5 M' },
  ],
  [
    dinheiro,
    { 0: 'US$ 0,00', 0.0099: '< US$ 0,01', 0.01: 'US$ 0,01', 1.005: 'US$ 1,01', 1234.5: 'US$ 1234,50' },
  ],
  [contagem, { 59: '59s', 80: '1min 20s', 120: '2min' }],
  [bytesEmTexto, { 1023: '1023 B', 1536: '2 kB', 1048575: '1024 kB', 1048576: '1.0 MB' }],
  [peso, { 0: '', 900: '1 kB', 962560: '940 kB', 5000000: '4.8 MB', 20000000: '19 MB' }],
])('%o writes every size of number', (escrever, textos) => {
  for (const [numero, texto] of Object.entries(textos)) expect(escrever(Number(numero))).toBe(texto)
})

test('times are local, on a clock of 24 hours, and a text that is no time reads as nothing', () => {
  // Set before the first call, because each writer keeps the formatter, and with it the zone, that
  // it made then.
  vi.stubEnv('TZ', 'America/Sao_Paulo')
  // Three hours behind UTC, 02:05 is still the evening before, in the old year.
  expect([diaEHora('2027-01-01T02:05:00Z'), dia('2027-01-01T02:05:00Z')]).toEqual([
    '31/12, 23:05',
    '31/12/2026',
  ])
  expect([diaEHora('2027-01-01T03:05:00Z'), diaEHora('')]).toEqual(['01/01, 00:05', ''])
})
