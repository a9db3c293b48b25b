/*
 * Checks the rules by which notices make room, replace one another, expire and explain a full
 * disk. The tests share one module, so its list and its id counter carry over from one to the
 * next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { avisar, avisos, dispensar, oferecer, VIDA_MS } from './avisos'
import { discoRecusou } from './discoCheio'

beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  // Lets every notice expire while time is still fake, so that the next test begins with an empty
  // list.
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

test('an error outlasts what comes after it, but not four more errors', () => {
  avisar('falhou', 'erro')
  // `d` finds four notices: the oldest that is no error goes, which is `a`.
  for (const texto of ['a', 'b', 'c', 'd']) avisar(texto)
  expect(textos()).toEqual(['falhou', 'b', 'c', 'd'])
  // The first three push out `b`, `c` and `d`. Only then are all four errors, and the oldest,
  // `falhou`, goes.
  for (const texto of ['1', '2', '3', '4']) avisar(texto, 'erro')
  expect(textos()).toEqual(['1', '2', '3', '4'])
})

test('a newer notice of the same matter takes the place of the older one, with a time of its own', () => {
  avisar('modelo agora é Sonnet 5', 'ok', 'modelo')
  avisar('outra coisa')
  vi.advanceTimersByTime(VIDA_MS - 1)
  avisar('modelo agora é Opus 5', 'ok', 'modelo')
  expect(textos()).toEqual(['modelo agora é Opus 5', 'outra coisa'])
  // The replaced notice's timer fires here too, but its id is no longer in the list. The new one
  // has 1 ms left.
  vi.advanceTimersByTime(VIDA_MS - 1)
  expect(textos()).toEqual(['modelo agora é Opus 5'])

  avisar('não deu para trocar o modelo', 'erro', 'modelo')
  avisar('não deu para trocar o modelo', 'erro', 'modelo')
  // The repeated error took its own place, but a success about the same matter doesn't replace an
  // error: it's added after it.
  avisar('modelo agora é Haiku 4.5', 'ok', 'modelo')
  expect(textos()).toEqual(['não deu para trocar o modelo', 'modelo agora é Haiku 4.5'])

  // Each of these can be undone for itself.
  for (const fazer of [vi.fn(), vi.fn()]) oferecer('1 lead apagado', { nome: 'desfazer', fazer })
  expect(textos().slice(2)).toEqual(['1 lead apagado', '1 lead apagado'])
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
  // One millisecond past the span in which a refusal explains failures.
  vi.advanceTimersByTime(1_001)
  avisar('sem internet', 'erro')
  expect(textos()).toEqual(['guardado', 'o disco está cheio, libere espaço: não deu', 'sem internet'])
})
