/*
 * Checks that the plan filter finds "max" anywhere in a plan's name, in either case, and that an
 * unlisted id loses its "claude-" prefix.
 */
import { expect, test } from 'vitest'
import { modelosDoPlano, nomeDoModelo } from './modelos'

test('the model for Max plans is offered on those only', () => {
  const oferecido = (plano: string | null) => modelosDoPlano(plano).some(({ nome }) => nome === 'Fable 5')
  expect([null, 'pro', 'max', 'Claude Max 20x'].map(oferecido)).toEqual([false, false, true, true])
})

test('a model outside the list is called by its id', () => {
  expect(nomeDoModelo('claude-fable-5')).toBe('Fable 5')
  expect(nomeDoModelo('claude-outro-9')).toBe('outro-9')
})
