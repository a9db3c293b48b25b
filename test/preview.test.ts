/*
 * Loads pages from small local servers into views of a real Electron window, then checks where
 * each view ends up, what the servers were asked for and which blocks were reported. The tests
 * share one window, two sites and the list of blocks, and each gets a fresh `preview`. Those about
 * edit mode, closing and the window's end use the view that `ensurePreview` keeps for the
 * application instead. Setup writes the preload and reroutes the invented hosts before the first
 * view exists. The last test closes the window and puts another in its place.
 */
import { once } from 'node:events'
import { mkdir, writeFile } from 'node:fs/promises'
import type { RequestListener } from 'node:http'
import { join } from 'node:path'
import { BrowserWindow } from 'electron'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { createFerramenta } from '../main/aplicativo/vistas/ferramenta'
import { seguirZoom } from '../main/aplicativo/vistas/sobreposta'
import { setBlockReporter } from '../main/base/security/windows/externo'
import { installGlobalWebContentsGuards } from '../main/base/security/windows/windows'
import { OUTRO_CODIGO } from '../main/site/editor/arquivoDaPagina'
import { editarNaTela, lerPaginaDaTela, RECUSAS } from '../main/site/preview/edicao'
import { comecar, mostrarSite, paginaAberta } from '../main/site/preview/pagina'
import { createPreview, type Preview } from '../main/site/preview/preview'
import { preview as aberta, ensurePreview } from '../main/site/preview/vista'
import type { ProjectRecord } from '../main/site/projetos/projeto'
import { EMIT, PREVIEW_EMIT } from '../shared/canais'
import { apagar, pastaNova } from './apoio/aplicacao'
import { fecharCamada, subirCamada } from './apoio/camada'
import { desviar } from './apoio/desviar'
import { type Servidor, servir } from './apoio/servidor'
import { type Hosts, servirHosts } from './dubles/hosts'

// Vitest lifts this above the imports, before `janela` and `pasta` have values. That works because
// both are read inside functions, at the time of the call, which also lets a window that is
// assigned later take over. A destroyed window counts as none.
vi.mock('../main/aplicativo/janela/janela', () => ({
  mainWindow: () => (janela.isDestroyed() ? null : janela),
  caminhoDaPonte: () => join(pasta, 'ponte.cjs'),
}))

/** A preload in place of the real one, so that the page can read what it was told. */
const PONTE = `
  const { contextBridge, ipcRenderer } = require('electron')
  const ouvidos = []
  for (const canal of ${JSON.stringify(Object.values(PREVIEW_EMIT))})
    ipcRenderer.on(canal, (_evento, valor) => ouvidos.push(valor))
  contextBridge.exposeInMainWorld('ouvidos', () => ouvidos)`

let pasta: string
let janela: BrowserWindow
let preview: Preview
/**
 * Every server started on the way, including those of single tests, is put here so that the end
 * can close it.
 */
const servidores: Servidor[] = []
const bloqueios: string[] = []

interface Site {
  porta: number
  pedidos: string[]
}
let padaria: Site
let loja: Site
let fora: Hosts

/**
 * Starts a site whose paths each misbehave in their own way; any other path answers with the
 * site's name as its title. Nothing is read from a folder, so a page exists here whether or not a
 * file does.
 */
async function abrirSite(nome: string): Promise<Site> {
  const pedidos: string[] = []
  const servidor = await servir(({ url, headers }, resposta) => {
    // Chromium asks for the icon whenever it likes.
    if (url !== '/favicon.ico') pedidos.push(`${headers.host}${url}`)
    // The request stays open without an answer, and a load of it stays pending until something
    // else ends it.
    if (url === '/nunca') return
    if (url === '/presa') {
      // The current request is already in the list, so the first one counts 1 and gets the endless
      // loop, and the second counts 2 and gets the mended page.
      const conserto = pedidos.filter(pedido => pedido.endsWith(url)).length > 1
      return void resposta
        .setHeader('content-type', 'text/html')
        .end(conserto ? '<title>consertada</title>' : '<script>for (;;);</script>')
    }
    // A tenth of a second leaves time for other requests to come in while this page is still
    // loading.
    if (url === '/devagar') return void setTimeout(() => resposta.end(), 100)
    // The root leads on to `/pt/` by script, so one load of it makes two requests. `replace` adds
    // no entry to the history, which a later test counts.
    const manda = { '/': '/pt/', '/fora': 'https://exemplo.com.br/' }[url!]
    const texto = manda ? `<script>location.replace("${manda}")</script>` : `<title>${nome}</title>`
    resposta.setHeader('content-type', 'text/html').end(texto)
  })
  servidores.push(servidor)
  return { porta: servidor.porta, pedidos }
}

