import { expect, test } from 'vitest'
import { consumosDoTurno } from './custoDoTurno'

test('a turn is what the running totals of its session have grown by, for each model', () => {
  const antes = {
    sonnet: { inputTokens: 10, outputTokens: 5, cacheReadInputTokens: 100, costUSD: 0.25 },
    parado: { inputTokens: 7, costUSD: 1 },
    encolheu: { inputTokens: 50, outputTokens: 1, costUSD: 2 },
  }
  const depois = {
    sonnet: { inputTokens: 12, outputTokens: 9, cacheReadInputTokens: 100, costUSD: 0.75 },
    parado: { inputTokens: 7, costUSD: 1 },
    encolheu: { inputTokens: 20, outputTokens: 4, costUSD: 1 },
    'opus[1m]': { canonicalModel: 'opus', cacheCreationInputTokens: 8, costUSD: Number.NaN },
  }
  expect(consumosDoTurno(antes, depois)).toEqual([
    { modelo: 'sonnet', entrada: 2, saida: 4, cacheLeitura: 0, cacheEscrita: 0, usd: 0.5 },
    { modelo: 'encolheu', entrada: 0, saida: 3, cacheLeitura: 0, cacheEscrita: 0, usd: 0 },
    { modelo: 'opus', entrada: 0, saida: 0, cacheLeitura: 0, cacheEscrita: 8, usd: 0 },
  ])
})
