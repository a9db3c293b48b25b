/*
 * Runs `extrairJson` over answers that mix JSON with words and stray brackets: a list of records
 * wins over other lists, a lone record is the fallback, and no JSON gives undefined.
 */
import { expect, test } from 'vitest'
import { extrairJson } from './lerResposta'

test.each([
  ['Aqui está:\n```json\n[{"i": 0}]\n```\nAté mais.', [{ i: 0 }]],
  ['{"leads": [1, 2]}', [1, 2]],
  ['{"i": 3}', { i: 3 }],
  ['["um ] no texto", "e uma \\" aspa"]', ['um ] no texto', 'e uma " aspa']],
  ['[sem fim, mas {"i": 1}', { i: 1 }],
  // The words around the answer may have brackets too.
  ['De [0] e [1] (veja [aqui]) achei: [{"i": 0}]. Faltou [2].', [{ i: 0 }]],
  ['[isto não é JSON] {"i": 1}', { i: 1 }],
  ['nada disso', undefined],
])('out of %s', (resposta, valor) => {
  expect(extrairJson(resposta)).toEqual(valor)
})
