// Windows: the application's own, which is a Chromium window without browser controls, and hidden ones that only
// exist to load, measure and photograph pages.
import { pathToFileURL } from 'node:url'
import type { BrowserWindowConstructorOptions, BrowserWindow as ElectronBrowserWindow } from 'electron'
import { app } from './app'
import { ContentView } from './content-view'
import { type Size, WebContents } from './contents'
import { hideDownloadSigns } from './downloads'
import type { Page } from './host'
import { options as commandLine } from './options'
import { installOverlay } from './overlay'
import { Placement, type Rectangle } from './placement'
import { type ScreenInfo, screen, screensAre } from './screen'
import { partitionOf, session } from './session'
import { StrictEmitter } from './strict'
import { installWindowScripts } from './window-page'
import { announceWindow, openWindow } from './window-process'
import { followZoom } from './zoom'

type Needed = Pick<
  ElectronBrowserWindow,
  | 'id'
  | 'loadURL'
  | 'loadFile'
  | 'show'
  | 'hide'
  | 'focus'
  | 'close'
  | 'destroy'
  | 'isDestroyed'
  | 'isVisible'
  | 'isFocused'
  | 'isMinimized'
  | 'isMaximized'
  | 'maximize'
  | 'unmaximize'
  | 'minimize'
  | 'restore'
  | 'getBounds'
  | 'getNormalBounds'
  | 'setBounds'
  | 'setBackgroundColor'
  | 'getTitle'
>

let lastId = 0

/** Electron makes no window larger than the screen, not even an unseen one. It can get larger later. */
function fitting({ width, height }: Size): Size {
  const { workArea } = screen.getPrimaryDisplay()
  return { width: Math.min(width, workArea.width), height: Math.min(height, workArea.height) }
}

export class BrowserWindow extends StrictEmitter implements Needed {
  static getAllWindows = (): BrowserWindow[] => [...app.windows]
  static fromWebContents = (contents: WebContents): BrowserWindow | null => contents.window ?? null
  static getFocusedWindow = (): BrowserWindow | null =>
    BrowserWindow.getAllWindows().find(window => window.isFocused()) ?? null

  readonly id = ++lastId
  readonly webContents: WebContents
  readonly contentView: ContentView

  readonly #placement: Placement
  /** Whether the window is on the screen, or where the screen would be with --headless. */
  readonly #real: boolean
  readonly #page: Promise<Page>
  #contentSize: Size
  #visible: boolean
  #focused = false
  #destroyed = false
  /** The application has been asked about closing, and agreed. */
  #mayGo = false

  constructor(options: BrowserWindowConstructorOptions = {}) {
    super()
    const { x, y, width = 800, height = 600, minWidth = 0, minHeight = 0, webPreferences = {} } = options
    const backgroundColor = options.backgroundColor ?? '#ffffff'
    const partition = partitionOf(webPreferences)
    this.#real = partition === session.defaultSession && !webPreferences.offscreen
    this.#visible = options.show !== false
    const size = this.#real ? { width, height } : fitting({ width, height })
    this.#contentSize = size
    this.#placement = new Placement({ x: x ?? 0, y: y ?? 0, ...size })
    this.#placement.minimum = { width: minWidth, height: minHeight }
    this.#page = this.#real ? openWindow({ x, y, width, height, backgroundColor }) : partition.newPage()
    this.webContents = new WebContents({
      session: partition,
      page: this.#page,
      preload: webPreferences.preload,
      window: this,
      emulatedSize: this.#real ? undefined : size,
      setUp: this.#real ? contents => this.#setUp(contents, backgroundColor, options.icon) : undefined,
    })
    this.contentView = new ContentView(this)
    this.#listen()
    app.windowOpened(this)
  }

