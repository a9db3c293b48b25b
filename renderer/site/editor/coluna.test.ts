/*
 * Runs a real `Coluna` against a stubbed `mivo.editor`, whose two mocks stand for the page
 * (`arvore`) and for the details of one element (`no`). Before each test a new column has already
 * read a page with "a" and "b" in section 0 and "c" in section 1. The tests then choose elements,
 * send changes or let answers come out of order, and look at the state, the list of notices and
 * the calls that reached the mocks.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { NoComEstilo, SecaoDaArvore } from '../../../shared/registros/editor'
import { avisos } from '../../base/avisos/avisos'
import type { Pedido } from './coluna'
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

// The notices are shared by the whole module, so they are emptied here, or a refusal in one test
// would be counted in the next. `arvore` builds a new tree for each reading, so equal pages are
// never the same object unless the column itself keeps the old one.
beforeEach(async () => {
  vi.stubGlobal('mivo', { editor: mivo })
  avisos.mudar([])
  mivo.no.mockReset().mockResolvedValue(null)
  mivo.arvore.mockReset().mockImplementation(async () => pagina(['a', 'b'], ['c']))
  coluna = new Coluna('padaria')
  await coluna.ler()
})
afterEach(() => vi.unstubAllGlobals())

const estado = () => coluna.estado.valor
/**
 * Section and path in one list: `[1, 0]` is the first paragraph of section 1, and `[0]` is section
 * 0 itself. Null when nothing is chosen.
 */
const lugar = () => estado().alvo && [estado().alvo!.secao, ...estado().alvo!.caminho]
const feito = async () => ({ ok: true }) as const
/**
 * The default `vista` is taken at the moment of the call, so two calls made in a row start from
 * the same page, even if the first one changes it later.
 */
const aplicar = (pedido: Pedido, onde = { secao: 0, caminho: [0] }, vista = estado().arvore!) =>
  coluna.aplicar(vista, onde, pedido)

/** Answers that come when the test says. */
function adiar<T>(pedido: ReturnType<typeof vi.fn>) {
  // `respostas[n]` settles the nth request made after `adiar` was called; the reading in
  // `beforeEach` isn't among them.
  const respostas: ((valor: T) => void)[] = []
  pedido.mockImplementation(() => new Promise<T>(resolver => respostas.push(resolver)))
  return respostas
}

test('an answer about an element that is no longer chosen says nothing', async () => {
  const respostas = adiar<NoComEstilo | null>(mivo.no)
  coluna.escolher({ secao: 0, caminho: [0] })
  coluna.escolher({ secao: 0, caminho: [1] })
  respostas[1]!({ no: pagina(['b'])[0]!.nos[0]!, estilo: { color: 'red' } })
  respostas[0]!(null)
  await vi.waitFor(() => expect(estado().detalhe?.estilo).toEqual({ color: 'red' }))
})

// The second reading has the higher number and is answered first. When the first one arrives, its
// number is below that of the page already shown, and it returns without touching the state.
test('an older reading of the page that comes late is dropped', async () => {
  const respostas = adiar<SecaoDaArvore[]>(mivo.arvore)
  const leituras = [coluna.ler(), coluna.ler()]
  respostas[1]!(pagina(['nova']))
  respostas[0]!(pagina(['velha']))
  await Promise.all(leituras)
  expect(estado().arvore).toEqual(pagina(['nova']))
})

// `toBe` asks for the very same state object: both the tree and the detail arrive as new but equal
// objects, and neither may cause an update.
test('a page that is read again and is the same changes nothing', async () => {
  mivo.no.mockImplementation(async () => ({ no: pagina(['b'])[0]!.nos[0]!, estilo: { color: 'red' } }))
  coluna.escolher({ secao: 0, caminho: [1] })
  await vi.waitFor(() => expect(estado().detalhe).toBeTruthy())
  const antes = estado()
  await coluna.ler()
  expect(estado()).toBe(antes)
})

// A section put in front moves "c" from `[1, 0]` to `[2, 0]` without counting as a new choice.
// Once "c" is gone, the question goes out with a null section, which is how the preview learns to
// mark nothing.
test('the chosen element is followed through a change, and its place in the preview told anew', async () => {
  coluna.escolher({ secao: 1, caminho: [0] })
  const { escolha } = estado()
  mivo.arvore.mockResolvedValue(pagina(['nova'], ['a', 'b'], ['c']))
  await coluna.ler()
  expect(lugar()).toEqual([2, 0])
  expect(mivo.no).toHaveBeenLastCalledWith('padaria', 2, [0])
  expect(estado().escolha).toBe(escolha)
  mivo.arvore.mockResolvedValue(pagina(['nova'], ['a', 'b']))
  await coluna.ler()
  expect(lugar()).toBe(null)
  expect(mivo.no).toHaveBeenLastCalledWith('padaria', null, [])
})

