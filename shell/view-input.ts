// What passes between the person and the page of a view: clicks, keys and text on the way in, the pointer's shape,
// copied text and opened lists on the way out. The clipboard is the window's, since the view's process has one of
// its own that nobody else sees.
import type { WebContents } from './contents'
import { dialog } from './dialog'
import type { World } from './frames'
import { callPage } from './overlay'

interface Point {
  x: number
  y: number
}

interface MouseMessage extends Point {
  type: 'mousePressed' | 'mouseReleased' | 'mouseMoved' | 'mouseWheel'
  modifiers?: number
}

interface KeyMessage {
  type: 'keyDown' | 'rawKeyDown' | 'keyUp'
  key: string
  modifiers: number
}

interface Copied {
  text: string
  html: string
}

interface PickerMessage extends Point {
  /** Where in its frame the person clicked, when it was a click. */
  clicked: Point | null
}

type PageEvent = { world: World }

/** Electron's names for what the person does. Where the pointer only passes, nobody asks. */
const GESTURES: Record<string, string> = {
  mousePressed: 'mouseDown',
  mouseWheel: 'mouseWheel',
  keyDown: 'rawKeyDown',
  rawKeyDown: 'rawKeyDown',
  text: 'rawKeyDown',
  paste: 'rawKeyDown',
}

const ESCAPE = { key: 'Escape', code: 'Escape', windowsVirtualKeyCode: 27 }

export class ViewInput {
  #pointer: Point = { x: 0, y: 0 }
  #released: Point = { x: 0, y: 0 }
  /** What the person is dragging inside the page; Chromium leaves it to us where it goes. */
  #dragged: object | undefined

  /** `window` is the page that the view lies over at the moment. */
  constructor(
    readonly contents: WebContents,
    readonly window: () => WebContents | undefined,
  ) {
    const { cdp } = contents
    cdp.tell('Input.setInterceptDrags', { enabled: true })
    cdp.on('Input.dragIntercepted', ({ data }) => {
      this.#dragged = data
      this.#drag('dragEnter', this.#pointer)
    })
    cdp.tell('Page.setInterceptFileChooserDialog', { enabled: true })
    cdp.on('Page.fileChooserOpened', ({ mode, backendNodeId }) =>
      this.#chooseFiles(backendNodeId, mode === 'selectMultiple'),
    )
    contents.on('hover', (_event, state) => this.#toWindow('hover', state))
    contents.on('copied', (_event, copied) => this.#toClipboard(copied))
    contents.on('leave', (_event, { backwards }) => this.#leave(backwards))
    contents.on('picker', ({ world }: PageEvent, picker) => this.#pick(world, picker))
  }

  readonly #handlers: Record<string, (data: never) => void> = {
    focus: (focused: boolean) => this.#focus(focused),
    mouse: (message: MouseMessage) => this.#mouse(message),
    key: (message: KeyMessage) => this.#key(message),
    text: (text: string) => this.contents.tell('Input.insertText', { text }),
    composition: (text: string) =>
      this.contents.tell('Input.imeSetComposition', {
        text,
        selectionStart: text.length,
        selectionEnd: text.length,
      }),
    paste: (copied: Copied) => this.#paste(copied),
  }

  /** Pixels of the window's page for one of the view's. */
  get #scale(): number {
    return this.contents.zoom / (this.window()?.zoom ?? 1)
  }

  take(kind: string, data: unknown): void {
    const type = GESTURES[(data as Partial<MouseMessage | KeyMessage> | null)?.type ?? kind]
    if (type) this.contents.emit('input-event', {}, { type })
    this.#handlers[kind]?.(data as never)
  }

  /** A page without a display believes that it always has the focus. */
  #focus(focused: boolean): void {
    this.contents.focusChanged(focused)
    if (!focused) void callPage(this.contents, 'blur', [])
  }

  #mouse(message: MouseMessage): void {
    const { type, modifiers } = message
    const x = message.x / this.#scale
    const y = message.y / this.#scale
    this.#pointer = { x, y }
    if (type === 'mouseReleased') this.#released = { x, y }
    if (!this.#dragged) this.contents.tell('Input.dispatchMouseEvent', { ...message, x, y })
    else if (type === 'mouseMoved') this.#drag('dragOver', { x, y }, modifiers)
    else if (type === 'mouseReleased') {
      this.#drag('drop', { x, y }, modifiers)
      this.#dragged = undefined
    }
  }

  /** Hands a key to the page, unless the application keeps it for itself. */
  #key(message: KeyMessage): void {
    const { type, key, modifiers } = message
    const input = {
      type: type === 'keyUp' ? type : 'keyDown',
      key,
      control: !!(modifiers & 2),
      meta: !!(modifiers & 4),
    }
    let isKept = false
    this.contents.emit('before-input-event', { preventDefault: () => (isKept = true) }, input)
    if (!isKept) this.contents.tell('Input.dispatchKeyEvent', message)
  }

