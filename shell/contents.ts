// One page: the application's own, an embedded view's or a hidden window's. Electron's constructor and getters are
// synchronous, so commands wait on `ready` and answers come from what Chromium last reported.
import { once } from 'node:events'
import { readFile } from 'node:fs/promises'
import type { WebContents as ElectronWebContents, KeyboardInputEvent } from 'electron'
import { app } from './app'
import { installPreload, PRELOAD } from './bridge'
import type { CdpSession } from './cdp'
import { moveToDensity } from './density'
import { evaluate } from './evaluate'
import { Frames, type World } from './frames'
import type { Host, Page } from './host'
import { nativeImage } from './image'
import { deliver, ipcMain, messageTo } from './ipc'
import { Navigation } from './navigation'
import { LoadError } from './net-errors'
import { options as commandLine } from './options'
import { pageEvents } from './page'
import type { Session } from './session'
import { StrictEmitter } from './strict'
import { nativeTheme } from './theme'
import type { WebContentsView } from './view'
import type { BrowserWindow } from './window'
import { zoomWindow } from './zoom'

/**
 * The script world of the layer itself, in every page. Its one binding carries `[id, kind, data]` as JSON: what
 * happened in this page when `id` is 0, else what the view with that id should get.
 */
export const OVERLAY = { world: 'mivo-shell', binding: '__mivoShell' }

export interface Size {
  width: number
  height: number
}

interface Rectangle extends Size {
  x: number
  y: number
}

interface OpenDetails {
  url: string
  frameName: string
  features: string
  disposition: 'new-window'
}

export interface ContentsOptions {
  session: Session
  page: Promise<Page>
  /** Path of the script that runs before each page. */
  preload?: string | undefined
  /** What this page is shown by. */
  window?: BrowserWindow
  view?: WebContentsView
  /** Without a window on the screen, the page is as large as we say. */
  emulatedSize?: Size | undefined
  /** What the owner does before the first document. */
  setUp?: ((contents: WebContents) => Promise<unknown>) | undefined
}

type Needed = Pick<
  ElectronWebContents,
  | 'id'
  | 'loadURL'
  | 'reload'
  | 'stop'
  | 'getURL'
  | 'getTitle'
  | 'isLoading'
  | 'isDestroyed'
  | 'isCrashed'
  | 'forcefullyCrashRenderer'
  | 'send'
  | 'executeJavaScript'
  | 'executeJavaScriptInIsolatedWorld'
  | 'setZoomFactor'
  | 'getZoomFactor'
  | 'setAudioMuted'
  | 'setFrameRate'
  | 'setBackgroundThrottling'
  | 'setWebRTCIPHandlingPolicy'
  | 'isAudioMuted'
  | 'setUserAgent'
  | 'getUserAgent'
  | 'focus'
  | 'isFocused'
  | 'sendInputEvent'
  | 'undo'
  | 'redo'
  | 'cut'
  | 'copy'
  | 'paste'
  | 'delete'
  | 'selectAll'
>

const everyContents = new Map<number, WebContents>()
let lastId = 0

export class WebContents extends StrictEmitter implements Needed {
  static fromId = (id: number): WebContents | undefined => everyContents.get(id)

  readonly id = ++lastId
  readonly session: Session
  readonly navigation = new Navigation(this)
  readonly frames = new Frames(this.navigation.outer)
  readonly ready: Promise<void>
  readonly view: WebContentsView | undefined
  readonly window: BrowserWindow | undefined

  host!: Host
  cdp!: CdpSession
  targetId = ''
  size: Size
  zoom = 1
  /** What `zoom` was when the page last took it up. */
  seenZoom = 1
  /** That of the screen on which the page is seen. */
  pixelRatio = 1

  readonly #options: ContentsOptions
  #destroyed = false
  #crashed = false
  #focused = false
  #density = 1
  /** When the process is gone that `forcefullyCrashRenderer` ends. What is loaded right after that gets a new one. */
  #ended: Promise<unknown> | undefined
  #lastLoad = 0
  #moved = Promise.resolve()
  #muted = false
  #userAgent: string | undefined
  #onOpen: (details: OpenDetails) => { action: 'allow' | 'deny' } = () => ({ action: 'deny' })

