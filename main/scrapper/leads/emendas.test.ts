/*
 * Works out the edits between two lists of leads, applies them to the JSON bytes of the first, and
 * expects the parsed result to equal the second.
 */
import { expect, test } from 'vitest'
import { leadDeTeste } from '../../../test/apoio/lead'
import { emendar, emendas } from './emendas'

const leads = ['a', 'b', 'c', 'd'].map(id => leadDeTeste(id))
/**
 * Brackets, quotes and backslashes inside strings must not pass for the structure of the list.
 */
const [a, b, c, d] = [
  { ...leads[0]!, nome: '"[{,\\' },
  { ...leads[1]!, resumo: 'Pão, e \\"bolo\\"]}' },
  leads[2]!,
  leads[3]!,
] as const
const novo = leadDeTeste('novo', { nome: 'Açaí — 100%' })

// emendas knows a lead again by identity, so the copy of b counts as new. In the last case d, b,
// a, c gives [3,4], [1,2], [0,1], [2,3], as no two neighbours follow on each other.
test.each([
  ['the first goes', [b, c, d]],
  ['the last goes', [a, b, c]],
  ['all go', []],
  ['one changes', [a, { ...b, abordagem: 'Oi!' }, c, d]],
  ['some come, between others and at the end', [a, novo, b, c, d, novo]],
  ['they change places', [d, b, a, c]],
])('a changed list becomes a changed file: %s', (_, depois) => {
  const antes = [a, b, c, d]
  for (const recuo of [0, 2]) {
    const arquivo = Buffer.from(JSON.stringify(antes, null, recuo))
    expect(JSON.parse(`${emendar(arquivo, emendas(antes, depois))}`)).toEqual(depois)
  }
})

test.each(['', '[]', '[\n]'])('the first lead enters into "%s"', vazio => {
  expect(JSON.parse(`${emendar(Buffer.from(vazio), emendas([], [a]))}`)).toEqual([a])
})