const noSite = (codigo: string) => preview.view.webContents.executeJavaScript(codigo)

beforeAll(async () => {
  pasta = await pastaNova()
  // Has to be on the disk before a view is made, as `caminhoDaPonte` names this file.
  await writeFile(join(pasta, 'ponte.cjs'), PONTE)
  const painel: RequestListener = (_pedido, resposta) => void resposta.end('painel')
  fora = await servirHosts({ 'painel.example': painel, 'outro.example': null })
  await desviar(fora.arquivo)
  await subirCamada(pasta)
  installGlobalWebContentsGuards()
  setBlockReporter(({ kind, detail }) => bloqueios.push(`${kind} ${detail}`))
  janela = new BrowserWindow({ width: 1200, height: 800 })
  padaria = await abrirSite('padaria')
  loja = await abrirSite('loja')
})
// Emptied in place, because the reporter pushes to this same array. Vitest runs the returned
// function after the test.
beforeEach(() => {
  preview = createPreview(janela)
  bloqueios.length = 0
  return () => preview.view.webContents.close()
})
afterAll(async () => {
  await fecharCamada()
  for (const { fechar } of servidores) fechar()
  await fora.fechar()
  await apagar(pasta)
})

test('only the site that was loaded last may be gone to', async () => {
  // Nothing has been loaded yet, so no port is accepted and the view keeps its empty address.
  await preview.navegar(padaria.porta, 'contato.html')
  expect(preview.view.webContents.getURL()).toBe('')

  await preview.load(padaria.porta)
  await preview.load(loja.porta)
  await preview.navegar(loja.porta, '../contato.html')
  await preview.navegar(padaria.porta, 'sobre.html')
  const contato = `http://127.0.0.1:${loja.porta}/contato.html`
  expect(preview.view.webContents.getURL()).toBe(contato)

  // The same port under another name and the same address with another port are both foreign
  // origins. The report names the origin without the path, and the request lists prove that
  // neither jump reached a server.
  const recusadas = [`http://localhost:${loja.porta}`, `http://127.0.0.1:${padaria.porta}`]
  for (const origem of recusadas) {
    await noSite(`location.href = '${origem}/saida'; 0`)
    await vi.waitFor(() => expect(bloqueios).toContain(`blocked-navigation ${origem}`))
  }
  expect([...loja.pedidos, ...padaria.pedidos].filter(pedido => pedido.endsWith('/saida'))).toEqual([])
  expect(preview.view.webContents.getURL()).toBe(contato)
})

test('a site that would send its visitors elsewhere at once is there all the same', async () => {
  await preview.load(padaria.porta, 'fora')
  expect(preview.view.webContents.getURL()).toBe(`http://127.0.0.1:${padaria.porta}/fora`)
  expect(bloqueios).toEqual(['blocked-navigation https://exemplo.com.br'])
})

test('a site whose server has nothing at its root begins with the first of its pages', async () => {
  const realRoot = join(pasta, 'em pastas')
  await mkdir(join(realRoot, 'paginas'), { recursive: true })
  // "ajuda" comes first in the alphabet, yet the index page is the one expected to open.
  for (const nome of ['ajuda', 'index']) await writeFile(join(realRoot, 'paginas', `${nome}.html`), '')
  const servidor = await servir(({ url }, resposta) => {
    if (url === '/') resposta.statusCode = 404
    resposta.end(url === '/' ? '' : 'oi')
  })
  servidores.push(servidor)
  await mostrarSite(preview, { id: 'em pastas', realRoot } as ProjectRecord, servidor.porta)
  expect(preview.view.webContents.getURL()).toBe(`http://127.0.0.1:${servidor.porta}/paginas/index.html`)
})

test('the site keeps its place and its width in the page, whatever the zoom', async () => {
  await preview.load(padaria.porta)
  preview.setBounds({ x: 101, y: 51, width: 375, height: 401 })
  // The numbers fit edges that are rounded, not sizes. At 1.6, the top 51 becomes 81.6, so 82, and
  // the bottom 452 becomes 723.2, so 723; the height is the 641 between them, where 401 times 1.6
  // alone would round to 642.
  for (const [zoom, bounds] of [
    [1.6, { x: 162, y: 82, width: 600, height: 641 }],
    [1, { x: 101, y: 51, width: 375, height: 401 }],
  ] as const) {
    janela.webContents.setZoomFactor(zoom)
    seguirZoom()
    expect(preview.view.getBounds()).toEqual(bounds)
    // The site still measures 375 of its own pixels across, because its zoom grows along with its
    // bounds.
    const medidas = () => noSite('[innerWidth, devicePixelRatio.toFixed(1)]')
    // The first zoom of a run takes a moment longer.
    await vi.waitFor(async () => expect(await medidas()).toEqual([375, zoom.toFixed(1)]), 5_000)
  }
})

