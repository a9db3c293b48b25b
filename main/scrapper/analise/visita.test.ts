// Sites as businesses have them, opened in a real Chromium: what may be said of each, and what of none.
import { mkdtemp, rm } from 'node:fs/promises'
import type { ServerResponse } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { fecharCamada, subirCamada } from '../../../test/apoio/camada'
import { desviar } from '../../../test/apoio/desviar'
import { type Servidor, servir } from '../../../test/apoio/servidor'
import { type Hosts, servirHosts } from '../../../test/dubles/hosts'
import type { Bitmap } from '../../aplicativo/vistas/foto'
import { type Visita, visitar } from './visita'

/** With words that also stand in questions about somebody's age, and on pages that keep people out. */
const TEXTO = `<p>${'Pão de qualidade toda manhã, bolos por encomenda e café para um momento só seu. '.repeat(7)}</p>`
const LARGA = `${TEXTO}<table width="900"><tr><td nowrap>${'Pães e bolos, tortas e salgados. '.repeat(6)}</table>`

const html = (resposta: ServerResponse, corpo: string, status = 200) =>
  resposta
    .writeHead(status, { 'content-type': 'text/html; charset=utf-8' })
    .end(`<!doctype html><meta name="viewport" content="width=device-width"><title>Sol</title>${corpo}`)

const paraOutro = (resposta: ServerResponse, location: string) => resposta.writeHead(302, { location }).end()

/** Whether the host that tells of a network is there. */
let rede = true
/** How many more times a site is being restarted when somebody comes. */
let reinicios = 1
let pasta: string
let hosts: Hosts
let semCadeado: Servidor
const pedidos: string[] = []
beforeAll(async () => {
  pasta = await mkdtemp(join(tmpdir(), 'mivo-'))
  await subirCamada(pasta)
  semCadeado = await servir(({ url = '' }, resposta) => {
    pedidos.push(url)
    html(resposta, TEXTO)
  })
  hosts = await servirHosts(
    {
      'codeload.github.com': ({ socket }, resposta) => void (rede ? resposta.end() : socket.destroy()),
      'mudou.example': (_, resposta) => void paraOutro(resposta, 'https://largo.example/loja'),
      'largo.example': (_, resposta) => void html(resposta, LARGA),
      'dois.example': ({ headers }, resposta) =>
        void html(resposta, headers['user-agent']?.includes('Mobile') ? TEXTO : LARGA),
      'tardio.example': (_, resposta) =>
        void html(
          resposta,
          `<script>setTimeout(() => { document.body.innerHTML = '${TEXTO}' }, 4000)</script>`,
        ),
      // This page arranges itself only once, for the window that it finds.
      'arrumado.example': (_, resposta) =>
        void html(
          resposta,
          `<body><script>document.body.style.background = innerWidth < 600 ? 'black' : 'white'</script>
            <div style="height: 3000px">${TEXTO}`,
        ),
      'antigo.example': (_, resposta) =>
        void resposta
          .writeHead(200, { 'content-type': 'text/html; charset=utf-8' })
          .end(
            `${TEXTO}<div style="position: absolute; left: 900px; top: 0; padding: 40px; background: black">`,
          ),
      'quebrado.example': (_, resposta) => void html(resposta, 'Sem banco de dados', 500),
      'cardapio.example': (_, resposta) =>
        void resposta.writeHead(200, { 'content-type': 'application/pdf' }).end('%PDF-1.4'),
      // This page looks around in the network of whoever opens it.
      'curioso.example': (_, resposta) =>
        void html(
          resposta,
          `${TEXTO}<script>fetch('${semCadeado.url}/segredo', { mode: 'no-cors' })</script>`,
        ),
      'barrado.example': (_, resposta) => void html(resposta, 'Verificando se você é humano', 403),
      'perfil.example': (_, resposta) => void paraOutro(resposta, 'https://www.instagram.com/sol'),
      'www.instagram.com': (_, resposta) => void html(resposta, TEXTO),
      'mudo.example': () => {},
      'com-rastreador.example': ({ url }, resposta) => {
        if (url === '/') html(resposta, `${TEXTO}<img src="/nunca-chega">`)
      },
      'cai.example': ({ socket }) => void socket.destroy(),
      // Only this name is in the certificate.
      'www.so-com-www.example': (_, resposta) => void html(resposta, TEXTO),
      'so-com-www.example': null,
      'reinicia.example': ({ url }, resposta) => {
        const foraDoAr = url === '/' && reinicios-- > 0
        html(resposta, TEXTO, foraDoAr ? 503 : 200)
      },
      'recusa.example': (_, resposta) => void html(resposta, 'Forbidden', 403),
      'vitrine.example': ({ url }, resposta) =>
        void html(resposta, url === '/' ? '<a href="/loja" target="_blank">Entrar no site</a>' : TEXTO),
      'adega.example': (_, resposta) =>
        void html(
          resposta,
          `Você é maior de 18 anos? <button onclick="document.body.innerHTML = '${TEXTO}'">Sim</button>`,
        ),
      'festa.example': (_, resposta) => void html(resposta, 'Só com convite <button>Entrar</button>'),
      'clube.example': (_, resposta) =>
        void html(resposta, 'Sócios <form><input type="password"><button>Entrar</button></form>'),
      // The stand-in's certificate doesn't name this host.
      'alheio.example': null,
    },
    { hosts: { 'sem-cadeado.example': semCadeado.porta } },
  )
  await desviar(hosts.arquivo)
})
afterAll(async () => {
  await fecharCamada()
  await hosts.fechar()
  semCadeado.fechar()
  await rm(pasta, { recursive: true, force: true, maxRetries: 5 })
})

