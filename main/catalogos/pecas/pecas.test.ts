/*
 * Takes the gallery from an empty data folder through download and search to failed downloads and
 * the next start, with handlers here answering for the two GitHub hosts. The handlers read sha and
 * pacote at each request, so a test changes what is published by assigning to them, and they note
 * each URL in pedidos, which shows what was asked and in what order. Before each test these go
 * back to their defaults and the data folder is a new one.
 */
import { strToU8, zipSync } from 'fflate'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { ProgressoDasPecas } from '../../../shared/registros/pecas'
import { desviar } from '../../../test/apoio/desviar'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { type Hosts, servirHosts } from '../../../test/dubles/hosts'
import { pastaDeDados, usarPastaDeDados } from '../../base/disco/dados'
import { acharPeca, buscar, estado, sincronizar } from './pecas'

const peca = (autor: string, tags: string) =>
  strToU8(
    `<a class="b">Oi</a>\n<style>\n/* From Uiverse.io by ${autor}  - Tags: ${tags} */\n.b{color:red}\n</style>`,
  )

/**
 * Three pieces have a style sheet and are kept; the one with only Tailwind classes counts as
 * 'sem-css', and the README adds to neither number. Jane has two kept pieces in different kinds
 * and joe one, which the searches by author and kind rely on.
 */
const PACOTE = zipSync({
  'galaxy-main/README.md': strToU8('# Galaxy'),
  'galaxy-main/Buttons/jane_cool-btn.html': peca('jane', 'button, neon'),
  'galaxy-main/Buttons/joe_old-cat-7.html': peca('joe', 'button, gradient'),
  'galaxy-main/Cards/jane_red-fox-1.html': peca('jane', 'card, hover'),
  'galaxy-main/Cards/jane_red-fox-2.html': strToU8('<p class="p-4">Tailwind</p>'),
})

let hosts: Hosts
let pedidos: string[] = []
/**
 * Null makes the download answer 404.
 */
let pacote: Uint8Array | null
let sha: string

beforeAll(async () => {
  hosts = await servirHosts({
    'api.github.com': ({ url = '' }, resposta) => {
      pedidos.push(url)
      resposta.end(JSON.stringify([{ sha }]))
    },
    'codeload.github.com': ({ url = '' }, resposta) => {
      pedidos.push(url)
      resposta.writeHead(pacote ? 200 : 404).end(pacote)
    },
  })
  await desviar(hosts.arquivo)
})
afterAll(() => hosts.fechar())
beforeEach(async () => {
  usarPastaDeDados(await pastaDoTeste())
  pedidos = []
  pacote = PACOTE
  // Has to be 7 to 40 hexadecimal digits, or the commit is read as null.
  sha = 'a'.repeat(40)
})

const COMMITS = '/repos/uiverse-io/galaxy/commits?per_page=1'
/**
 * No filter, and a page of 48, which holds all 45 pieces there are after a download. The searches
 * below look at one page only, so a smaller one could hide results.
 */
const TUDO = { busca: '', tipo: '', pagina: 0, porPagina: 48 }

// Without a local collection estado says precisaAtualizar at once, without asking for a commit,
// even though buscar has already marked the gallery as looked at.
test('before the first download the gallery has Mivo’s own blocks, and nobody asks the network', async () => {
  const { itens, total } = await buscar(TUDO)
  expect(itens[0]).toMatchObject({ id: 'card-hover-3d', tipo: 'bloco', licenca: 'propria', fonte: 'Mivo' })
  const { tipos, ...resto } = await estado()
  expect(resto).toMatchObject({ temAcervo: false, guardadas: total, baixadoEm: null, precisaAtualizar: true })
  expect(tipos).toHaveLength(12)
  expect(tipos[0]).toMatchObject({ id: 'bloco', quantas: (await buscar({ ...TUDO, tipo: 'bloco' })).total })
  expect(pedidos).toEqual([])
})

