// Pages as the outside has them, in a real Chromium: ones that hang, that would go elsewhere, that leave things behind.
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as pausa } from 'node:timers/promises'
import { BrowserWindow, screen } from 'electron'
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { fecharCamada, subirCamada } from '../../../test/apoio/camada'
import { type Servidor, servir } from '../../../test/apoio/servidor'
import { retratar } from './foto'
import { abrirOculta } from './oculta'
import { sobrepor } from './sobreposta'

/**
 * For pages that do answer: five seconds is far more than a local server needs.
 */
const PACIENCIA = { prazo: 5_000, repouso: 0 }

let pasta: string
let servidor: Servidor
let site: string
/**
 * Each address that reached the server, noted even when no answer follows.
 */
let pedidos: string[] = []

beforeAll(async () => {
  pasta = await mkdtemp(join(tmpdir(), 'mivo-'))
  await subirCamada(pasta)
  servidor = await servir(({ url = '' }, resposta) => {
    pedidos.push(url)
    // The response is never ended, so whoever asks for this address keeps waiting, be it a page or
    // the image in "/rastreada".
    if (url === '/calado') return
    const rastreador = url === '/rastreada' ? '<img src="/calado">' : ''
    resposta.setHeader('content-type', 'text/html').end(`<h1>Padaria</h1>${rastreador}`)
  })
  site = servidor.url
})
afterAll(async () => {
  await fecharCamada()
  servidor.fechar()
  // Retried because the folder can't be removed while something still holds a file in it.
  await rm(pasta, { recursive: true, force: true, maxRetries: 5 })
})

const abrir = (particao = 'mivo-teste', permitida = (url: string) => url.startsWith(site)) =>
  abrirOculta({ particao, permitida, width: 800, height: 600 })

test('a page that never answers keeps nobody waiting, and another one opens in its window', {
  timeout: 30_000,
}, async () => {
  const pagina = abrir()
  expect(await pagina.ir(`${site}/calado`, { prazo: 300, repouso: 0 })).toBeUndefined()
  expect(await pagina.ir(site, PACIENCIA)).toBe(200)
  // The script answers 1 before its timer fires. Only then does the endless loop begin, so the
  // next question gets no answer.
  expect(await pagina.perguntar('setTimeout(() => { for (;;); }); 1')).toBe(1)
  expect(await pagina.perguntar('1')).toBeUndefined()
  // In vistas.ts a script gets 15 seconds and the farewell to a page 5 more before its process is
  // ended. This deadline has to outlast that farewell, and the test's 30 seconds have to hold
  // both.
  expect(await pagina.ir(site, { prazo: 20_000, repouso: 0 })).toBe(200)
  pagina.fechar()
})

// The second value tells whether the process must end. The last loop runs for 1.5 seconds, less
// than the 5 that `soltar` waits, so that page still answers and keeps its process.
test.each([
  ['for (;;);', true],
  ['for (;;) alert("de novo")', true],
  ['for (const fim = Date.now() + 1_500; Date.now() < fim; );', false],
])(
  'a page gives way to the next, and only one that never would loses its process: %s',
  async (ocupada, termina) => {
    const janela = new BrowserWindow({ show: false })
    const vista = sobrepor(janela, { particao: 'mivo-teste', permitida: () => true })
    const terminou = vi.fn()
    vista.view.webContents.on('render-process-gone', terminou)
    await vista.ir(site)
    await vista.perguntar(`setTimeout(() => { ${ocupada} })`)
    // Gives the timer time to fire, so that the page is already busy when the next one is asked
    // for.
    await pausa(100)
    await vista.ir(`${site}/outra`)
    expect(await vista.perguntar('location.pathname')).toBe('/outra')
    expect(terminou).toHaveBeenCalledTimes(termina ? 1 : 0)
    janela.destroy()
  },
)

test('a page whose tracker never answers can be read once its time is up', async () => {
  const pagina = abrir()
  // The open image request holds back the end of loading, so the 500 ms run out although the
  // heading is already there.
  expect(await pagina.ir(`${site}/rastreada`, { prazo: 500, repouso: 0 })).toBeUndefined()
  expect(await pagina.temTexto()).toBe(true)
  pagina.fechar()

  const janela = new BrowserWindow({ show: false })
  const vista = sobrepor(janela, { particao: 'mivo-teste', permitida: () => true })
  await vista.irNoPrazo(`${site}/rastreada`, 500)
  expect(await vista.perguntar('document.body.innerText')).toBe('Padaria')
  janela.destroy()
})

test('a page has the size that it is given, also where the screen is smaller', async () => {
  // The work area is 720 high and the page asks for 844: a window cut to fit the screen would fail
  // the check on height.
  const notebook = { ...screen.getPrimaryDisplay(), workArea: { x: 0, y: 0, width: 1366, height: 720 } }
  const tela = vi.spyOn(screen, 'getPrimaryDisplay').mockReturnValue(notebook)
  onTestFinished(() => tela.mockRestore())
  const pagina = abrirOculta({ particao: 'mivo-teste', permitida: () => true, width: 390, height: 844 })
  await pagina.ir(site, PACIENCIA)
  expect(await pagina.perguntar('[innerWidth, innerHeight]')).toEqual([390, 844])
  expect(await retratar(pagina)).toMatchObject({ largura: 390, altura: 844 })
  pagina.fechar()
})

test('a page is taken only where it may go itself, as things stand', async () => {
  const permitidas: string[] = []
  // The list is read at each call, so an address pushed later counts for the page that is already
  // open.
  const pagina = abrir('mivo-teste', url => permitidas.includes(url))
  pedidos = []
  expect(await pagina.ir(`${site}/moldura`, PACIENCIA)).toBe(0)
  // An empty list shows that the refusal came before anything went over the network.
  expect(pedidos).toEqual([])
  permitidas.push(`${site}/moldura`)
  expect(await pagina.ir(`${site}/moldura`, PACIENCIA)).toBe(200)
  pagina.fechar()
})

// What two visits in a row find. Without "persist:" the storage is emptied once the page is gone;
// with it, the second visit finds the "1" left by the first.
test.each([
  ['mivo-teste', ['undefined', 'undefined']],
  ['persist:mivo-teste', ['undefined', '1']],
])('what the next page finds in %s: %j', async (particao, achado) => {
  const visitar = async () => {
    const pagina = abrir(particao)
    await pagina.ir(site, PACIENCIA)
    // `String` makes a missing value the text "undefined", which can't be confused with the plain
    // undefined that `perguntar` gives for a failure.
    const antes = await pagina.perguntar(
      'const antes = String(localStorage.visita); localStorage.visita = 1; antes',
    )
    pagina.fechar()
    await pausa(300) // Long enough for the next page to get the same partition.
    return antes
  }
  // The elements are evaluated in order, so the second visit begins only after the first has
  // closed its page and paused.
  expect([await visitar(), await visitar()]).toEqual(achado)
})
