/*
 * Puts questions through the real agent to a model that follows a script, then checks three sides
 * of each turn: what the model was sent, what the caller gets, and what was booked. Each test
 * fills `modelo.roteiro` before it asks, since the replies are taken from there in order.
 */
import { writeFile } from 'node:fs/promises'
import { beforeEach, expect, test, vi } from 'vitest'
import { subirClaude } from '../../../test/apoio/claude'
import type { Modelo } from '../../../test/dubles/modelo'
import { gravar } from '../../aplicativo/ajustes/ajustes'
import { type Lancamento, percorrer } from '../../aplicativo/gastos/livro'
import { type ClaudeDoScrapper, perguntar } from './perguntar'

let modelo: Modelo
let ia: ClaudeDoScrapper
let gastos: number
beforeEach(async () => {
  const claude = await subirClaude()
  modelo = claude.modelo
  gastos = 0
  // Counts the turns that report a cost; the function returned below closes everything after the
  // test.
  ia = { ...claude.ia, aoGastar: () => gastos++ }
  return claude.fechar
})

async function livro(): Promise<Lancamento[]> {
  const linhas: Lancamento[] = []
  await percorrer(linha => linhas.push(linha))
  return linhas
}

test('a question goes out alone, to the model of the person’s choice, may use only what it was given, and is booked', async () => {
  // Lies in the agent's own folder and is named in the prompt, yet must not reach the model.
  await writeFile(`${ia.cwd}/CLAUDE.md`, 'palavra-secreta')
  await gravar({ modeloPadrao: 'claude-haiku-4-5-20251001' })
  modelo.roteiro.push({
    texto: 'pronto',
    uso: { input_tokens: 100, cache_read_input_tokens: 40, output_tokens: 7 },
  })
  const resposta = await perguntar(ia, { prompt: 'leia @CLAUDE.md', ferramentas: ['WebSearch', 'WebFetch'] })
  // The 40 tokens read from the cache count as input here, 100 + 40; the book keeps the two apart.
  expect(resposta).toEqual({ texto: 'pronto', gasto: { entrada: 140, saida: 7 } })
  expect(gastos).toBe(1)
  expect(modelo.pedidos).toHaveLength(1)
  const [pedido] = modelo.pedidos
  expect(pedido!.model).toBe('claude-haiku-4-5-20251001')
  const oferecidas = pedido!.tools?.map(({ name }) => name).filter(nome => nome !== 'DeferredToolPlaceholder')
  expect(oferecidas?.sort()).toEqual(['WebFetch', 'WebSearch'])
  expect(JSON.stringify(pedido)).not.toContain('palavra-secreta')
  expect(await livro()).toMatchObject([
    { projeto: '', origem: 'scrapper', entrada: 100, cacheLeitura: 40, saida: 7 },
  ])
})

test('without tools there are none, whatever the model tries', async () => {
  modelo.roteiro.push(
    { ferramentas: [{ name: 'Bash', input: { command: `touch ${ia.cwd}/feito` } }] },
    { texto: 'não deu' },
  )
  await expect(perguntar(ia, { prompt: 'oi' })).resolves.toMatchObject({ texto: 'não deu' })
  expect(modelo.pedidos[0]!.tools ?? []).toEqual([])
  expect(JSON.stringify(modelo.pedidos[1]!.messages)).toContain('No such tool available')
})

test('what keeps Claude from answering is told in words for the person', async () => {
  modelo.roteiro.push({ erro: { status: 400, mensagem: 'Your credit balance is too low' } })
  await expect(perguntar(ia, { prompt: 'oi' })).rejects.toThrow('o crédito da sua conta na Anthropic acabou')
})

test('a turn that takes too long is stopped, and what it has cost counts', async () => {
  modelo.roteiro.push(
    { ferramentas: [{ name: 'WebFetch', input: {} }], uso: { input_tokens: 500 } },
    { texto: 'tarde demais', demora: 60_000 },
  )
  // Only watched, so the timers stay real.
  const relogios = vi.spyOn(globalThis, 'setTimeout')
  const pergunta = perguntar(ia, { prompt: 'oi', ferramentas: ['WebFetch'], timeoutMs: 123_456 })
  // Found by its odd length. `perguntar` sets this timer before its first pause, so it is already
  // there, and the test can end the time by hand.
  const [acabarOPrazo] = relogios.mock.calls.find(([, ms]) => ms === 123_456)!
  relogios.mockRestore()
  // The second request shows that the first, with its 500 tokens, is over; its reply would take a
  // minute.
  await vi.waitFor(() => expect(modelo.pedidos).toHaveLength(2), 30_000)
  acabarOPrazo()
  const erro = await pergunta.catch(erro => erro)
  expect(erro.message).toBe('o Claude demorou demais')
  // The cost travels with the error, as there is no answer to carry it.
  expect(erro.gasto.entrada).toBeGreaterThanOrEqual(500)
  expect(await livro()).toHaveLength(1)
})
