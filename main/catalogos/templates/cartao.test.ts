/*
 * Checks how a template gets its name, its cover candidates and finally its whole card. Two tables
 * feed plain text to one function each; the last test builds cards against test servers answering
 * for GitHub's hosts. Those servers share one handler, which counts requests and can drop
 * connections, so the steps of that test depend on their order: fetch, ask again, then lose the
 * network.
 */
import type { RequestListener } from 'node:http'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TemplateDeSite } from '../../../shared/registros/templates'
import { desviar } from '../../../test/apoio/desviar'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { type Hosts, servirHosts } from '../../../test/dubles/hosts'
import { usarPastaDeDados } from '../../base/disco/dados'
import { imagensDoReadme } from './capas/doReadme'
import { cartaoDoTemplate, nomeDoTitulo } from './cartao'

// "home" is generic, so the next part, "Acme", wins. A title that is nothing but a generic word
// stays as it is, hence "demo". The hyphens in "Pão-de-mel" have no spaces around them and don't
// split it.
test.each([
  ['Padaria Sol – Restaurant HTML Template', 'Padaria Sol'],
  ['home | Acme', 'Acme'],
  ['Pão-de-mel: doces', 'Pão-de-mel'],
  ['  demo ', 'demo'],
  ['Document', ''],
  ['', ''],
])('a site titled "%s" is called "%s"', (titulo, nome) => {
  expect(nomeDoTitulo(titulo)).toBe(nome)
})

/**
 * The closing slash matters: without it `new URL` would drop `main` when it resolves a relative
 * path.
 */
const RAIZ = 'https://raw.githubusercontent.com/ana/coffee/main/'

test.each([
  [
    '![Build](https://ci.example/badge.svg) ![](a.png) <img width="9" src="./img/preview 1.jpg">',
    ['img/preview%201.jpg', 'a.png'],
  ],
  ['![Tela](/docs/tela%20a.png?raw=true "Tela") ![](logo.png)', ['docs/tela%20a.png?raw=true']],
  [
    '![](https://outra.example/a.png) ![](//cdn.padaria.example/b.webp)',
    ['https://cdn.padaria.example/b.webp'],
  ],
  [
    '![](https://user-images.githubusercontent.com/1/2.png)',
    ['https://user-images.githubusercontent.com/1/2.png'],
  ],
])('of "%s" a cover can be made from %j', (texto, imagens) => {
  const esperadas = imagens.map(imagem => new URL(imagem, RAIZ).href)
  expect(imagensDoReadme(texto, RAIZ, 'https://www.padaria.example/')).toEqual(esperadas)
})

let hosts: Hosts
let pedidos = 0
let semRede = false

beforeAll(async () => {
  const tela = await sharp({ create: { width: 900, height: 600, channels: 3, background: '#c63' } })
    .png()
    .toBuffer()
  // `some.png` is missing here on purpose: it gets a 404, so the cover has to come from the second
  // picture.
  const arquivos: Record<string, string | Buffer> = {
    '/ana/padaria/main/README.md': '![](some.png) ![](tela.png)',
    '/ana/padaria/main/tela.png': tela,
    '/ana': tela,
  }
  const atender: RequestListener = ({ url = '', socket }, resposta) => {
    // Dropped before it is counted, so `pedidos` holds answered requests.
    if (semRede) return void socket.destroy()
    pedidos += 1
    resposta.statusCode = arquivos[url] ? 200 : 404
    resposta.end(arquivos[url])
  }
  hosts = await servirHosts({
    'codeload.github.com': atender,
    'raw.githubusercontent.com': atender,
    'avatars.githubusercontent.com': atender,
    'ana.github.io': atender,
  })
  await desviar(hosts.arquivo)
})
afterAll(() => hosts.fechar())

const template = (repo: string) =>
  ({
    repo,
    ramo: 'main',
    demo: '',
    autor: 'Ana Luz',
    foto: 'https://avatars.githubusercontent.com/ana',
  }) as TemplateDeSite

test('a card that was there once needs no network, and any other one is soon told that there is none', async () => {
  usarPastaDeDados(await pastaDoTeste())
  const cartao = await cartaoDoTemplate('ana--padaria', template('ana/padaria'))
  expect(cartao).toMatchObject({ nome: 'Ana Luz', letras: 'AL', tituloDoSite: '' })
  expect([cartao.foto, cartao.capa]).toEqual([
    expect.stringMatching(/^data:/),
    expect.stringMatching(/^data:/),
  ])

  const antes = pedidos
  expect(await cartaoDoTemplate('ana--padaria', template('ana/padaria'))).toEqual(cartao)
  expect(pedidos).toBe(antes)
  semRede = true
  // The same photograph is still had from the first card, but this repository's README was never
  // fetched. No cover and no network make the card provisional.
  expect(await cartaoDoTemplate('ana--outra', template('ana/outra'))).toEqual({
    ...cartao,
    capa: null,
    provisorio: true,
  })
  // Without a template the letters come from the id: "bia--oficina" gives BO.
  expect(await cartaoDoTemplate('bia--oficina', null)).toMatchObject({
    nome: '',
    letras: 'BO',
    capa: null,
    foto: null,
  })
})
