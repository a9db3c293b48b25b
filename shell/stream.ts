// The picture of a page that no display shows. Chromium sends one whenever the page has painted something new; only
// the newest is handed on, and the last one is kept, because a still page sends no other. Pictures are exact, except
// while something large moves: then small ones that keep up matter more.
import type { CdpSession } from './cdp'

interface Frame {
  data: string
  sessionId: number
}

type Format = 'png' | 'jpeg'

const JPEG_QUALITY = 90
/** Characters of a picture, 60 of which a second are too much to pass on. */
const LARGE = 600_000
/** Pictures closer than this are movement; after a pause this long the exact one follows. */
const PAUSE_MS = 200
/** More than any screen has: pictures come as large as the page is. */
const LARGEST_SIDE = 16_384

/** Waits for the next picture: the first of the two callbacks comes before it, the second after it. */
const PAINTED = 'new Promise(done => requestAnimationFrame(() => requestAnimationFrame(done)))'

export class Stream {
  #running = false
  #refreshes = 0
  #format: Format = 'png'
  #lastAt = 0
  #still: NodeJS.Timeout | undefined
  #last: { data: string; format: Format } | undefined
  #fresh = false
  #drawing = false
  #onFrame: (() => void)[] = []

  constructor(
    readonly cdp: CdpSession,
    readonly draw: (picture: string, format: Format) => Promise<unknown>,
  ) {
    cdp.on('Page.screencastFrame', (frame: Frame) => this.#take(frame))
  }

  run(running: boolean): void {
    if (running === this.#running) return
    this.#running = running
    const told = this.#tellSeen(running).catch(() => {}) // the page may be gone by now
    if (running) {
      this.#start('png')
      void told.then(() => this.refresh())
    } else {
      clearTimeout(this.#still)
      this.cdp.tell('Page.stopScreencast')
    }
  }

  /** Tells the page whether it's seen. One that knows it isn't draws nothing, however much moves in it. */
  async #tellSeen(seen: boolean): Promise<void> {
    const { windowId } = await this.cdp.send<{ windowId: number }>('Browser.getWindowForTarget')
    const windowState = seen ? 'normal' : 'minimized'
    await this.cdp.send('Browser.setWindowBounds', { windowId, bounds: { windowState } })
    // With the focus it would count as seen all the same.
    await this.cdp.send('Emulation.setFocusEmulationEnabled', { enabled: seen })
  }

  /** Draws the last picture again, for a canvas that has lost it. */
  redraw(): void {
    this.#fresh = true
    void this.#pump()
  }

  /**
   * Has the page's present state sent again, now and when it has painted: while a page comes into sight or changes its size,
   * Chromium at times loses the newest picture.
   */
  refresh(): void {
    if (!this.#running) return
    this.#start('png')
    const refresh = ++this.#refreshes
    const again = () => {
      if (this.#running && refresh === this.#refreshes) this.#start('png')
    }
    this.cdp.send('Runtime.evaluate', { expression: PAINTED, awaitPromise: true }).then(again, again)
  }

  /** Ends when the page has painted again, or after `atMostMs`: some changes leave nothing to paint. */
  nextFrame(atMostMs: number): Promise<void> {
    return new Promise(resolve => {
      this.#onFrame.push(resolve)
      setTimeout(resolve, atMostMs)
    })
  }

  #start(format: Format): void {
    this.#format = format
    // Chromium takes a new format only for a new stream.
    this.cdp.tell('Page.stopScreencast')
    this.cdp.tell('Page.startScreencast', {
      format,
      quality: JPEG_QUALITY,
      maxWidth: LARGEST_SIDE,
      maxHeight: LARGEST_SIDE,
      // Otherwise what a page painted last may never come.
      sendLastFrame: true,
    })
  }

  #take({ data, sessionId }: Frame): void {
    // To confirm a picture that was on its way when the stream was stopped would start the stream again.
    if (!this.#running) return
    this.cdp.tell('Page.screencastFrameAck', { sessionId })
    const format = data.startsWith('/9j/') ? 'jpeg' : 'png'
    this.#last = { data, format }
    const moves = Date.now() - this.#lastAt < PAUSE_MS
    this.#lastAt = Date.now()
    clearTimeout(this.#still)
    if (this.#format === 'jpeg') this.#still = setTimeout(() => this.#start('png'), PAUSE_MS)
    else if (moves && data.length > LARGE) this.#start('jpeg')
    for (const resolve of this.#onFrame.splice(0)) resolve()
    this.redraw()
  }

  async #pump(): Promise<void> {
    if (this.#drawing) return
    this.#drawing = true
    while (this.#fresh && this.#last) {
      this.#fresh = false
      await this.draw(this.#last.data, this.#last.format)
    }
    this.#drawing = false
  }
}
