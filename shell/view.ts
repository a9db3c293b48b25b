// A page laid over part of a window. It runs in a process without a display; what it paints is drawn in the
// window's page, and what the person does there goes back to it.
import type { WebContentsView as ElectronView, WebContentsViewConstructorOptions } from 'electron'
import { WebContents } from './contents'
import { callPage, installOverlay } from './overlay'
import type { Rectangle } from './placement'
import { partitionOf } from './session'
import { Stream } from './stream'
import { StrictEmitter } from './strict'
import { ViewInput } from './view-input'
import type { BrowserWindow } from './window'

type Needed = Pick<
  ElectronView,
  'setBounds' | 'getBounds' | 'setVisible' | 'getVisible' | 'setBackgroundColor'
>

/** How long a page may take to paint itself in a new size before it gets the next one. */
const PAINTING_MS = 100

/** How much of a view that works on unseen may stay in the corner of the window, in pixels. */
const IN_CORNER = 2

/** When the view is placed anew. A zoom that is taken back at once shows only in the size. */
const MOVING = ['zoomed', 'content-size']

export class WebContentsView extends StrictEmitter implements Needed {
  readonly webContents: WebContents
  #window: BrowserWindow | undefined
  #bounds: Rectangle = { x: 0, y: 0, width: 0, height: 0 }
  #visible = true
  #background = 'transparent'
  #stream: Stream | undefined
  #input: ViewInput | undefined
  /** Shown only once a site has painted: empty pages are white, and Electron has no words for lost ones. */
  #painted = false
  #resizing = false
  /** The size and density that the page was last given. */
  #given = ''

  constructor({ webPreferences = {} }: WebContentsViewConstructorOptions = {}) {
    super()
    const partition = partitionOf(webPreferences)
    this.webContents = new WebContents({
      session: partition,
      page: partition.newPage(),
      preload: webPreferences.preload,
      view: this,
      emulatedSize: { width: 800, height: 600 },
      setUp: contents => this.#setUp(contents),
    })
  }

  async #setUp(contents: WebContents): Promise<void> {
    const stream = new Stream(contents.cdp, async (picture, format) => {
      if (this.#painted) await this.#call('draw', picture, format)
    })
    this.#stream = stream
    this.#input = new ViewInput(contents, () => this.#window?.webContents)
    contents.on('first-paint', () => {
      this.#painted = !contents.navigation.empty
      // A stream that began while this page was on its way may still wait for the one before.
      stream.refresh()
    })
    contents.on('new-document', () => {
      if (contents.navigation.empty) {
        this.#painted = false
        this.#call('clear')
      }
      this.#place()
    })
    await installOverlay(contents)
  }

  getBounds(): Rectangle {
    return { ...this.#bounds }
  }

  setBounds({ x, y, width, height }: Rectangle): void {
    this.#bounds = { x, y, width, height }
    this.#place()
  }

  getVisible(): boolean {
    return this.#visible
  }

  setVisible(visible: boolean): void {
    this.#visible = visible
    this.#place()
  }

  /** What shows while there is no page. One that is there has white under it, in its picture. */
  setBackgroundColor(color: string): void {
    this.#background = color
    this.#place()
  }

  /** Called when the view joins a window, and again for each new document of the window's page. */
  attached(window: BrowserWindow): void {
    if (this.#window !== window) for (const event of MOVING) window.webContents.on(event, this.#place)
    this.#window = window
    this.#place().then(() => this.#stream?.redraw())
  }

  detached(): void {
    this.#call('remove')
    for (const event of MOVING) this.#window?.webContents.off(event, this.#place)
    this.#window = undefined
    this.#place()
  }

  /** What the person did on the view's picture. */
  input(kind: string, data: unknown): void {
    this.#input?.take(kind, data)
  }

  /** Only the window's page reaches the clipboard: a paste that begins there comes back as one of the person's. */
  edit(command: string): boolean {
    if (command !== 'paste' || !this.#window) return false
    this.focus()
    this.#window.webContents.paste()
    return true
  }

  focus(): void {
    this.#call('focus')
  }

  /** What the page says with `alert` or `confirm`; it stands still until the person has answered. */
  async ask(message: string, canRefuse: boolean): Promise<boolean> {
    return (await this.#call<boolean>('ask', { message, canRefuse })) ?? false
  }

  unask(): void {
    this.#call('unask')
  }

  get #shown(): boolean {
    return this.#visible && this.#window !== undefined && this.#bounds.width > 0 && this.#bounds.height > 0
  }

  /** Bounds are in pixels of the window, whatever the zoom of its page. */
  #place = async (): Promise<void> => {
    const { webContents } = this
    await webContents.ready.catch(() => {})
    this.#stream?.run(this.#shown)
    if (!this.#window) return
    const { zoom, seenZoom } = this.#window.webContents
    const { x, y, width, height } = this.#bounds
    const density = await this.#call<number>('place', {
      x: x / zoom,
      y: y / zoom,
      width: width / zoom,
      height: height / zoom,
      visible: this.#shown,
      aside: x + width <= IN_CORNER || y + height <= IN_CORNER,
      background: webContents.navigation.empty ? this.#background : 'transparent',
    })
    // Chromium's own figure is off by a trace.
    if (density && zoom === seenZoom) webContents.pixelRatio = Math.round((density / zoom) * 100) / 100
    await this.#resize()
  }

  /** While the person drags a divider, sizes come faster than a page can follow; it gets the newest when it can. */
  async #resize(): Promise<void> {
    if (this.#resizing) return
    this.#resizing = true
    const { webContents } = this
    const before = this.#given
    while (this.#shown) {
      const { width, height } = this.#bounds
      const wanted = `${width}x${height}@${webContents.pixelRatio * webContents.zoom}`
      if (wanted === this.#given) break
      this.#given = wanted
      await webContents.resize({ width, height }).catch(() => {})
      await this.#stream?.nextFrame(PAINTING_MS)
    }
    this.#resizing = false
    if (this.#given !== before) this.#stream?.refresh()
  }

  async #call<Result>(name: string, ...args: unknown[]): Promise<Result | undefined> {
    const page = this.#window?.webContents
    return page && callPage<Result>(page, name, [this.webContents.id, ...args])
  }
}