  #listen(): void {
    const { webContents } = this
    for (const name of ['move', 'resize', 'minimize', 'restore', 'maximize', 'unmaximize'])
      this.#placement.on(name, () => this.emit(name))
    webContents.once('first-paint', () => this.emit('ready-to-show'))
    webContents.once('destroyed', () => this.#gone())
    let pageSize: Size = this.#contentSize
    const measure = () => {
      const { width, height } = pageSize
      const zoom = webContents.getZoomFactor()
      this.#contentSize = { width: Math.round(width * zoom), height: Math.round(height * zoom) }
    }
    webContents.on('zoomed', measure)
    webContents.on('content-size', (_event, size: Size) => {
      pageSize = size
      measure()
      void this.#placement.look()
    })
    webContents.on('window-focus', (_event, focused: boolean) => {
      if (focused === this.#focused) return
      this.#focused = focused
      this.emit(focused ? 'focus' : 'blur')
    })
    webContents.on('before-unload', (answer: (accept: boolean) => void) =>
      answer(this.#mayGo || webContents.navigation.leaving || this.#agreesToClose()),
    )
  }

  /** Runs before the first document of a window on the screen. */
  async #setUp(contents: WebContents, backgroundColor: string, icon: unknown): Promise<void> {
    this.setBackgroundColor(backgroundColor)
    followZoom(contents)
    const findScreens = () => void this.#findScreens(contents)
    findScreens()
    this.#placement.on('move', findScreens)
    contents.once('did-finish-load', () => {
      // Else "back" would lead to the page that the window opened with.
      contents.navigationHistory.clear()
      announceWindow()
      if (!commandLine.headless) hideDownloadSigns(contents).catch(() => {}) // The window may have closed again.
    })
    // Chromium asks before it closes a page only when somebody has used that page.
    contents.on('did-finish-load', () =>
      contents.cdp.tell('Runtime.evaluate', { expression: '0', userGesture: true }),
    )
    await Promise.all([
      this.#placement.follow(contents.host, contents.targetId),
      installOverlay(contents),
      installWindowScripts(contents, icon),
    ])
  }

  /** Chromium knows the displays best, but only from its first window on. */
  async #findScreens({ cdp }: WebContents): Promise<void> {
    if (commandLine.headless) return
    const answer = await cdp
      .send<{ screenInfos: ScreenInfo[] }>('Emulation.getScreenInfos')
      .catch(() => undefined)
    if (answer) screensAre(answer.screenInfos)
  }

  loadURL(url: string): Promise<void> {
    return this.webContents.loadURL(url)
  }

  loadFile(path: string): Promise<void> {
    return this.webContents.loadURL(pathToFileURL(path).href)
  }

  /** A browser window can't be invisible: until it's shown it stands there in its background colour. */
  show(): void {
    this.#visible = true
    if (this.isMinimized()) this.restore()
    this.focus()
    this.emit('show')
  }

  hide(): void {
    this.#visible = false
    this.minimize()
    this.emit('hide')
  }

  isVisible(): boolean {
    return this.#visible && !this.#destroyed
  }

  focus(): void {
    this.webContents.focus()
  }

  isFocused(): boolean {
    return this.#focused && !this.#destroyed
  }

  minimize(): void {
    this.#placement.setState('minimized')
  }

  maximize(): void {
    this.#placement.setState('maximized')
  }

  unmaximize(): void {
    this.#placement.setState('normal')
  }

  restore(): void {
    this.#placement.setState('normal')
  }

  isMinimized(): boolean {
    return this.#placement.state === 'minimized'
  }

  isMaximized(): boolean {
    return this.#placement.state === 'maximized'
  }

  getBounds(): Rectangle {
    return { ...this.#placement.bounds }
  }

  getNormalBounds(): Rectangle {
    return { ...this.#placement.normalBounds }
  }

  setBounds(bounds: Partial<Rectangle>): void {
    this.#placement.setBounds(bounds)
    if (this.#real) return
    const { width, height } = this.#placement.bounds
    this.#contentSize = { width, height }
    this.webContents.resize({ width, height }).catch(() => {}) // The window may be closed meanwhile.
  }

  getContentSize(): [number, number] {
    return [this.#contentSize.width, this.#contentSize.height]
  }

  /** What shows where the page has painted nothing yet. */
  setBackgroundColor(color: string): void {
    const [r = 0, g = 0, b = 0] = (color.match(/[\da-f]{2}/gi) ?? []).map(part => Number.parseInt(part, 16))
    this.webContents.tell('Emulation.setDefaultBackgroundColorOverride', { color: { r, g, b, a: 1 } })
  }

  getTitle(): string {
    return this.webContents.getTitle()
  }

  isDestroyed(): boolean {
    return this.#destroyed
  }

  close(): void {
    if (!this.#destroyed && this.#agreesToClose()) this.destroy()
  }

  destroy(): void {
    this.#mayGo = true
    this.webContents.close()
    if (this.#real) this.#page.then(({ host }) => host.close()).catch(() => {})
  }

  #agreesToClose(): boolean {
    this.#mayGo = true
    this.emit('close', { preventDefault: () => (this.#mayGo = false) })
    return this.#mayGo
  }

  #gone(): void {
    // Somebody may have ended Chromium without asking, yet this is where the application saves what it knows
    // of the window.
    if (!this.#mayGo) this.#agreesToClose()
    this.#placement.stop()
    this.#destroyed = true
    this.emit('closed')
    app.windowClosed(this)
  }
}
