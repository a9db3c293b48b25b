/*
 * Tests how agent messages become page events, and that incomplete ones throw nothing. One
 * `Tradutor` takes a whole sequence in each test, because its output depends on what came before:
 * whether text is open, and which message was last arriving in pieces.
 */
import type { SDKMessage, SDKResultMessage } from '@anthropic-ai/claude-agent-sdk'
import { expect, test } from 'vitest'
import { estadoDosServidores, Tradutor } from './eventos'

const mensagem = (campos: object) => campos as SDKMessage
const pedaco = (event: object) => mensagem({ type: 'stream_event', parent_tool_use_id: null, event })
const texto = (text: string) => pedaco({ type: 'content_block_delta', delta: { type: 'text_delta', text } })

test('a reply that broke off and comes again is told as two blocks', () => {
  const tradutor = new Tradutor(() => {})
  const mensagens = [
    pedaco({ type: 'message_start', message: { id: 'a' } }),
    texto('Vou cri'),
    pedaco({ type: 'message_start', message: { id: 'b' } }),
    texto('Vou '),
    texto('criar'),
    mensagem({ type: 'assistant', message: { id: 'b', content: [{ type: 'text', text: 'Vou criar' }] } }),
  ]
  // The start of `b` closes the text left open by `a`. The complete message `b` adds only an end,
  // since its id matches the one that came in pieces and its text is already on the page.
  expect(mensagens.flatMap(m => tradutor.traduzir(m))).toEqual([
    { type: 'delta', text: 'Vou cri' },
    { type: 'fimDoBloco' },
    { type: 'delta', text: 'Vou ' },
    { type: 'delta', text: 'criar' },
    { type: 'fimDoBloco' },
  ])
})

test('messages without their fields break nothing', () => {
  const tradutor = new Tradutor(() => {})
  const tortas = [
    { type: 'system', subtype: 'init' },
    { type: 'system', subtype: 'api_retry' },
    { type: 'rate_limit_event' },
    { type: 'stream_event' },
    { type: 'stream_event', event: { type: 'message_start' } },
    { type: 'stream_event', event: { type: 'content_block_delta' } },
    { type: 'assistant' },
    { type: 'assistant', message: { id: 'x' } },
    { type: 'novidade' },
  ]
  // Both ends come from the `assistant` messages, which close a block even without any text.
  expect(tortas.flatMap(m => tradutor.traduzir(mensagem(m)))).toEqual([
    { type: 'inicio' },
    { type: 'fimDoBloco' },
    { type: 'fimDoBloco' },
  ])
  // Without a `subtype` the turn doesn't count as a success, and the missing reason gets the
  // general phrase.
  expect(tradutor.resultado({ type: 'result' } as SDKResultMessage, 0)).toEqual({
    type: 'resultado',
    custoDoTurnoUsd: 0,
    duracaoMs: 0,
    tokensDoTurno: 0,
    erro: 'o turno terminou com erro. mande de novo',
  })
  expect(estadoDosServidores('nenhum')).toEqual([])
  // Entries without a usable name are dropped, null included, and tools are counted without
  // looking at them.
  expect(estadoDosServidores([null, { name: '' }, { name: 'a', tools: [1], error: 'caiu' }])).toEqual([
    { nome: 'a', status: 'desconhecido', ferramentas: 1, erro: 'caiu' },
  ])
})
