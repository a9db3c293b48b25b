/*
 * Checks that level lookup, prompt savings and the sub-agent flag agree with the table of levels.
 */
import { expect, test } from 'vitest'
import { acharForca, economiaContraOTopo, FORCAS, forcaValida } from './forca'

// "constructor" would be found by a lookup in a plain object, which inherits that key.
test.each([
  ['alta', true, 'alta'],
  ['Alta', false, 'normal'],
  ['', false, 'normal'],
  ['constructor', false, 'normal'],
])('the level "%s" is valid: %s, and found as "%s"', (id, valida, achada) => {
  expect(forcaValida(id)).toBe(valida)
  expect(acharForca(id).id).toBe(achada)
})

test('each level tells what its base prompt saves against the last one', () => {
  // For the first level, 1 - 3215 / 10718 rounds to 70 percent.
  expect(FORCAS.map(({ id }) => economiaContraOTopo(id))).toEqual([70, 32, 21, 21, 0])
})

test('sub-agents are allowed exactly where the tool that starts them is offered', () => {
  for (const { ferramentas, subagentes } of FORCAS) expect(ferramentas.includes('Task')).toBe(subagentes)
})
