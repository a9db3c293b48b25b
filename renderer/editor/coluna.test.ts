/*
 * Tests how the column keeps its state right while answers arrive late, out of order or as
 * failures. A fake `mivo.editor` stands in for the main process, and each test starts from a
 * column that has read a page with two sections. Tests about order take hold of the answers
 * through `adiar` and release them in the order they want to prove harmless.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { NoComEstilo, SecaoDaArvore } from '../../shared/registros/editor'
import { avisos } from '../avisos/avisos'
import { Coluna } from './coluna'

const mivo = { arvore: vi.fn(), no: vi.fn() }
let coluna: Coluna

/** Each section with its paragraphs. */
const pagina = (...secoes: string[][]) =>
  secoes.map((textos, secao) => ({
    secao,
    tag: 'section',
    rotulo: '',
    nos: textos.map((texto, i) => ({ caminho: [i], tag: 'p', texto, atributos: {} })),
  })) as unknown as SecaoDaArvore[]

beforeEach(async () => {
  vi.stubGlobal('mivo', { editor: mivo })
  avisos.mudar([])
  // The two fakes are shared by all the tests, so answers and recorded calls of the test before
  // must go first.
  mivo.no.mockReset().mockResolvedValue(null)
  // Builds a new page for each reading, so two readings are equal in content but never the same
  // object.
  mivo.arvore.mockReset().mockImplementation(async () => pagina(['a', 'b'], ['c']))
  coluna = new Coluna('padaria')
  // The constructor reads nothing. Without this wait the tests would begin with `arvore` null.
  await coluna.ler()
})
afterEach(() => vi.unstubAllGlobals())

const estado = () => coluna.estado.valor
const lugar = () => estado().alvo && [estado().alvo!.secao, ...estado().alvo!.caminho]
const feito = async () => ({ ok: true }) as const

/** Answers that come when the test says. */
function adiar<T>(pedido: ReturnType<typeof vi.fn>) {
  const respostas: ((valor: T) => void)[] = []
  // Each call adds its resolver, so `respostas[0]` belongs to the first request and `respostas[1]`
  // to the second.
  pedido.mockImplementation(() => new Promise<T>(resolver => respostas.push(resolver)))
  return respostas
}

test('an answer about an element that is no longer chosen says nothing', async () => {
  const respostas = adiar<NoComEstilo | null>(mivo.no)
  coluna.escolher({ secao: 0, caminho: [0] })
  coluna.escolher({ secao: 0, caminho: [1] })
  respostas[1]!({ no: pagina(['b'])[0]!.nos[0]!, estilo: { color: 'red' } })
  // The first question is answered last. If it still counted, its null would replace the red
  // style.
  respostas[0]!(null)
  await vi.waitFor(() => expect(estado().detalhe?.estilo).toEqual({ color: 'red' }))
})

test('an older reading of the page that comes late is dropped', async () => {
  const respostas = adiar<SecaoDaArvore[]>(mivo.arvore)
  const leituras = [coluna.ler(), coluna.ler()]
  respostas[1]!(pagina(['nova']))
  // The reading in `beforeEach` was number 1, so these are 2 and 3. Once 3 has been taken, 2 is
  // smaller than `#lida` and returns before it touches the state.
  respostas[0]!(pagina(['velha']))
  await Promise.all(leituras)
  expect(estado().arvore).toEqual(pagina(['nova']))
})

test('a page that is read again and is the same changes nothing', async () => {
  mivo.no.mockImplementation(async () => ({ no: pagina(['b'])[0]!.nos[0]!, estilo: { color: 'red' } }))
  coluna.escolher({ secao: 0, caminho: [1] })
  await vi.waitFor(() => expect(estado().detalhe).toBeTruthy())
  const antes = estado()
  await coluna.ler()
  // Each write makes a new state object, so the same object proves that neither the page nor the
  // detail was written again.
  expect(estado()).toBe(antes)
})

test('the chosen element is followed through a change, and its place in the preview told anew', async () => {
  coluna.escolher({ secao: 1, caminho: [0] })
  const { escolha } = estado()
  mivo.arvore.mockResolvedValue(pagina(['nova'], ['a', 'b'], ['c']))
  await coluna.ler()
  // A new section came in front, so [1, 0] is now [2, 0]. The element only moved, which is why
  // `escolha` must not grow.
  expect(lugar()).toEqual([2, 0])
  expect(mivo.no).toHaveBeenLastCalledWith('padaria', 2, [0])
  expect(estado().escolha).toBe(escolha)
})

test('what the person chose while a change was on its way stays chosen', async () => {
  coluna.escolher({ secao: 0, caminho: [] })
  const { escolha } = estado()
  // The first choice made `escolha` 1, which is handed back after the change. The choice on the
  // next line makes it 2, so the late call no longer matches and does nothing.
  const mudanca = coluna.aplicar(feito).then(() => coluna.escolher({ secao: 1, caminho: [] }, escolha))
  coluna.escolher({ secao: 0, caminho: [1] })
  await mudanca
  expect(lugar()).toEqual([0, 1])
})

test.each([
  [
    'a refusal',
    async () => ({ ok: false, motivo: 'posicao fora da lista' }) as const,
    'posicao fora da lista',
  ],
  ['a refusal without a word', async () => ({ ok: false, motivo: '' }) as const, 'não deu'],
  [
    'a text that is too long',
    () => Promise.reject(new Error('E_SCHEMA')),
    'não coube: o texto é longo demais. encurte e tente de novo',
  ],
  ['a failure', () => Promise.reject(new Error('E_INTERNAL')), 'não deu'],
])('%s is told, and the next change leaves all the same', async (_nome, pedido, texto) => {
  // Both are sent without waiting for the first. The queue swallows a rejection before it lets the
  // next one go, so the second still answers true.
  const ordem = [coluna.aplicar(pedido), coluna.aplicar(feito)]
  expect(await Promise.all(ordem)).toEqual([false, true])
  // An array must match in length too: one notice for the refusal, none for the change that went
  // through.
  expect(avisos.valor).toMatchObject([{ texto, tom: 'erro' }])
})
