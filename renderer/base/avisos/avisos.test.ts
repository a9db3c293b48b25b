import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { avisar, avisos, dispensar, VIDA_MS } from './avisos'
import { discoRecusou } from './discoCheio'

beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  vi.runAllTimers()
  vi.useRealTimers()
})

const textos = () => avisos.valor.map(aviso => aviso.texto)

test('only the last four notices show, and the one pushed out never comes back', () => {
  for (const texto of ['a', 'b', 'c', 'd', 'e']) avisar(texto)
  expect(textos()).toEqual(['b', 'c', 'd', 'e'])

  vi.advanceTimersByTime(VIDA_MS - 1)
  avisar('f')
  expect(textos()).toEqual(['c', 'd', 'e', 'f'])
  vi.advanceTimersByTime(1)
  expect(textos()).toEqual(['f'])
})

test('a dismissed notice takes no other with it, neither at once nor when its time is over', () => {
  avisar('a')
  vi.advanceTimersByTime(1000)
  avisar('b')
  const { id } = avisos.valor[0]!
  dispensar(id)
  dispensar(id)
  vi.advanceTimersByTime(VIDA_MS - 1000)
  expect(textos()).toEqual(['b'])
})

test('what fails because the disk is full says so, and nothing else does', () => {
  discoRecusou()
  avisar('guardado')
  avisar('não deu', 'erro')
  vi.advanceTimersByTime(1_001)
  avisar('sem internet', 'erro')
  expect(textos()).toEqual(['guardado', 'o disco está cheio, libere espaço: não deu', 'sem internet'])
})
