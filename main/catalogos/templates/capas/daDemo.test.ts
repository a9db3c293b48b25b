// Pages as templates have them, in a real Chromium. What belongs to a page is red with white words; what a cover mustn't show is
// blue.
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { fecharCamada, subirCamada } from '../../../../test/apoio/camada'
import { desviar } from '../../../../test/apoio/desviar'
import { type Hosts, servirHosts } from '../../../../test/dubles/hosts'
import { usarPastaDeDados } from '../../../base/disco/dados'
import { capaDaDemo } from './daDemo'

/**
 * The overlays' words are as blue as their background, so white in a cover can only come from the
 * page itself.
 */
const ESTILO = `<style>
  body { margin: 0; background: #c00; color: #fff; font: 90px sans-serif }
  .azul { position: fixed; background: #00f; color: #00f; font-size: 20px }
</style>`
const pagina = (corpo: string) => `<title>Padaria Sol - Template</title>${ESTILO}<h1>Padaria Sol</h1>${corpo}`
/**
 * `JSON.stringify` turns the markup into a quoted string literal, so its own quotes don't end the
 * script's string.
 */
const depois = (ms: number, html: string) =>
  `<script>setTimeout(() => document.body.insertAdjacentHTML('beforeend', ${JSON.stringify(html)}), ${ms})</script>`

/**
 * Each of these must give the same cover: red and white, without blue, and with the expected
 * title. The keys only name the case in the result.
 */
const BOAS = {
  'a curtain that never opens': pagina('<div class="azul" style="inset: 0">Carregando</div>'),
  'a consent banner that comes late': pagina(
    depois(4_000, '<div class="azul" style="bottom: 0; width: 100%">Usamos cookies. <a>Aceitar</a></div>'),
  ),
  'a consent banner that is a web component': pagina(
    `<div><template shadowrootmode="open"><div style="position: fixed; inset: 30% 0 0; background: #00f">
      Usamos cookies. <a>Aceitar</a></div></template></div>`,
  ),
  'a dialog': pagina(
    '<dialog class="azul">Ganhe 10%</dialog><script>document.querySelector("dialog").showModal()</script>',
  ),
  'a chat in the corner': pagina('<div class="azul" style="right: 20px; bottom: 20px">Oi</div>'),
  'a frame over everything': pagina(
    `<p style="font-size: 20px">${'Pão quente todas as manhãs. '.repeat(9)}</p>
    <iframe class="azul" src="data:text/html,Aceita?" style="inset: 0; width: 100%; height: 100%"></iframe>`,
  ),
  'a title that fades in late': `${ESTILO}<title>Padaria Sol - Template</title>
    <style>h1 { opacity: 0; transition: opacity 9s 3s } .veio h1 { opacity: 1 }</style><h1>Padaria Sol</h1>
    <script>setTimeout(() => document.body.classList.add('veio'), 2_000)</script>`,
  'a title that waits for a scroll': pagina('').replace('<h1>', '<h1 data-aos="fade-up" style="opacity: 0">'),
  'words that keep their place': `${ESTILO}<title>Padaria Sol - Template</title>
    <div style="position: fixed; inset: 0; background: #c00"></div>
    <h1 style="position: fixed; left: 30%; top: 30%">Em breve</h1>`,
  'a shop that shows it in a frame': `<title>Loja</title><body style="margin: 0; background: #00f">
    <iframe src="https://padaria.example/" style="width: 100%; height: 700px; margin-top: 60px; border: 0">`,
}

/**
 * None of these may give a cover. The first is used again at the end of the test, picked by its
 * position.
 */
const RUINS = {
  'nothing but a spinner':
    '<body style="margin: 0; background: #c00"><div style="width: 20px; height: 20px; background: #fff">',
  'no style': `<h1>Padaria Sol</h1><p>${'Pão quente todas as manhãs. '.repeat(200)}`,
  'a domain for sale': `${ESTILO}<h1>padaria.example</h1>This domain is for sale!`,
  'an error that counts as found': `${ESTILO}<title>404</title><h1>Nada aqui</h1>`,
  'what its repository says': `${ESTILO}<div class="markdown-body"><h1>padaria</h1>npm install</div>`,
}

