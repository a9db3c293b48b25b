import { EventEmitter } from 'node:events'
import type { HandlerDetails, Session, WebContents, WindowOpenHandlerResponse } from 'electron'
import { beforeEach, expect, test, vi } from 'vitest'
import type { SenderKind } from '../../../../shared/contrato'
import { setBlockReporter, setExternalOpener } from './externo'
import {
  installGlobalWebContentsGuards,
  lockDownSession,
  type NavigationPolicy,
  setNavigationPolicy,
  soArquivosDaPagina,
} from './windows'

const { app, dialog } = await vi.hoisted(async () => {
  const { EventEmitter } = await import('node:events')
  return { app: new EventEmitter(), dialog: { showMessageBox: vi.fn() } }
})
vi.mock('electron', () => ({ app, dialog, shell: {} }))

/** Takes note of every handler it is given. */
const anotadora = () =>
  new Proxy({} as Record<string, ReturnType<typeof vi.fn>>, {
    get: (alvo, nome: string) => (alvo[nome] ??= vi.fn()),
  })

class Pagina extends EventEmitter {
  readonly session = anotadora()
  abrir: (detalhes: Pick<HandlerDetails, 'url'>) => WindowOpenHandlerResponse = () => ({ action: 'allow' })
  constructor(readonly id: number) {
    super()
  }
  setWindowOpenHandler(handler: typeof this.abrir) {
    this.abrir = handler
  }
  entrada(type: string) {
    this.emit('input-event', {}, { type })
  }
  /** Whether the page may go there. */
  ir(evento: string, url: string, isMainFrame: boolean): boolean {
    const preventDefault = vi.fn()
    this.emit(evento, { url, isMainFrame, preventDefault })
    return preventDefault.mock.calls.length === 0
  }
}

const relatos: string[] = []
const abertos: string[] = []
setBlockReporter(({ kind, detail }) => relatos.push(`${kind} ${detail}`))
setExternalOpener(url => abertos.push(url))
installGlobalWebContentsGuards()

let ultimoId = 0
function pagina(policy?: NavigationPolicy, opcoes?: Parameters<typeof setNavigationPolicy>[2]): Pagina {
  const wc = new Pagina(++ultimoId)
  app.emit('web-contents-created', {}, wc)
  if (policy) setNavigationPolicy(wc as unknown as WebContents, policy, opcoes)
  return wc
}

beforeEach(() => {
  relatos.length = 0
  abertos.length = 0
  vi.spyOn(console, 'debug').mockImplementation(() => {})
})

const HTTPS = 'https://exemplo.com/x'
test.each([
  ['the application page', {}, HTTPS, [HTTPS], []],
  [
    'the application page',
    {},
    'mailto:a@b.c',
    [],
    ['blocked-external mailto', 'blocked-window-open mailto://'],
  ],
  ['a view of a third party', { relata: false }, HTTPS, [HTTPS], []],
  ['a view of a third party', { relata: false }, 'mailto:a@b.c', [], ['blocked-external mailto']],
  ['a hidden window', { relata: false, oculta: true }, HTTPS, [], []],
  ['a hidden window', { relata: false, oculta: true }, 'mailto:a@b.c', [], []],
])('%s %j gets no window for %s', (_quem, opcoes, url, aberto, relatado) => {
  const wc = pagina(() => true, opcoes)
  wc.entrada('mouseDown')
  expect(wc.abrir({ url })).toEqual({ action: 'deny' })
  expect(abertos).toEqual(aberto)
  expect(relatos).toEqual(relatado)
})

test('a page opens the person’s browser once for a click or a key, and not by itself', () => {
  const agora = vi.spyOn(performance, 'now').mockReturnValue(10_000)
  const wc = pagina(() => true)
  const abrir = (...entradas: string[]) => {
    abertos.length = 0
    for (const entrada of entradas) wc.entrada(entrada)
    for (let vez = 0; vez < 3; vez++) wc.abrir({ url: HTTPS })
    return abertos.length
  }
  expect([abrir(), abrir('mouseMove'), abrir('rawKeyDown', 'keyUp'), abrir('mouseDown')]).toEqual([
    0, 0, 1, 1,
  ])
  wc.entrada('mouseDown')
  agora.mockReturnValue(16_000)
  expect(abrir()).toBe(0)
  agora.mockRestore()
})

test('a page goes only where its policy lets it, and nowhere without one', () => {
  const wc = pagina((url, mainFrame) => !mainFrame && url.startsWith('http://127.0.0.1'))
  expect(wc.ir('will-frame-navigate', 'http://127.0.0.1:4000/', false)).toBe(true)
  expect(wc.ir('will-frame-navigate', 'http://127.0.0.1:4000/', true)).toBe(false)
  // A redirect is judged as if the whole page went there.
  expect(wc.ir('will-redirect', 'http://127.0.0.1:4000/', false)).toBe(false)
  expect(pagina().ir('will-frame-navigate', 'about:blank', true)).toBe(false)
  expect(relatos).toEqual([
    'blocked-navigation http://127.0.0.1:4000',
    'blocked-navigation http://127.0.0.1:4000',
    'blocked-navigation about://',
  ])
})

