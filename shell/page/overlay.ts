import type { clipboardWriter } from './clipboard'
import type { askPerson, Question } from './dialog'
import type { forwardInput } from './input'
import type { MenuRow, popUpMenu } from './menu'
import type { openPicker, Picker } from './picker'

interface Tools {
  styles: string
  clipboardWriter: typeof clipboardWriter
  forwardInput: typeof forwardInput
  popUpMenu: typeof popUpMenu
  openPicker: typeof openPicker
  askPerson: typeof askPerson
}

interface Surface {
  area: HTMLElement
  keys: HTMLElement
  canvas: HTMLCanvasElement
  picture: ImageBitmapRenderingContext
  /** The size of the last picture, in pixels of the screen. */
  size: { width: number; height: number }
  /** How often it was cleared: a picture that was on its way by then comes too late. */
  clears: number
  /** The message of its page that is open at the moment. */
  question?: AbortController
}

interface Placing {
  x: number
  y: number
  width: number
  height: number
  visible: boolean
  /** Put aside: it works on where nobody sees it. */
  aside: boolean
  background: string
}

/**
 * What lies over the window's page: the pictures of the embedded views, and the menus and lists that a system would
 * draw. It hangs beside the page's body in a closed shadow tree and is reached from this script world only. What
 * it returns is called by the main process, in pixels of the page.
 */