/**
 * A page's place in this list is its address: the first is served at `/0`, the next at `/1`. The
 * list must hold the same strings that the test passes to `enderecoDe`, since `indexOf` looks them
 * up by content.
 */
const PAGINAS = Object.values({ ...BOAS, ...RUINS })
const enderecoDe = (html: string) => `https://padaria.example/${PAGINAS.indexOf(html)}`

let pasta: string
let hosts: Hosts
let pedidos: string[] = []
let semRede = false

beforeAll(async () => {
  pasta = await mkdtemp(join(tmpdir(), 'mivo-'))
  usarPastaDeDados(join(pasta, 'dados'))
  await subirCamada(pasta)
  hosts = await servirHosts({
    'padaria.example': ({ url = '' }, resposta) => {
      pedidos.push(url)
      resposta.setHeader('content-type', 'text/html; charset=utf-8')
      // `/3` gives the page at index 3. For `/` the index is -1, and for a path that isn't a
      // number it is NaN; both find nothing and fall back to the plain page, which makes a good
      // cover.
      resposta.end(PAGINAS[Number(url.slice(1) || -1)] ?? pagina(''))
    },
    // A site that has moved, and redirects from its old address.
    'antiga.example': (_pedido, resposta) => {
      resposta.writeHead(301, { location: 'https://padaria.example/' }).end()
    },
    'codeload.github.com': (pedido, resposta) => (semRede ? pedido.socket.destroy() : resposta.end()),
  })
  await desviar(hosts.arquivo)
})
afterAll(async () => {
  await fecharCamada()
  await hosts.fechar()
  await rm(pasta, { recursive: true, force: true, maxRetries: 5 })
})

/** Whether each of the colours occurs in a picture. */
async function cores(imagem: string | null) {
  if (!imagem) return null
  // What follows the comma in a data URL is the base64 of the picture.
  const { data, info } = await sharp(Buffer.from(imagem.split(',')[1]!, 'base64'))
    .raw()
    .toBuffer({ resolveWithObject: true })
  const achadas = { tamanho: `${info.width}x${info.height}`, vermelho: false, branco: false, azul: false }
  // A step is one pixel, with three or four channels; only the first three are read.
  for (let i = 0; i < data.length; i += info.channels) {
    const [r = 0, g = 0, b = 0] = data.subarray(i, i + 3)
    // The limits leave room for what compression does to the colours. The page's red is 204, 0, 0
    // and passes; white has red above 150 too, but its blue is far over 60, so it doesn't count as
    // red.
    if (r > 150 && b < 60) achadas.vermelho = true
    if (r > 220 && g > 220 && b > 220) achadas.branco = true
    if (b > 150 && r < 60) achadas.azul = true
  }
  return achadas
}

test('a cover shows the page as who made it would, or there is none', { timeout: 60_000 }, async () => {
  // All covers are asked for at once. The empty string stands for the address that redirects, as
  // it has no page of its own in the list.
  const fotos = Object.entries({ ...RUINS, ...BOAS, 'another address': '' }).map(async ([qual, html]) => {
    const { imagem, titulo } = await capaDaDemo(html ? enderecoDe(html) : 'https://antiga.example/')
    return [qual, imagem ? { titulo, ...(await cores(imagem)) } : null]
  })
  const boa = {
    ...{ titulo: 'Padaria Sol - Template', tamanho: '720x450' },
    ...{ vermelho: true, branco: true, azul: false },
  }
  expect(Object.fromEntries(await Promise.all(fotos))).toEqual({
    ...Object.fromEntries(Object.keys(BOAS).map(qual => [qual, boa])),
    ...Object.fromEntries(Object.keys(RUINS).map(qual => [qual, null])),
    'another address': boa,
  })

  // From here on nothing may be requested from the page's host: the bad page's refusal and the
  // moved site's cover must both come from what was kept.
  pedidos = []
  const [ruim] = Object.values(RUINS)
  expect((await capaDaDemo(enderecoDe(ruim!))).imagem).toBeNull()
  semRede = true
  expect(await capaDaDemo('https://antiga.example/')).toMatchObject({ titulo: boa.titulo })
  // This address was never photographed, and online it would get the plain page and a cover. Null
  // shows that being offline stopped it.
  expect((await capaDaDemo('https://padaria.example/outra')).imagem).toBeNull()
  expect(pedidos).toEqual([])
})
