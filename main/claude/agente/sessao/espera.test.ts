/*
 * Tests when the person is told that the agent is waiting, and how often. Each test feeds messages
 * to an `Espera` under fake timers and reads the phrases it passed to its callback. What was said
 * is forgotten only after an answer without an error or a result, so the order of messages decides
 * what is repeated.
 */
import type { SDKMessage } from '@anthropic-ai/claude-agent-sdk'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { Espera } from './espera'

const mensagem = (campos: object) => campos as SDKMessage
const pedir = mensagem({ type: 'system', subtype: 'status', status: 'requesting' })
const pedaco = (type: string) => mensagem({ type: 'stream_event', event: { type } })
const bloco = mensagem({ type: 'assistant' })
const tentativa = (attempt: number, error_status: number | null, error: string) =>
  mensagem({ type: 'system', subtype: 'api_retry', attempt, error_status, error })

let ditos: string[]
let espera: Espera
beforeEach(() => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  ditos = []
  espera = new Espera(frase => ditos.push(frase))
})
const ouvir = (...mensagens: SDKMessage[]) => {
  for (const m of mensagens) espera.acompanhar(m)
}

test('a model that falls silent is told of once, and a long tool or an open question never', () => {
  // The last event stops the clock that `content_block_stop` had started again, so ten minutes can
  // pass in silence.
  ouvir(pedir, pedaco('message_start'), bloco, pedaco('content_block_stop'), pedaco('message_stop'))
  vi.advanceTimersByTime(600_000)
  expect(ditos).toEqual([])

  ouvir(pedir, pedaco('message_start'))
  vi.advanceTimersByTime(30_000)
  ouvir(pedaco('ping'))
  // The ping restarted the clock, which runs out a second time here, but something has already
  // been said.
  vi.advanceTimersByTime(30_000)
  expect(ditos).toEqual([expect.stringContaining('está demorando')])
})

test('a connection that drops after each first piece is one trouble; the next one after an answer is another', () => {
  // A null status selects the `sem_rede` phrase whatever the error says, and only from attempt 2
  // on. `message_start` doesn't count as an answer.
  const cair = (attempt: number) => ouvir(pedaco('message_start'), tentativa(attempt, null, 'unknown'))
  for (const vez of [1, 2, 3, 4]) cair(vez)
  vi.advanceTimersByTime(40_000)
  expect(ditos).toHaveLength(1)
  ouvir(bloco, pedir)
  for (const vez of [1, 2, 3]) cair(vez)
  expect(ditos).toEqual(Array(2).fill('esperando a internet: não dá para falar com o Claude'))
})

test('who stops waiting and asks again is told again', () => {
  const insistir = () => ouvir(pedir, tentativa(1, 529, 'overloaded'), tentativa(2, 529, 'overloaded'))
  insistir()
  ouvir(mensagem({ type: 'result' }))
  insistir()
  expect(ditos).toEqual(Array(2).fill('esperando o Claude, que está sobrecarregado'))
})