async function ver(host: string) {
  const primeira = await visitar(`https://${host}`)
  const visita = primeira === 'caiu' ? await visitar(`https://${host}`, true) : primeira
  if (!visita || visita === 'caiu') return null
  const { desktop, celular, medidas, abertura } = visita
  const { abriu, status, url, soHttp, demorou } = abertura
  if (!abriu) return { soHttp, demorou }
  if (!medidas) return { status }
  expect([desktop?.largura, desktop?.altura, celular?.largura, celular?.altura]).toEqual([
    1200, 640, 390, 844,
  ])
  return {
    status,
    url,
    estoura: medidas.scrollWidth! > 414,
    texto: medidas.textoVisivel && medidas.textoVisivel > 320,
  }
}

test('only what its visitors meet is said of a site', { timeout: 120_000 }, async () => {
  const esperado = {
    'mudou.example': { status: 200, url: 'https://largo.example/loja', estoura: true, texto: true },
    // Phones get a page of their own here.
    'dois.example': { status: 200, url: 'https://dois.example/', estoura: false, texto: true },
    'tardio.example': { status: 200, url: 'https://tardio.example/', estoura: false, texto: true },
    'com-rastreador.example': {
      status: 200,
      url: 'https://com-rastreador.example/',
      estoura: false,
      // It was stopped, and more may have been to come.
      texto: undefined,
    },
    'quebrado.example': { status: 500 },
    'cardapio.example': { status: 200 },
    'so-com-www.example': {
      status: 200,
      url: 'https://www.so-com-www.example/',
      estoura: false,
      texto: true,
    },
    'reinicia.example': { status: 200, url: 'https://reinicia.example/', estoura: false, texto: true },
    // These ask something first.
    'vitrine.example': { status: 200, url: 'https://vitrine.example/loja', estoura: false, texto: true },
    'adega.example': { status: 200, url: 'https://adega.example/', estoura: false, texto: true },
    // A guard stands before the site, or the address is a profile's: nothing there is the business's own.
    'festa.example': { status: 200 },
    'clube.example': { status: 200 },
    'recusa.example': { status: 200 },
    'barrado.example': { status: 200 },
    'perfil.example': { status: 200 },
    'sem-cadeado.example': { soHttp: true, demorou: false },
    'alheio.example': { soHttp: true, demorou: false },
    'mudo.example': { soHttp: false, demorou: true },
    'cai.example': { soHttp: false, demorou: false },
  }
  const vistos = await Promise.all(Object.keys(esperado).map(async host => [host, await ver(host)]))
  expect(Object.fromEntries(vistos)).toEqual(esperado)

  await ver('curioso.example')
  expect(pedidos).not.toContain('/segredo')

  // Without a network no site opens, and none is to blame.
  rede = false
  expect(await ver('cai.example')).toBeNull()
})

test('the pictures are what a computer and a phone show', { timeout: 60_000 }, async () => {
  const luz = (foto: Bitmap | null | undefined, x: number, y: number) =>
    foto?.pixels[4 * (y * foto.largura + x) + 1]
  const [arrumado, antigo] = await Promise.all(
    ['arrumado', 'antigo'].map(async nome => (await visitar(`https://${nome}.example`)) as Visita),
  )
  expect(luz(arrumado?.desktop, 1199, 600)).toBe(255)
  // The picture reaches to the very edge, where a computer would have a scroll bar.
  expect(luz(arrumado?.celular, 389, 800)).toBe(0)
  // A page that says nothing to phones is shown as a whole, and small.
  expect(luz(antigo?.celular, 375, 20)).toBe(0)
})
