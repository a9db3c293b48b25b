/*
 * Holds `estimarCusto` to exact ranges, which move when a token constant or a batch size does.
 * Each row gives a request and its [min, max] pairs for leads, requests and tokens, in that order.
 * The body takes `usaIa` out of the result and checks it by itself, as no row names it.
 */
import { expect, test } from 'vitest'
import { estimarCusto } from './custo'

const pin = (raioKm: number) => ({ lat: -23.955, lng: -46.333, raioKm, rotulo: '' })
const local = { fonte: 'local', campos: [] } as const
const api = { fonte: 'api', campos: [] } as const

// In the first row a fifth of 60 leads, 12, is the least: one turn of 1,500 + 450 + 20 × 25, and
// 12 × 45 for the answer, make 2,990.
test.each([
  ['the map, read', { ...local, pins: [pin(10)], nichos: 1, alvo: 60 }, [12, 60], [0, 0], [2_990, 15_630]],
  [
    'the map, read and researched',
    { ...local, pins: [pin(10), pin(2)], nichos: 3, alvo: 100, campos: ['instagram', 'email'] },
    [120, 600],
    [0, 0],
    [553_140, 13_701_900],
  ],
  // Each niche is read by itself: six turns, though all leads together would fit into four.
  [
    'few from each',
    { ...local, pins: [pin(5), pin(5)], nichos: 3, alvo: 60 },
    [72, 360],
    [0, 0],
    [17_940, 93_780],
  ],
  [
    'summaries',
    { ...api, pins: [pin(10)], nichos: 1, alvo: 30, campos: ['resumo'] },
    [6, 30],
    [1, 2],
    [35_760, 861_000],
  ],
  ['a large area', { ...api, pins: [pin(10)], nichos: 2, alvo: 100 }, [40, 200], [6, 30], [0, 0]],
  [
    'a small one, which has no more than 60',
    { ...api, pins: [pin(3)], nichos: 1, alvo: 200 },
    [12, 60],
    [1, 3],
    [0, 0],
  ],
  ['nowhere', { ...local, pins: [], nichos: 2, alvo: 60, campos: ['email'] }, [0, 0], [0, 0], [0, 0]],
] as const)('%s', (_, pedido, leads, requisicoes, tokens) => {
  const { usaIa, ...estimativa } = estimarCusto({
    ...pedido,
    pins: [...pedido.pins],
    campos: [...pedido.campos],
  })
  const [a, b, c] = [leads, requisicoes, tokens].map(([min, max]) => ({ min, max }))
  expect(estimativa).toEqual({ leads: a, requisicoes: b, tokens: c })
  expect(usaIa).toBe(pedido.fonte === 'local' || pedido.campos.length > 0)
})
