// What the person sees after a change by hand, on a real development server and on files that are served as they are.
import { readFile } from 'node:fs/promises'
import { join, resolve } from 'node:path'
import { setTimeout as pausa } from 'node:timers/promises'
import { BrowserWindow } from 'electron'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import type { HandlerDeps } from '../main/handlers/deps'
import { editor } from '../main/handlers/editor'
import { preview as doPreview } from '../main/handlers/preview'
import { gravar } from '../main/site/editor/arquivoDaPagina'
import { mudarAoVivo } from '../main/site/preview/escritas'
import { installEdicaoBridge } from '../main/site/preview/ouvirPagina'
import { comecar } from '../main/site/preview/pagina'
import { ensurePreview, preview } from '../main/site/preview/vista'
import type { ProjectRecord } from '../main/site/projetos/projeto'
import { iniciarSite, pararSite } from '../main/site/servidor/servidores'
import { EMIT } from '../shared/canais'
import type { WebContents } from '../shell/contents'
import { apagar, pastaNova } from './apoio/aplicacao'
import { fecharCamada, subirCamada } from './apoio/camada'
import { umaPorta } from './apoio/servidor'
import { novoSite } from './apoio/site'
import { sitesDoTeste } from './apoio/sitesDoTeste'

// Vitest moves this call above the imports, when `janela` has no value yet. It works because
// `mainWindow` reads the variable at each call, after beforeAll has set it. The bridge is taken
// from the `out` folder of the working directory, so it must have been built before.
vi.mock('../main/aplicativo/janela/janela', () => ({
  mainWindow: () => janela,
  caminhoDaPonte: () => resolve('out/bridge/preview.cjs'),
}))

let pasta: string
let janela: BrowserWindow
let site: ProjectRecord
let deps: HandlerDeps
let pedir: ReturnType<typeof editor>
/** What the application's page hears. */
const contar = vi.fn()
/**
 * Counts the loads of the preview's main frame, as did-navigate doesn't fire for moves within a
 * page. `mudar` sets it back to zero before each change.
 */
let cargas = 0

beforeAll(async () => {
  pasta = await pastaNova()
  await subirCamada(join(pasta, 'dados'))
  janela = new BrowserWindow({ width: 800, height: 700 })
  await janela.loadURL('data:text/html,Mivo')
  // Nothing that is sent to the application's page arrives there; `contar` records it instead.
  vi.spyOn(janela.webContents, 'send').mockImplementation(contar)
  // The site is handed over as a function because each of the two groups below puts another one
  // into the variable.
  const sites = sitesDoTeste(() => site)
  deps = { sites, preview, ensurePreview, mainWindow: () => janela } as unknown as HandlerDeps
  pedir = editor(deps)
  installEdicaoBridge(deps)
  ensurePreview().setBounds({ x: 0, y: 0, width: 800, height: 700 })
  ensurePreview().view.webContents.on('did-navigate', () => cargas++)
})
afterAll(async () => {
  await fecharCamada()
  await apagar(pasta)
})

const noSite = (codigo: string) => ensurePreview().view.webContents.executeJavaScript(codigo)
/**
 * Puts an expression about the heading into a function: 'titulo.textContent' becomes (titulo =>
 * titulo.textContent)(document.querySelector('#servicos h2')). Without such a heading reading a
 * property throws, which a surrounding waitFor takes as a reason to try again.
 */
const titulo = (o: string) => noSite(`(titulo => ${o})(document.querySelector('#servicos h2'))`)

async function clicar(x: number, y: number): Promise<void> {
  const { cdp } = janela.webContents as unknown as WebContents
  for (const type of ['mousePressed', 'mouseReleased'])
    await cdp.send('Input.dispatchMouseEvent', { type, x, y, button: 'left', clickCount: 1 })
}

/** Makes a change, waits until it is seen, and answers how often the page was loaded for it. */
async function mudar(mudanca: () => Promise<unknown>, visto: () => Promise<void>): Promise<number> {
  // The order matters: the counter is cleared before the change, and read at the very end, so that
  // a late load is counted too.
  cargas = 0
  await mudanca()
  // Both conditions are tried again together until they hold. The change alone isn't enough, since
  // it may be visible in a page that is still loading.
  await vi.waitFor(async () => {
    await visto()
    expect(await noSite('document.readyState')).toBe('complete')
  })
  // The page is where it was from its first picture on: it neither scrolls there nor plays its entrance
  // again.
  const entrando = 'document.getAnimations().filter(({ playState }) => playState === "running").length'
  // The inner callback runs one frame after the outer one, so at least one picture lies between
  // them, and the values are those of a page that has been drawn. The result is the scroll
  // position and the number of running animations, here [300, 0].
  const aVista = `requestAnimationFrame(() => requestAnimationFrame(() => pronta([scrollY, ${entrando}])))`
  expect(await noSite(`new Promise(pronta => ${aVista})`)).toEqual([300, 0])
  // If the page were loaded twice, the second load would come within this time.
  await pausa(500)
  expect(await noSite('scrollY')).toBe(300)
  return cargas
}