test('the collection comes when it’s asked for, and is found by name, tag and author', async () => {
  const progresso: ProgressoDasPecas[] = []
  // Two calls at once share one run: both get the same object, and each address is asked once.
  const [feito, junto] = await Promise.all([sincronizar(cada => progresso.push(cada)), sincronizar(() => {})])
  expect(feito).toMatchObject({ ok: true, estado: { sha, guardadas: 3, descartadas: { 'sem-css': 1 } } })
  expect(junto).toBe(feito)
  expect(pedidos).toEqual([COMMITS, '/uiverse-io/galaxy/zip/refs/heads/main'])
  expect(progresso.map(({ fase, feitos, total }) => `${fase} ${feitos}/${total}`)).toEqual([
    ...['conferindo 0/0', 'baixando 0/1', 'lendo 1/1', 'gravando 1/1', 'pronto 1/1'],
  ])

  const { tipos, ...resto } = await estado()
  expect(resto).toMatchObject({ temAcervo: true, guardadas: 45, foraSemCss: 1, foraGrandes: 0 })
  expect(tipos.filter(({ quantas }) => quantas).map(({ id, quantas }) => `${id} ${quantas}`)).toEqual([
    ...['bloco 42', 'botao 2', 'cartao 1'],
  ])

  // Mivo's blocks are left out, so that only downloaded pieces are compared. 'jane degrade' finds
  // nothing because the two words are in different pieces.
  const achar = async (busca: string, tipo = '') =>
    (await buscar({ ...TUDO, busca, tipo })).itens.filter(({ fonte }) => fonte !== 'Mivo').map(({ id }) => id)
  expect(await achar('NEON botao')).toEqual(['uv-botao-cool-btn'])
  expect(await achar(' jane ')).toEqual(['uv-botao-cool-btn', 'uv-cartao-red-fox-1'])
  expect(await achar('jane', 'cartao')).toEqual(['uv-cartao-red-fox-1'])
  expect(await achar('jane degrade')).toEqual([])
  expect(await acharPeca('uv-botao-cool-btn')).toMatchObject({ licenca: 'mit', fonte: 'Uiverse · jane' })
  expect(await acharPeca('uv-botao')).toBeNull()

  // 45 pieces at 20 a page make 3 pages, counted from 0, so page 7 falls back to page 2 with the
  // last 5.
  const ultima = await buscar({ ...TUDO, pagina: 7, porPagina: 20 })
  expect(ultima).toMatchObject({ total: 45, pagina: 2, paginas: 3, itens: { length: 5 } })
  expect(await buscar({ ...TUDO, tipo: 'aviso' })).toEqual({ total: 0, pagina: 0, paginas: 1, itens: [] })
})

test('when a download comes to nothing, what was there stays', async () => {
  await sincronizar(() => {})
  const antes = await estado()
  // A 404, a zip cut off after 300 bytes and a sound zip without pieces each stop the download at
  // a different step, all of them before 'guardar'.
  for (const [veio, motivo] of [
    [null, 'não consegui baixar o acervo de peças'],
    [PACOTE.slice(0, 300), 'o acervo baixou, mas não deu para ler'],
    [zipSync({ 'README.md': strToU8('#') }), 'o acervo veio sem nenhuma peça'],
  ] as const) {
    pacote = veio
    expect(await sincronizar(() => {})).toEqual({ ok: false, motivo })
  }
  // Compared before buscar runs: once the gallery has been looked at, precisaAtualizar would turn
  // from null to false and the two states would differ.
  expect(await estado()).toEqual(antes)
  expect((await buscar(TUDO)).total).toBe(45)
})

test('whether there is a newer collection is asked once, and only after somebody has looked at it', async () => {
  await sincronizar(() => {})
  usarPastaDeDados(pastaDeDados()) // As at the next start.
  pedidos = []
  sha = 'b'.repeat(40)
  expect((await estado()).precisaAtualizar).toBeNull()
  expect((await buscar(TUDO)).total).toBe(45)
  expect(pedidos).toEqual([])
  // The first call stores its pending question before waiting, so the second waits for the same
  // answer. That makes one request here and one in the download that follows, hence the 2 at the
  // end.
  const [um, outro] = await Promise.all([estado(), estado()])
  expect([um.precisaAtualizar, outro.precisaAtualizar]).toEqual([true, true])
  await sincronizar(() => {})
  expect((await estado()).precisaAtualizar).toBe(false)
  expect(pedidos.filter(pedido => pedido === COMMITS)).toHaveLength(2)
})
