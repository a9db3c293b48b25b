/*
 * Runs the whole series of searches against a GitHub double and records when each was over. Pauses
 * only add to a counter, so minutes of waiting pass at once.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { desviar } from '../../../test/apoio/desviar'
import { type Github, servirGithub } from '../../../test/dubles/github'
import { buscarNoGithub, TOTAL_DE_BUSCAS } from './buscaNoGithub'

let github: Github
beforeAll(async () => {
  github = await servirGithub([])
  await desviar(github.arquivo)
})
afterAll(() => github.fechar())

/** When each search was over, by a clock that only the pauses move on. */
async function quando(): Promise<number[]> {
  let agora = 0
  const buscas: number[] = []
  // One result seen per page, as an empty page would make the search skip the topic's remaining
  // pages.
  const achou = async () => ({ vistos: 1, achados: 1 })
  await buscarNoGithub(
    0,
    () => buscas.push(agora),
    achou,
    async ms => void (agora += ms),
  )
  return buscas
}

test.each([
  ['answers', () => false],
  ['fails', () => true],
])('GitHub gets no more than ten searches a minute, whether it %s or not', async (_, quebrado) => {
  Object.assign(github, { quebrado, dizQueRestam: 9 })
  const buscas = await quando()
  expect(buscas).toHaveLength(TOTAL_DE_BUSCAS)
  // Compares each search with the tenth after it: ten pauses of 6,500 ms make 65,000, just over a
  // minute.
  const emDez = buscas.slice(10).map((busca, i) => busca - buscas[i]!)
  expect(Math.min(...emDez)).toBeGreaterThan(60_000)
})

test('a host that has answers left for all searches gets them without a pause', async () => {
  Object.assign(github, { quebrado: () => false, dizQueRestam: 1_000 })
  expect((await quando()).at(-1)).toBe(0)
})