export function overlay(tools: Tools) {
  if (window !== window.top) return

  const { styles, clipboardWriter, forwardInput, popUpMenu, openPicker, askPerson } = tools
  const surfaces = new Map<number, Surface>()
  const host = document.createElement('mivo-overlay')
  const root = host.attachShadow({ mode: 'closed' })
  const tell = (view: number, kind: string, data: unknown = null) =>
    globalThis.__mivoShell?.(JSON.stringify([view, kind, data]))

  const show = () => {
    if (host.isConnected) return
    const sheet = new CSSStyleSheet()
    sheet.replaceSync(styles)
    root.adoptedStyleSheets = [sheet]
    host.popover = 'manual'
    document.documentElement.append(host)
    host.showPopover()
    // Dialogs and popovers of the page open above everything before them, so this goes up once more.
    const rise = (event: ToggleEvent) => {
      if (event.newState !== 'open' || event.target === host) return
      host.hidePopover()
      host.showPopover()
    }
    document.addEventListener('toggle', rise as EventListener, true)
  }

  // Where a menu opens when the application names no place.
  let pointer = { x: 0, y: 0 }
  const follow = ({ clientX, clientY }: MouseEvent) => {
    pointer = { x: clientX, y: clientY }
  }
  window.addEventListener('pointerdown', follow, true)
  window.addEventListener('contextmenu', follow, true)

  /** The view that has the focus, or 0. */
  let focused = 0
  let lent = false
  const focusMoved = () => {
    if (lent) return
    const active = root.activeElement
    const [id = 0] = [...surfaces].find(([, { area }]) => area.contains(active)) ?? []
    if (id === focused) return
    if (focused) tell(focused, 'focus', false)
    focused = id
    if (focused) tell(focused, 'focus', true)
  }
  root.addEventListener('focusin', focusMoved)
  root.addEventListener('focusout', () => queueMicrotask(focusMoved))

  /**
   * While something is open that belongs to a view, the view counts as focused as before, and is focused afterwards
   * unless the person has gone on elsewhere.
   */
  const lendFocus = async <Answer>({ keys }: Surface, open: () => Promise<Answer>): Promise<Answer> => {
    lent = true
    const answer = await open()
    lent = false
    if (document.activeElement === document.body) keys.focus({ preventScroll: true })
    else focusMoved()
    return answer
  }

  const addSurface = (id: number): Surface => {
    show()
    const area = document.createElement('div')
    const canvas = document.createElement('canvas')
    const picture = canvas.getContext('bitmaprenderer', { alpha: false })!
    const keys = forwardInput(area, (kind, data) => tell(id, kind, data))
    const surface = { area, keys, canvas, picture, size: { width: 0, height: 0 }, clears: 0 }
    area.className = 'view'
    area.append(canvas)
    root.append(area)
    surfaces.set(id, surface)
    return surface
  }

  /**
   * One pixel of the picture is one of the screen. While the view changes its size, the last picture stays as it is, at
   * the upper left, until the page has painted itself anew.
   */
  const fitPicture = ({ canvas, size }: Surface) => {
    canvas.style.width = `${size.width / devicePixelRatio}px`
    canvas.style.height = `${size.height / devicePixelRatio}px`
  }

  return {
    /** Tells how many pixels of the screen one pixel of the page is. */
    place(id: number, { x, y, width, height, visible, aside, background }: Placing) {
      const surface = surfaces.get(id) ?? addSurface(id)
      const { area } = surface
      area.hidden = !visible
      // Without this, Tab would lead into a view that nobody sees.
      area.inert = aside
      if (!visible) surface.question?.abort()
      Object.assign(area.style, {
        left: `${x}px`,
        top: `${y}px`,
        width: `${width}px`,
        height: `${height}px`,
        background,
      })
      fitPicture(surface)
      return devicePixelRatio
    },

    remove(id: number) {
      surfaces.get(id)?.area.remove()
      surfaces.delete(id)
    },

    async draw(id: number, picture: string, format: string) {
      const surface = surfaces.get(id)
      if (!surface) return
      const { clears } = surface
      const bitmap = await createImageBitmap(
        new Blob([Uint8Array.fromBase64(picture)], { type: `image/${format}` }),
      )
      if (clears !== surface.clears) return
      surface.size = { width: bitmap.width, height: bitmap.height }
      surface.picture.transferFromImageBitmap(bitmap)
      fitPicture(surface)
    },

    /** Shows nothing until the next picture. */
    clear(id: number) {
      const surface = surfaces.get(id)
      if (!surface) return
      surface.clears++
      surface.size = { width: 0, height: 0 }
      fitPicture(surface)
    },

    hover(id: number, { cursor, title }: { cursor: string; title: string }) {
      const area = surfaces.get(id)?.area
      if (!area) return
      area.style.cursor = cursor
      area.title = title
    },

    focus(id: number) {
      surfaces.get(id)?.keys.focus({ preventScroll: true })
    },

    /** Takes the focus out of a view: the next Tab of the window goes on from here. */
    blur(id: number) {
      surfaces.get(id)?.keys.blur()
    },

    copy: clipboardWriter(),

    /** Ends with the chosen row, if any, and the view that the menu was about. */
    async menu(rows: MenuRow[], at: { x: number; y: number } | null) {
      show()
      const { x, y } = at ?? pointer
      const view = focused
      return { view, index: await popUpMenu(root, rows, x, y) }
    },

    /** `picker` is in pixels of the view's page, `scale` of which make one of the window's. */
    async pick(id: number, picker: Picker, scale: number) {
      const surface = surfaces.get(id)
      if (!surface) return null
      const { x, y } = surface.area.getBoundingClientRect()
      const placed = {
        ...picker,
        x: x + picker.x * scale,
        y: y + picker.y * scale,
        width: picker.width * scale,
        height: picker.height * scale,
        fontSize: picker.fontSize * scale,
      }
      return lendFocus(surface, () => openPicker(root, placed))
    },

    /** Shows a message of the layer itself. */
    async tell(message: string) {
      show()
      const view = new DOMRect(0, 0, innerWidth, innerHeight)
      const before = document.activeElement as HTMLElement | null
      await askPerson({ message, canRefuse: false }, { root, view, speaker: 'mivo', takesFocus: true })
      before?.focus()
    },

    async ask(id: number, question: Question) {
      const surface = surfaces.get(id)
      if (!surface || surface.area.hidden) return false
      const view = surface.area.getBoundingClientRect()
      surface.question = new AbortController()
      const { signal: gone } = surface.question
      const place = { root, view, speaker: 'o site diz', takesFocus: focused === id, gone }
      return lendFocus(surface, () => askPerson(question, place))
    },

    /** Takes the message of a page away, which goes on without an answer. */
    unask(id: number) {
      surfaces.get(id)?.question?.abort()
    },
  }
}
