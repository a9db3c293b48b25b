/*
 * Checks how many notices show at once, how long they last and what dismissing one does, on fake
 * time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

beforeEach(() => {
  vi.useFakeTimers()
  // Each test imports the module afresh, so its list is empty and its ids start at 1: the tests
  // count on that.
  vi.resetModules()
})
afterEach(() => vi.useRealTimers())

const novos = () => import('./avisos')

test('only the last four notices show, and the one pushed out never comes back', async () => {
  const { avisar, avisos, VIDA_MS } = await novos()
  const textos = () => avisos.valor.map(aviso => aviso.texto)
  for (const texto of ['a', 'b', 'c', 'd', 'e']) avisar(texto)
  expect(textos()).toEqual(['b', 'c', 'd', 'e'])

  vi.advanceTimersByTime(VIDA_MS - 1)
  avisar('f', 'erro')
  expect(textos()).toEqual(['c', 'd', 'e', 'f'])
  vi.advanceTimersByTime(1)
  expect(avisos.valor).toEqual([{ id: 6, texto: 'f', tom: 'erro' }])
})

test('a dismissed notice takes no other with it, neither at once nor when its time is over', async () => {
  const { avisar, avisos, dispensar, VIDA_MS } = await novos()
  avisar('a')
  vi.advanceTimersByTime(1000)
  avisar('b')
  dispensar(1)
  dispensar(1)
  const ouvinte = vi.fn()
  avisos.ouvir(ouvinte)
  // Reaches the end of the first notice's time; the second has 1000 ms left. The late timer must
  // not even announce a change.
  vi.advanceTimersByTime(VIDA_MS - 1000)
  expect(avisos.valor).toEqual([{ id: 2, texto: 'b', tom: 'ok' }])
  expect(ouvinte).not.toHaveBeenCalled()
})
