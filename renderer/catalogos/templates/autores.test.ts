import { beforeEach, expect, test, vi } from 'vitest'
import { cartaoDe, pedirAutor } from './autores'

const autor = vi.fn((id: string) => new Promise((certo, errado) => respostas.set(id, { certo, errado })))
const respostas = new Map<string, { certo: (cartao: unknown) => void; errado: () => void }>()
vi.stubGlobal('mivo', { mercado: { autor } })

// Clears the recorded calls but keeps the behaviour given to vi.fn.
beforeEach(() => void autor.mockClear())

const pedidos = () => autor.mock.calls.map(([id]) => id)
const aCaminho = async (id: string, fim: 'certo' | 'errado' = 'certo') => {
  respostas.get(id)![fim]({ nome: id })
  // setImmediate runs after the pending promise steps, so the queue has already asked for the next
  // card here.
  await new Promise(setImmediate)
}

test('ten are asked for at a time, and never one that has left the sight before its turn', async () => {
  const ids = Array.from({ length: 13 }, (_, i) => `m${i}`)
  const sairam = ids.map(pedirAutor)
  expect(pedidos()).toEqual(ids.slice(0, 10))
  // m10 leaves while it waits, so the place freed by m3 goes to m11.
  sairam[10]!()
  await aCaminho('m3')
  expect(pedidos().slice(10)).toEqual(['m11'])
  expect(cartaoDe('m3').valor).toEqual({ nome: 'm3' })
  for (const id of pedidos()) await aCaminho(id)
  expect(pedidos().slice(11)).toEqual(['m12'])
  await aCaminho('m12')
})

test('a template is asked for once, wherever it shows, and again only if nothing came', async () => {
  pedirAutor('a')
  pedirAutor('a')
  // One failure empties both places of 'a' and leaves its card null, which is why the next call
  // asks again.
  await aCaminho('a', 'errado')
  expect(pedidos()).toEqual(['a'])
  pedirAutor('a')
  await aCaminho('a')
  pedirAutor('a')
  expect(pedidos()).toEqual(['a', 'a'])
})
