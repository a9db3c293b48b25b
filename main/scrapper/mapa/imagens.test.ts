/*
 * Asks the image server over real HTTP, while a double stands in for the service outside: it
 * records what it is asked in `pedidos` and fails when `quebrado` says so. One server serves all
 * the tests, because `enderecoDasImagens` remembers its address, but each test gets a data folder
 * of its own, so an image kept by one can't answer another.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { desviar } from '../../../test/apoio/desviar'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { type GooglePlacesDeTeste, servirGooglePlaces } from '../../../test/dubles/googlePlaces'
import { usarPastaDeDados } from '../../base/disco/dados'
import { enderecoDasImagens, lerCaminho } from './imagens'

let servicos: GooglePlacesDeTeste
let endereco = ''
beforeAll(async () => {
  servicos = await servirGooglePlaces()
  await desviar(servicos.arquivo)
  endereco = await enderecoDasImagens()
})
afterAll(() => servicos.fechar())
beforeEach(async () => {
  usarPastaDeDados(await pastaDoTeste())
  servicos.pedidos.length = 0
  servicos.quebrado = () => false
})

const pedir = async (caminho: string) => {
  const resposta = await fetch(endereco + caminho)
  const bytes = Buffer.from(await resposta.arrayBuffer())
  return { status: resposta.status, bytes, tipo: resposta.headers.get('content-type') }
}

test('each image is fetched once, and from then on it is there without a network', async () => {
  const todas = await Promise.all(Array.from({ length: 5 }, () => pedir('/13/3042/4653.png')))
  // From here on the service fails, so the sixth request can only be answered from the file that
  // the first five left.
  servicos.quebrado = () => true
  todas.push(await pedir('/13/3042/4653.png?v=1'))
  for (const { status, tipo, bytes } of todas) {
    expect([status, tipo]).toEqual([200, 'image/png'])
    expect(bytes.equals(todas[0]!.bytes)).toBe(true)
  }
  expect(todas[0]!.bytes.subarray(1, 4).toString()).toBe('PNG')
  expect(servicos.pedidos.map(({ url }) => url)).toEqual(['https://tile.openstreetmap.org/13/3042/4653.png'])
  expect(servicos.pedidos[0]!.cabecalhos['user-agent']).toMatch(/^Mivo/)
})

test('what the service refuses is asked for again', async () => {
  servicos.quebrado = () => true
  // The service's own status is passed on. A failed download leaves no file and no entry in
  // `emCurso`, so the next request starts afresh.
  expect((await pedir('/3/5/2.png')).status).toBe(503)
  servicos.quebrado = () => false
  expect((await pedir('/3/5/2.png')).status).toBe(200)
})

test('a page that was not told the address gets nothing', async () => {
  await pedir('/3/5/2.png')
  // The absolute path replaces the secret part of `endereco`, so even an image that is already on
  // disk is refused.
  expect((await fetch(new URL('/3/5/2.png', endereco))).status).toBe(404)
  expect(await enderecoDasImagens()).toBe(endereco)
})

// Zoom z has 2 ** z columns and rows, counted from 0: at 19 the last is 524287, and at 0 a column
// 1 doesn't exist.
test.each([
  ['/0/0/0.png', '0/0/0.png'],
  ['/19/524287/524287.png?v=1', '19/524287/524287.png'],
  ['/0/1/0.png', undefined],
  ['/20/0/0.png', undefined],
  ['/1/0/0.jpg', undefined],
  ['/1/0/0.png/', undefined],
  ['/1/0/../0.png', undefined],
])('the path %s', (url, caminho) => {
  expect(lerCaminho(url)).toBe(caminho)
})