  #drag(type: string, { x, y }: Point, modifiers = 0): void {
    this.contents.tell('Input.dispatchDragEvent', { type, x, y, data: this.#dragged, modifiers })
  }

  /** The page pastes by itself, with its own events, from the clipboard of its process. */
  async #paste(copied: Copied): Promise<void> {
    await callPage(this.contents, 'copy', [copied], { userGesture: true })
    this.contents.tell('Input.dispatchKeyEvent', {
      type: 'rawKeyDown',
      key: 'v',
      code: 'KeyV',
      windowsVirtualKeyCode: 86,
      modifiers: process.platform === 'darwin' ? 4 : 2,
      commands: ['paste'],
    })
  }

  #toClipboard(copied: Copied): void {
    const window = this.window()
    if (window) void callPage(window, 'copy', [copied], { userGesture: true })
  }

  /** Moves the focus on to what comes after the view in the window's page, or before it. */
  async #leave(backwards: boolean): Promise<void> {
    const window = this.window()
    if (!window) return
    await callPage(window, 'blur', [this.contents.id])
    const tab = { key: 'Tab', code: 'Tab', windowsVirtualKeyCode: 9, modifiers: backwards ? 8 : 0 }
    window.tell('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...tab })
    window.tell('Input.dispatchKeyEvent', { type: 'keyUp', ...tab })
  }

  async #pick(world: World, picker: PickerMessage): Promise<void> {
    const window = this.window()
    // The list that opened in the page is seen by nobody, yet it would take the next keys.
    this.contents.tell('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...ESCAPE })
    if (!window) return
    const { clicked } = picker
    // Where a frame lies in the page only the click in it tells.
    const x = picker.x + (clicked ? this.#released.x - clicked.x : 0)
    const y = picker.y + (clicked ? this.#released.y - clicked.y : 0)
    const args = [this.contents.id, { ...picker, x, y }, this.#scale]
    const value = await callPage<string | null>(window, 'pick', args, { userGesture: true })
    if (typeof value === 'string')
      await callPage(this.contents, 'pick', [value], { world, userGesture: true })
  }

  /** Asks for files for a field of the page: without a display, Chromium has no picker for it. */
  async #chooseFiles(backendNodeId: number, several: boolean): Promise<void> {
    try {
      const { canceled, filePaths: files } = await dialog.showOpenDialog({
        title: several ? 'escolher arquivos' : 'escolher arquivo',
        properties: several ? ['openFile', 'multiSelections'] : ['openFile'],
      })
      if (!canceled) this.contents.tell('DOM.setFileInputFiles', { files, backendNodeId })
    } catch (error) {
      await this.contents.view?.ask((error as Error).message, false)
    }
  }

  #toWindow(name: string, data: unknown): void {
    const window = this.window()
    if (window) void callPage(window, name, [this.contents.id, data])
  }
}