test('a link of the person’s own site to the outside opens in their browser, if they have clicked on it', () => {
  const site = pagina(() => false)
  const ir = (wc = site, url = HTTPS, isMainFrame = true) => {
    wc.entrada('mouseDown')
    expect(wc.ir('will-frame-navigate', url, isMainFrame)).toBe(false)
    return abertos.splice(0)
  }
  expect(ir()).toEqual([HTTPS])
  expect(relatos).toEqual([])
  expect(site.ir('will-frame-navigate', HTTPS, true)).toBe(false)
  expect([ir(site, 'tel:+5513'), ir(site, HTTPS, false)]).toEqual([[], []])
  expect(relatos).toEqual(
    ['https://exemplo.com', 'tel://', 'https://exemplo.com'].map(url => `blocked-navigation ${url}`),
  )
  for (const opcoes of [{ relata: false }, { oculta: true }])
    expect(ir(pagina(() => false, opcoes))).toEqual([])
  expect(abertos).toEqual([])
})

test('a view keeps its silence when it gets another policy', () => {
  const wc = pagina(() => true, { relata: false })
  setNavigationPolicy(wc as unknown as WebContents, () => false)
  expect(wc.ir('will-frame-navigate', HTTPS, true)).toBe(false)
  expect(relatos).toEqual([])
})

function particao(kind: SenderKind) {
  const ses = anotadora()
  lockDownSession(ses as unknown as Session, kind)
  return ses
}

function pedirArquivo(pedido: { url: string; resourceType: string }, pronto = Promise.resolve()) {
  const onBeforeRequest = vi.fn()
  soArquivosDaPagina({ webRequest: { onBeforeRequest } } as unknown as Session, pronto)
  const webContents = { getURL: () => 'file:///opt/Mivo/app.asar/out/renderer/index.html#casa' }
  const responder = vi.fn()
  onBeforeRequest.mock.calls[0]![0]({ ...pedido, webContents }, responder)
  return responder
}

test.each([
  ['file:///opt/Mivo/app.asar/out/renderer/assets/a.js', 'script', false],
  ['file:///home/ana/site/a.js', 'script', true],
  ['file:///opt/Mivo/app.asar/out/renderer-2/a.js', 'script', true],
  ['http://127.0.0.1:4000/mapa.png', 'image', false],
])('the application page is kept from %s (%s): %s', (url, resourceType, cancel) => {
  expect(pedirArquivo({ url, resourceType })).toHaveBeenCalledWith({ cancel })
})

test('the application page comes once its requests can be answered', async () => {
  let atender = () => {}
  const pronto = new Promise<void>(resolver => (atender = resolver))
  const url = 'file:///opt/Mivo/app.asar/out/renderer/index.html'
  const responder = pedirArquivo({ url, resourceType: 'mainFrame' }, pronto)
  await Promise.resolve()
  expect(responder).not.toHaveBeenCalled()
  atender()
  await vi.waitFor(() => expect(responder).toHaveBeenCalledWith({}))
})

test.each([
  ['app', 'clipboard-sanitized-write', true],
  ['app', 'clipboard-read', false],
  ['preview', 'clipboard-sanitized-write', false],
  ['ferramenta', 'geolocation', false],
] as const)('a partition of kind %s grants %s: %s', (kind, permission, concedida) => {
  const ses = particao(kind)
  const responder = vi.fn()
  ses.setPermissionRequestHandler!.mock.calls[0]![0](null, permission, responder)
  expect(responder).toHaveBeenCalledWith(concedida)
  expect(ses.setPermissionCheckHandler!.mock.calls[0]![0](null, permission)).toBe(concedida)
  expect(ses.setDevicePermissionHandler!.mock.calls[0]![0]()).toBe(false)
})

test('a page gets no permission either when nobody has locked its partition', () => {
  const { session } = pagina(() => true)
  expect(session.setPermissionCheckHandler!.mock.calls[0]![0](null, 'camera')).toBe(false)
})

test('no site learns who the person is from the certificates of the system', () => {
  const [preventDefault, responder] = [vi.fn(), vi.fn()]
  app.emit('select-client-certificate', { preventDefault }, null, HTTPS, [{ subjectName: 'ANA' }], responder)
  expect(preventDefault).toHaveBeenCalled()
  expect(responder).toHaveBeenCalledWith()
})

class Download extends EventEmitter {
  setSaveDialogOptions = vi.fn()
  cancel = vi.fn(() => this.emit('done', {}, 'cancelled'))
}

/** Answers the download, or nothing when it's stopped. */
function baixar(opcoes: { oculta?: boolean } = {}): Download | undefined {
  const [evento, ouvir] = particao('ferramenta').on!.mock.calls[0]!
  expect(evento).toBe('will-download')
  const [preventDefault, item] = [vi.fn(), new Download()]
  ouvir(
    { preventDefault },
    item,
    pagina(() => true, opcoes),
  )
  return preventDefault.mock.calls.length > 0 ? undefined : item
}

test('only a page that the person sees may ask where to save a download', () => {
  expect(baixar({ oculta: true })).toBeUndefined()
  expect(baixar()?.setSaveDialogOptions).toHaveBeenCalled()
})

test.each([
  ['done', 'completed', 0],
  ['done', 'cancelled', 0],
  ['done', 'interrupted', 1],
  ['updated', 'progressing', 0],
  ['updated', 'interrupted', 1],
])('a download that is %s as %s: %i notices', (evento, estado, avisos) => {
  dialog.showMessageBox.mockClear()
  baixar()?.emit(evento, {}, estado)
  expect(dialog.showMessageBox).toHaveBeenCalledTimes(avisos)
})
