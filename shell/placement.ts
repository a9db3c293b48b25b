// Where a window is: its place and size, and whether it is maximised or minimised. Chromium tells of no change, so
// a window on the screen is looked at now and then; a hidden one is simply where it was put.
import { EventEmitter } from 'node:events'
import type { Host } from './host'

export interface Rectangle {
  x: number
  y: number
  width: number
  height: number
}

export type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen'

interface ChromiumBounds {
  left?: number
  top?: number
  width?: number
  height?: number
  windowState?: WindowState
}

const LOOK_EVERY_MS = 400

const EVENTS: Record<Exclude<WindowState, 'normal'>, { entered: string; left: string }> = {
  minimized: { entered: 'minimize', left: 'restore' },
  maximized: { entered: 'maximize', left: 'unmaximize' },
  fullscreen: { entered: 'enter-full-screen', left: 'leave-full-screen' },
}

/** Emits `move`, `resize` and the events of window states. */
export class Placement extends EventEmitter {
  bounds: Rectangle
  /** The bounds that the window has, or gets back, when it is neither maximised nor minimised. */
  normalBounds: Rectangle
  state: WindowState = 'normal'
  minimum = { width: 0, height: 0 }

  #window: { host: Host; windowId: number } | undefined
  #looking: NodeJS.Timeout | undefined
  /** What was asked for before the window was there. */
  #early: ChromiumBounds[] = []

  constructor(bounds: Rectangle) {
    super()
    this.bounds = { ...bounds }
    this.normalBounds = { ...bounds }
  }

  async follow(host: Host, targetId: string): Promise<void> {
    const { windowId } = await host.connection.send<{ windowId: number }>('Browser.getWindowForTarget', {
      targetId,
    })
    this.#window = { host, windowId }
    // Where the desktop has put a window without a place of its own is no move.
    if (this.#early.length === 0) this.#adopt(await this.#read())
    for (const bounds of this.#early) this.#tell(bounds)
    this.#looking = setInterval(() => void this.look(), LOOK_EVERY_MS)
  }

  stop(): void {
    clearInterval(this.#looking)
  }

  setBounds(change: Partial<Rectangle>): void {
    const { x, y, width, height } = change
    this.#take({ left: x, top: y, width, height, windowState: this.state })
    this.#tell({ left: x, top: y, width, height })
  }

  setState(windowState: WindowState): void {
    this.#take({ windowState })
    this.#tell({ windowState })
  }

  async look(): Promise<void> {
    if (!this.#window) return
    const bounds = await this.#read().catch(() => undefined)
    if (!bounds) return
    this.#take(bounds)
    this.#keepMinimum()
  }

  async #read(): Promise<ChromiumBounds> {
    const { host, windowId } = this.#window!
    const answer = await host.connection.send<{ bounds: ChromiumBounds }>('Browser.getWindowBounds', {
      windowId,
    })
    return answer.bounds
  }

  #tell(bounds: ChromiumBounds): void {
    if (!this.#window) this.#early.push(bounds)
    else {
      const { host, windowId } = this.#window
      host.connection.tell('Browser.setWindowBounds', { windowId, bounds })
    }
  }

  #adopt({ left, top, width, height, windowState = 'normal' }: ChromiumBounds): void {
    this.state = windowState
    if (windowState === 'minimized') return
    const { bounds } = this
    this.bounds = {
      x: left ?? bounds.x,
      y: top ?? bounds.y,
      width: width ?? bounds.width,
      height: height ?? bounds.height,
    }
    if (windowState === 'normal') this.normalBounds = { ...this.bounds }
  }

  #take(change: ChromiumBounds): void {
    const { bounds, state } = this
    this.#adopt(change)
    if (bounds.x !== this.bounds.x || bounds.y !== this.bounds.y) this.emit('move')
    if (bounds.width !== this.bounds.width || bounds.height !== this.bounds.height) this.emit('resize')
    if (state === this.state) return
    if (state !== 'normal') this.emit(EVENTS[state].left)
    if (this.state !== 'normal') this.emit(EVENTS[this.state].entered)
  }

  /** Chromium lets the person make the window smaller than the application can be used at. */
  #keepMinimum(): void {
    const width = Math.max(this.bounds.width, this.minimum.width)
    const height = Math.max(this.bounds.height, this.minimum.height)
    if (this.state === 'normal' && (width > this.bounds.width || height > this.bounds.height))
      this.setBounds({ width, height })
  }
}