test('a page that loads itself again doesn’t keep the person from the one that they went to', async () => {
  await preview.load(padaria.porta, 'inicio')
  // The reload fires after 30 ms, while the slow page, which takes 100, is still on its way. The
  // second argument makes the script count as the person's own action.
  await preview.view.webContents.executeJavaScript('setTimeout(() => location.reload(), 30); 0', true)
  await preview.navegar(padaria.porta, 'devagar')
  expect(preview.view.webContents.getURL()).toBe(`http://127.0.0.1:${padaria.porta}/devagar`)
})

test('a load that is overtaken fails, and the newer one is seen', async () => {
  // Turns either outcome into a word. Handling the failure at once also keeps a rejected load from
  // going unhandled while the test waits for something else.
  const fim = (carga: Promise<void>) =>
    carga.then(
      () => 'carregou',
      erro => erro.name,
    )
  await preview.load(padaria.porta)
  const semResposta = fim(preview.load(loja.porta, 'nunca'))
  // Makes sure that the first load is truly under way before it is overtaken. The next one is
  // overtaken before it has had any time at all.
  await vi.waitFor(() => expect(loja.pedidos).toContain(`127.0.0.1:${loja.porta}/nunca`))
  // The site that was shown before has gone already.
  expect(preview.view.webContents.getURL()).toBe('about:blank')
  const malComecada = fim(preview.load(padaria.porta))
  const ultima = fim(preview.load(loja.porta))
  const trocada = 'PaginaTrocadaError'
  expect(await Promise.all([semResposta, malComecada, ultima])).toEqual([trocada, trocada, 'carregou'])
  // A history of one entry means that no overtaken or earlier page can be gone back to.
  await vi.waitFor(async () => expect(await noSite('[document.title, history.length]')).toEqual(['loja', 1]))
})

test('however often a page is reloaded meanwhile, one more reload brings the last change', async () => {
  await preview.load(loja.porta, 'devagar')
  loja.pedidos.length = 0
  const { webContents } = preview.view
  for (let vez = 0; vez < 5; vez++) {
    preview.reload()
    // Waits after the first reload alone, so the other four all arrive while it is running. They
    // share one further reload, which makes two requests instead of five.
    if (!vez) await once(webContents, 'did-start-loading')
  }
  await vi.waitFor(() => expect(loja.pedidos).toHaveLength(2))
  await once(webContents, 'did-finish-load')
  // Counted again after the load has finished, in case a third request had followed.
  expect(loja.pedidos).toHaveLength(2)
})

test('a page in an endless loop is seen once it is mended', async () => {
  // The load is not awaited here, since its page never finishes by itself. Its failure is
  // swallowed, and the end of the test waits until it has settled.
  const presa = preview.load(loja.porta, 'presa').catch(() => {})
  await vi.waitFor(() => expect(preview.view.webContents.getURL()).toMatch(/presa$/))
  preview.reload()
  await vi.waitFor(async () => expect(await noSite('document.title')).toBe('consertada'))
  await presa
})