// The late `escolher` carries the number of the choice from before the change. Choosing `[0, 1]`
// meanwhile has raised that number, so the late one is ignored.
test('what the person chose while a change was on its way stays chosen', async () => {
  coluna.escolher({ secao: 0, caminho: [] })
  const { escolha } = estado()
  const mudanca = aplicar(feito).then(() => coluna.escolher({ secao: 1, caminho: [] }, escolha))
  coluna.escolher({ secao: 0, caminho: [1] })
  await mudanca
  expect(lugar()).toEqual([0, 1])
})

/** The site's first section, with a file behind it. */
function comArquivo(...textos: string[]) {
  const mudar =
    (mudanca: (lugar: number) => void): Pedido =>
    async ({ caminho: [lugar] }) => {
      mudanca(lugar!)
      return { ok: true, para: { secao: 0, caminho: [lugar! - 1] } }
    }
  // Built from `textos` as it is at each reading, so a change is seen only when the column reads
  // again.
  mivo.arvore.mockImplementation(async () => pagina([...textos]))
  return {
    textos,
    subir: mudar(lugar => textos.splice(lugar - 1, 2, textos[lugar]!, textos[lugar - 1]!)),
    remover: mudar(lugar => textos.splice(lugar, 1)),
  }
}

// Both moves name "c" at index 2 of the page as first seen. The first takes it to 1, the second
// must find it there and takes it to 0; using the old index again would have moved "b".
test('a change meets its element where an earlier one has left it, or nothing', async () => {
  const { textos, subir, remover } = comArquivo('a', 'b', 'c', 'd')
  await coluna.ler()
  const c = { secao: 0, caminho: [2] }
  coluna.escolher(c)
  await Promise.all([aplicar(subir, c), aplicar(subir, c)])
  expect(textos).toEqual(['c', 'a', 'b', 'd'])
  expect(lugar()).toEqual([0, 0])

  // The second removal was meant for the same element, now gone. It is refused before its request
  // runs, or "a", which has taken index 0, would be lost as well.
  const primeiro = { secao: 0, caminho: [0] }
  expect(await Promise.all([aplicar(remover, primeiro), aplicar(remover, primeiro)])).toEqual([true, false])
  expect(textos).toEqual(['a', 'b', 'd'])
})

// Swapping the two "b" leaves a page that reads the same, so comparing trees can't show the move.
// Only the `para` of the answer takes the choice from index 2 to 1.
test('an element that changes places with one just like it stays the chosen one', async () => {
  const { subir } = comArquivo('a', 'b', 'b')
  await coluna.ler()
  coluna.escolher({ secao: 0, caminho: [2] })
  const { escolha } = estado()
  await aplicar(subir, { secao: 0, caminho: [2] })
  expect(lugar()).toEqual([0, 1])
  expect(estado().escolha).toBe(escolha)
})

// `para` replaces the whole target, so `tagVista`, which belonged to the clicked element, must not
// survive on the new one.
test('what a change has put into the page isn’t compared with what was clicked before it', async () => {
  coluna.escolher({ secao: 0, caminho: [], tagVista: 'div' })
  const inserir = async () => ({ ok: true, para: () => ({ secao: 0, caminho: [1] }) }) as const
  await aplicar(inserir, { secao: 0, caminho: [] })
  expect(estado().alvo).toEqual({ secao: 0, caminho: [1] })
})

// The new page has the same content as the old one, yet `esquecer` has dropped all earlier
// readings, so a `vista` from before is refused.
test('what was typed on a page that is no longer open lands on no other', async () => {
  const vista = estado().arvore!
  const pedido = vi.fn(feito)
  coluna.esquecer()
  await coluna.ler()
  expect(await aplicar(pedido, undefined, vista)).toBe(false)
  expect(pedido).not.toHaveBeenCalled()
})

test.each([
  [
    'a refusal',
    async () => ({ ok: false, motivo: 'posição fora da lista' }) as const,
    'posição fora da lista',
  ],
  ['a refusal without a word', async () => ({ ok: false, motivo: '' }) as const, 'não deu'],
  [
    'a text that is too long',
    () => Promise.reject(new Error('E_SCHEMA')),
    'não coube: o texto é longo demais. encurte e tente de novo',
  ],
  ['a failure', () => Promise.reject(new Error('E_INTERNAL')), 'não deu'],
])('%s is told, and the next change leaves all the same', async (_nome, pedido, texto) => {
  // Both are queued at once: the failure of the first must not break the chain that the second
  // waits on. Exactly one notice is expected, so the success stays silent.
  const ordem = [aplicar(pedido), aplicar(feito)]
  expect(await Promise.all(ordem)).toEqual([false, true])
  expect(avisos.valor).toMatchObject([{ texto, tom: 'erro' }])
})