describe.each([
  ['a development server', 'vite'],
  ['files that are served as they are', 'estatico'],
] as const)('on %s', (_servidor, tipo) => {
  beforeAll(async () => {
    // The kind serves as folder and as id too, so the two groups share neither files nor a running
    // server.
    site = { ...(await novoSite(join(pasta, tipo), 'Padaria')), id: tipo, tipo }
    const mostrar = (porta: number) => ensurePreview().load(porta, comecar(site, porta))
    await iniciarSite(site, await umaPorta(), { log: () => {}, etapa: () => {}, mostrar })
    // The heading is asked for until it is there, for ten seconds at most, because turning on the
    // edit mode needs a page that has loaded.
    await vi.waitFor(() => titulo('titulo.textContent'), 10_000)
    await doPreview(deps).PREVIEW_MODO_EDICAO({ projectId: site.id, on: true })
    // All changes start from 300 pixels, the position that `mudar` expects afterwards. An instant
    // jump doesn't depend on smooth scrolling that the site may have in its styles.
    await noSite('scrollTo({ top: 300, behavior: "instant" })')
  })
  afterAll(() => pararSite(site.id))

  // The place of the heading that `titulo` reads, so text and colour are changed and checked on
  // the same element.
  const onde = { secao: 2, caminho: [0, 0] }
  const escrever = (texto: string) => pedir.EDITOR_TEXTO_NO({ projectId: site.id, ...onde, texto })
  const pintar = (color: string) => pedir.EDITOR_ESTILO_NO({ projectId: site.id, ...onde, props: { color } })
  const diz = (texto: string) => async () => expect(await titulo('titulo.textContent')).toBe(texto)
  const temCor = (cor: string) => async () => expect(await titulo('getComputedStyle(titulo).color')).toBe(cor)

  test('a new text is there after one load, and the page can be edited again', async () => {
    // The text is there at once, and the page as its file has it comes after that.
    const carregado = async () => {
      // The load is asked for first: the new text is visible before it, and without this line
      // `mudar` would go on to measure the page that is about to be replaced.
      expect(cargas).toBe(1)
      await diz('Pães')()
    }
    expect(await mudar(() => escrever('Pães'), carregado)).toBe(1)
    // Messages from before the load are forgotten, so the selection reported below must come from
    // the click in the newly loaded page.
    contar.mockClear()
    await clicar(4, 650)
    const selecionado = expect.objectContaining({ tipo: 'selecionado' })
    await vi.waitFor(() => expect(contar).toHaveBeenCalledWith(EMIT.PREVIEW_EDICAO, selecionado))
  })

  test('the first look of its own takes one load, and later ones none, however quickly they follow', async () => {
    expect(await mudar(() => pintar('#010203'), temCor('rgb(1, 2, 3)'))).toBe(1)
    // Red comes first and is overtaken 15 milliseconds later. The page has to end at rgb(4, 5, 6),
    // which is #040506, and must not be loaded for either of them.
    const duas = async () => {
      await pintar('red')
      // The page has the first change by then, and the server sees no second one so soon.
      await pausa(15)
      await pintar('#040506')
    }
    expect(await mudar(duas, temCor('rgb(4, 5, 6)'))).toBe(0)
  })

  test('a change that takes its time for several files is seen once, with all of them', async () => {
    // Just the first occurrence of `de` is replaced, and a text without it is written back
    // unchanged. The files must therefore be as the two tests before left them, with Pães in the
    // page and #040506 in the styles.
    const trocar = async (rel: string, de: string, para: string) => {
      const texto = await readFile(join(site.realRoot, rel), 'utf8')
      expect(await gravar(site.realRoot, rel, texto.replace(de, para))).toBe(true)
    }
    const devagar = async () => {
      await trocar('index.html', 'Pães', 'Bolos')
      // The page file is already changed while the styles still wait for 200 milliseconds. A load
      // in this gap would show the new text in the old colour and be followed by another one,
      // which makes two instead of the expected one.
      await pausa(200)
      await trocar('mivo-estilos.css', '#040506', '#070809')
    }
    const ambos = async () => {
      await diz('Bolos')()
      await temCor('rgb(7, 8, 9)')()
    }
    expect(await mudar(() => mudarAoVivo(site, devagar), ambos)).toBe(1)
  })
})