  constructor(options: ContentsOptions) {
    super()
    this.#options = options
    this.session = options.session
    this.view = options.view
    this.window = options.window
    this.size = options.emulatedSize ?? { width: 800, height: 600 }
    everyContents.set(this.id, this)
    this.ready = this.#start()
    this.ready.catch(error => {
      if (!this.#destroyed) console.error(error.message)
      this.#gone()
    })
    app.emit('web-contents-created', {}, this)
  }

  async #start(): Promise<void> {
    const { host, targetId, start } = await this.#options.page
    if (this.#destroyed) throw new Error('The page has gone')
    this.host = host
    this.targetId = targetId
    host.pages.set(targetId, this)
    const cdp = await host.connection.attach(targetId)
    this.cdp = cdp
    this.frames.start(cdp)
    this.navigation.follow(start)
    this.#listen()
    const { preload, emulatedSize, setUp } = this.#options
    await Promise.all([
      cdp.send('Page.enable'),
      cdp.send('Page.setLifecycleEventsEnabled', { enabled: true }),
      cdp.send('Runtime.enable'),
      // Else each error that a page makes waits until Chromium has looked up in all of its script where that was.
      cdp.send('Runtime.setMaxCallStackSizeToCapture', { size: 0 }),
      cdp.send('Security.enable'),
      cdp.send('Runtime.addBinding', { name: OVERLAY.binding, executionContextName: OVERLAY.world }),
      cdp.send('Page.addScriptToEvaluateOnNewDocument', {
        source: `(${pageEvents})()`,
        worldName: OVERLAY.world,
      }),
      emulatedSize && this.resize(this.size),
      emulatedSize && cdp.send('Emulation.setFocusEmulationEnabled', { enabled: true }),
      this.session.prepare(this),
      this.applyTheme(),
      setUp?.(this),
      // Last, as scripts run in this order: a preload that keeps events from its page must not keep them from the layer.
      preload && installPreload(cdp, await readFile(preload, 'utf8')),
    ])
  }

  /** Pages follow the application's choice of light or dark, not the desktop's. */
  async applyTheme(): Promise<void> {
    const value = nativeTheme.shouldUseDarkColors ? 'dark' : 'light'
    await this.cdp.send('Emulation.setEmulatedMedia', {
      features: [{ name: 'prefers-color-scheme', value }],
    })
  }

  #listen(): void {
    const { cdp } = this
    cdp.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      const world = this.frames.worldById(executionContextId)
      if (world?.name === PRELOAD.world && name === PRELOAD.binding)
        void ipcMain.receive(this, world, payload)
      if (world?.name === OVERLAY.world && name === OVERLAY.binding) this.#heard(world, JSON.parse(payload))
    })
    cdp.on('Page.windowOpen', ({ url, windowName, windowFeatures, userGesture }) => {
      // As in every browser, a page opens nothing that the person didn't ask for.
      if (userGesture) this.#open({ url, frameName: windowName, features: windowFeatures.join() })
    })
    cdp.on('Page.javascriptDialogOpening', ({ type, message }) => {
      const isSeen = !this.#options.emulatedSize && !commandLine.headless
      const answer = (accept: boolean) => cdp.tell('Page.handleJavaScriptDialog', { accept })
      if (type === 'beforeunload') {
        if (!this.emit('before-unload', answer)) answer(true)
      } else if (this.view && type !== 'prompt') void this.view.ask(message, type === 'confirm').then(answer)
      // Nobody could answer a page without a window of its own, and it would wait for ever.
      else if (!isSeen) answer(false)
    })
    cdp.on('Page.javascriptDialogClosed', () => this.view?.unask())
    // The load fails by itself: no certificate is accepted that Chromium refuses.
    cdp.on('Security.certificateError', ({ requestURL, errorType }) =>
      app.emit('certificate-error', { preventDefault() {} }, this, requestURL, errorType, {}, () => {}, true),
    )
    cdp.on('Inspector.targetReloadedAfterCrash', () => (this.#crashed = false))
    cdp.on('Inspector.targetCrashed', () => {
      this.#crashed = true
      this.navigation.gone()
      this.emit('render-process-gone', {}, { reason: 'crashed', exitCode: 1 })
    })
    cdp.on('detached', () => this.#gone())
  }

  #heard(world: World, [id, kind, data]: [number, string, never]): void {
    if (id) WebContents.fromId(id)?.view?.input(kind, data)
    else if (kind === 'title') this.navigation.retitle(data)
    else if (kind === 'open') this.#open({ ...(data as OpenDetails), features: '' })
    else this.emit(kind, { sender: this, world }, data)
  }

  /** Chromium tells of the person's click only with what it opens. */
  #open(details: Omit<OpenDetails, 'disposition'>): void {
    this.emit('input-event', {}, { type: 'mouseDown' })
    this.#onOpen({ ...details, disposition: 'new-window' })
  }

  #gone(): void {
    if (this.#destroyed) return
    this.#destroyed = true
    everyContents.delete(this.id)
    this.host?.pages.delete(this.targetId)
    this.navigation.gone()
    this.emit('destroyed')
  }

  /** Runs an expression in a script world of the main frame; nothing happens while that world isn't there. */
  async inWorld(world: string, expression: string, userGesture = false): Promise<void> {
    const contextId = this.frames.world(world)?.contextId
    if (contextId === undefined) return
    await this.cdp.send('Runtime.evaluate', { expression, contextId, silent: true, userGesture })
  }

  /** Sizes a page without a window on the screen. Its pictures have the pixels of the screen. */
  async resize(size: Size): Promise<void> {
    this.size = size
    const density = this.zoom * this.pixelRatio
    if (density !== this.#density) {
      this.#density = density
      // One move after the other, each to the newest density: while the window zooms, several come close
      // together.
      this.#moved = this.#moved.catch(() => {}).then(() => moveToDensity(this.host, this.cdp, this.#density))
    }
    await this.#moved
    // Another size may have come meanwhile, and mustn't be undone.
    const { width, height } = this.size
    // A part of a pixel is no room for the page, unless it only lacks a trace that the division has lost.
    const inPage = (length: number) => Math.floor(length / this.zoom + 0.001)
    await this.cdp.send('Emulation.setDeviceMetricsOverride', {
      width: inPage(width),
      height: inPage(height),
      deviceScaleFactor: this.#density,
      mobile: false,
    })
  }

  get mainFrame() {
    return this.frames.main
  }

  getURL(): string {
    return this.navigation.url
  }

  getTitle(): string {
    return this.navigation.title
  }

  isLoading(): boolean {
    return this.navigation.loading
  }

  isDestroyed(): boolean {
    return this.#destroyed
  }

  async loadURL(url: string): Promise<void> {
    const load = ++this.#lastLoad
    const go = (address: string) => {
      // Chromium refuses the load of an address that is on its way already, so nothing older may begin any more.
      if (load !== this.#lastLoad) throw new LoadError('ERR_ABORTED', url)
      return this.navigation.load(address)
    }
    await this.ready
    await this.#ended
    if (this.isLoading()) this.cdp.tell('Page.stopLoading')
    // From the empty page that takes the place of a crashed one, Chromium gets to no other. Any page between them helps.
    if (this.#crashed && url === 'about:blank') await go('data:,')
    await go(url)
  }

  reload(): void {
    const load = this.#lastLoad
    this.#whenReady(async () => {
      await this.#ended
      if (load === this.#lastLoad) this.navigation.reload()
    })
  }

  isCrashed(): boolean {
    return this.#crashed
  }

  /**
   * Neither `loadURL` nor `reload` ends a page that hangs: the next one is in the same process and waits for it. From then on
   * Chromium doesn't hear this any more, so it has to come first.
   */
  forcefullyCrashRenderer(): void {
    this.#ended = this.ready.then(() => this.cdp.send('Page.crash')).catch(() => {})
  }

  stop(): void {
    // Stops a load that was asked for and hasn't begun as well.
    this.#lastLoad++
    this.#whenReady(() => this.cdp.tell('Page.stopLoading'))
  }

  get navigationHistory() {
    return {
      canGoBack: () => this.navigation.canGo(-1),
      canGoForward: () => this.navigation.canGo(1),
      goBack: () => this.navigation.go(-1),
      goForward: () => this.navigation.go(1),
      clear: () => this.#whenReady(() => this.navigation.clearHistory()),
    }
  }

  send(channel: string, ...args: unknown[]): void {
    const message = messageTo(channel, args)
    this.#whenReady(() => {
      const world = this.frames.world(PRELOAD.world)
      if (world) deliver(this.cdp, world, message)
    })
  }

  /**
   * Like Electron, it runs no script until the page has ended loading, however long that takes. A crashed page would leave
   * its scripts without an answer until it's loaded again.
   */
  async #settled(): Promise<void> {
    await this.ready
    if (!this.getURL() || this.isLoading()) await once(this, 'did-stop-loading')
    if (this.#crashed) throw new Error('The page has crashed')
  }

  async executeJavaScript(code: string, userGesture = false): Promise<unknown> {
    await this.#settled()
    return evaluate(this.cdp, code, { userGesture })
  }

  async executeJavaScriptInIsolatedWorld(worldId: number, scripts: { code: string }[]): Promise<unknown> {
    await this.#settled()
    const { executionContextId } = await this.cdp.send<{ executionContextId: number }>(
      'Page.createIsolatedWorld',
      { frameId: this.targetId, worldName: `world-${worldId}` },
    )
    let last: unknown
    for (const { code } of scripts) last = await evaluate(this.cdp, code, { contextId: executionContextId })
    return last
  }

  async capturePage(area?: Rectangle) {
    await this.ready
    const { data } = await this.cdp.send<{ data: string }>('Page.captureScreenshot', {
      format: 'png',
      // A few times faster, for half as much again in size.
      optimizeForSpeed: true,
      ...(area && { clip: { ...area, scale: 1 } }),
    })
    return nativeImage.createFromBuffer(Buffer.from(data, 'base64'))
  }

  getZoomFactor(): number {
    return this.zoom
  }

  setZoomFactor(factor: number): void {
    this.zoom = factor
    this.#whenReady(() => (this.#options.emulatedSize ? this.resize(this.size) : zoomWindow(this, factor)))
  }

  isAudioMuted(): boolean {
    return this.#muted
  }

  /** Only remembered: a page that nobody has clicked in can't make a sound in the first place. */
  setAudioMuted(muted: boolean): void {
    this.#muted = muted
  }

  /** Nothing to do: Electron paints every frame of an unseen page, Chromium only what is asked for. */
  setFrameRate(): void {}

  /** Nothing to do: Chromium is started without any throttling. */
  setBackgroundThrottling(): void {}

  /** Nothing to do: Chromium has one policy for all pages of a process, see `headlessHost`. */
  setWebRTCIPHandlingPolicy(): void {}

  getUserAgent(): string {
    return this.#userAgent ?? this.session.getUserAgent()
  }

  setUserAgent(userAgent: string): void {
    this.#userAgent = userAgent
    this.#whenReady(() => this.cdp.tell('Emulation.setUserAgentOverride', { userAgent }))
  }

  setWindowOpenHandler(handler: (details: OpenDetails) => { action: 'allow' | 'deny' }): void {
    this.#onOpen = handler
  }

  isFocused(): boolean {
    return this.#focused
  }

  focus(): void {
    this.#whenReady(() => (this.view ? this.view.focus() : this.cdp.tell('Page.bringToFront')))
  }

  focusChanged(focused: boolean): void {
    if (focused === this.#focused) return
    this.#focused = focused
    this.emit(focused ? 'focus' : 'blur')
  }

  /** Sends keys that the page itself listens to, whatever has the focus. They type nothing. */
  sendInputEvent({ keyCode: key, modifiers = [] }: KeyboardInputEvent): void {
    const init = {
      key,
      ctrlKey: modifiers.includes('control'),
      metaKey: modifiers.includes('meta'),
      bubbles: true,
      cancelable: true,
    }
    const event = `new KeyboardEvent('keydown', ${JSON.stringify(init)})`
    this.#whenReady(() => this.inWorld(OVERLAY.world, `document.dispatchEvent(${event})`))
  }

  undo = (): void => this.#edit('undo')
  redo = (): void => this.#edit('redo')
  cut = (): void => this.#edit('cut')
  copy = (): void => this.#edit('copy')
  paste = (): void => this.#edit('paste')
  delete = (): void => this.#edit('delete')
  selectAll = (): void => this.#edit('selectAll')

  #edit(command: string): void {
    this.#whenReady(() => {
      if (this.view?.edit(command)) return
      this.cdp.tell('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] })
    })
  }

  /** Closes the page. For the application it has gone at once, even if Chromium is still opening it. */
  close(): void {
    this.#options.page
      .then(({ host, targetId }) => host.connection.tell('Target.closeTarget', { targetId }))
      .catch(() => {})
    this.#gone()
  }

  /** A command whose answer nobody needs, sent as soon as the page is there. */
  tell(method: string, params?: object): void {
    this.#whenReady(() => this.cdp.tell(method, params))
  }

  /** Makes a call without an answer once the page is there. One that went away needs to be told nothing. */
  #whenReady(action: () => unknown): void {
    this.ready.then(action).catch(() => {})
  }
}

nativeTheme.on('updated', () => {
  for (const contents of everyContents.values())
    contents.ready.then(() => contents.applyTheme()).catch(() => {})
})