test('a link takes the open page and its edit mode along, up to one that can not be written', async () => {
  const site = { id: 'padaria', realRoot: join(pasta, 'site') } as ProjectRecord
  await mkdir(site.realRoot)
  for (const nome of ['index', 'sobre nós'])
    await writeFile(join(site.realRoot, `${nome}.html`), `<section>${nome}</section>`)
  // In latin1 the "ã" is a single byte that is not valid UTF-8 before an "o", which makes this the
  // page that can't be written.
  await writeFile(join(site.realRoot, 'antiga.html'), '<section>Gestão</section>', 'latin1')
  const contar = vi.spyOn(janela.webContents, 'send')
  const vista = ensurePreview()
  const naVista = (codigo: string) => vista.view.webContents.executeJavaScript(codigo)

  comecar(site, padaria.porta)
  await vista.load(padaria.porta, 'index.html')
  const naTela = await lerPaginaDaTela(site)
  if (naTela.ok) await editarNaTela(vista, site.id, naTela)
  // On the next page, another element has the place that is chosen here.
  vista.escolher({ secao: 0, caminho: [] })
  // The address has no ending and is percent-encoded, and still has to lead to the file "sobre
  // nós.html".
  await naVista(`location.href = '/sobre%20n%C3%B3s'; 0`)
  const secoes = [expect.objectContaining({ localName: 'section', texto: 'sobre nós' })]
  const modo = { pagina: expect.objectContaining({ children: secoes }), escolhido: null }
  // The preload starts over with each document, so this list holds what the new page was told: the
  // edit mode once, with its own section and nothing chosen.
  await vi.waitFor(async () => expect(await naVista('ouvidos()')).toEqual([modo]))
  expect(paginaAberta(site)).toBe('sobre nós.html')

  // The first has a file in another encoding, the second has no file at all although the server
  // answers for it. Each is refused with its own reason.
  for (const [caminho, motivo] of [
    ['antiga', OUTRO_CODIGO],
    ['outra', RECUSAS.foraDoSite],
  ]) {
    await naVista(`location.href = '/${caminho}'; 0`)
    const recusa = { tipo: 'recusado', motivo }
    await vi.waitFor(() => expect(contar).toHaveBeenLastCalledWith(EMIT.PREVIEW_EDICAO, recusa))
  }
  // After a refusal the page hears nothing of edit mode, and no page of the site counts as open.
  expect([await naVista('ouvidos()'), paginaAberta(site)]).toEqual([[], null])
})

test('a tool stays on its own site, and leaves nothing behind where it was', async () => {
  const { view, ...ferramenta } = createFerramenta(janela)
  const lugar = { x: 10, y: 10, width: 300, height: 200 }
  const nenhum = { x: 0, y: 0, width: 0, height: 0 }
  try {
    await expect(ferramenta.abrir('http://127.0.0.1', lugar)).rejects.toThrow('não permitido')
    await expect(ferramenta.abrir('https://outro.example', lugar)).rejects.toThrow('não abriu') // The certificate names another host.
    expect(view.getBounds()).toEqual(nenhum)
    expect(bloqueios).toEqual([expect.stringMatching(/^cert-error https:\/\/outro\.example \S*ERR_CERT_/)])
    // Clears the certificate's report, so that the last check sees just what happens from here on.
    bloqueios.length = 0

    await ferramenta.abrir('https://painel.example', lugar)
    // The tool is hidden right after it tries to leave. The jump must neither reach the other site
    // nor be reported, and the later `setBounds` must not bring a hidden tool back.
    await view.webContents.executeJavaScript(`location.href = 'http://127.0.0.1:${loja.porta}/saida'; 0`)
    ferramenta.setBounds({ ...lugar, x: 20 })
    expect(view.getBounds().x).toBe(20)
    ferramenta.esconder()
    ferramenta.setBounds(lugar)
    expect(view.getBounds()).toEqual(nenhum)
    await vi.waitFor(() => expect(view.webContents.getURL()).toBe('about:blank'))
    expect([bloqueios, loja.pedidos.filter(pedido => pedido.endsWith('/saida'))]).toEqual([[], []])
  } finally {
    // The cleanup after each test closes `preview` and knows nothing of this view.
    view.webContents.close()
  }
})

test('a site that closes itself leaves nothing behind, and the next one is seen', async () => {
  const primeira = ensurePreview()
  await primeira.load(loja.porta)
  // The delay lets the script return its 0 before the page that runs it is gone.
  await primeira.view.webContents.executeJavaScript('setTimeout(close, 50); 0')
  await vi.waitFor(() => expect(aberta() === null).toBe(true))
  await ensurePreview().load(padaria.porta)
  expect(janela.contentView.children.includes(primeira.view)).toBe(false)
})

test('a site goes with its window, and the next window gets a view of its own', async () => {
  const primeira = ensurePreview()
  expect(ensurePreview()).toBe(primeira)
  await primeira.load(padaria.porta)
  janela.close()
  await vi.waitFor(() => expect(aberta()).toBeNull())
  expect(primeira.view.webContents.isDestroyed()).toBe(true)
  expect(ensurePreview).toThrow('sem janela')

  // Assigning the shared variable is enough for `ensurePreview` to find the new window. The exact
  // list of children shows that nothing of the old view has moved over.
  janela = new BrowserWindow({ width: 1200, height: 800 })
  await janela.loadURL('about:blank')
  await ensurePreview().load(loja.porta)
  expect(janela.contentView.children).toEqual([ensurePreview().view])
})
