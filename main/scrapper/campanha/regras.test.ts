import { expect, test } from 'vitest'
import { faixaSegura, proximoIntervalo, tetoDeHoje } from './regras'

test.each([
  [
    { min: 10_000, max: 30_000 },
    { min: 45_000, max: 45_000 },
  ],
  [
    { min: 700_000, max: 900_000 },
    { min: 600_000, max: 600_000 },
  ],
  [
    { min: 90_000, max: 60_000 },
    { min: 90_000, max: 90_000 },
  ],
])('an interval of %j becomes %j', (pedido, seguro) => {
  expect(faixaSegura(pedido)).toEqual(seguro)
  expect(proximoIntervalo(0.999_999, seguro)).toBeLessThanOrEqual(seguro.max)
})

test('an account may write to more people with each day of use, up to a limit', () => {
  expect([0, 1, 9, 30].map(tetoDeHoje)).toEqual([20, 40, 200, 200])
})
