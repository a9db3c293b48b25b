// The picture of a page that no display shows. Chromium sends one whenever the page has painted something new; only
// the newest is handed on, and the last one is kept, because a still page sends no other.
import type { CdpSession } from './cdp'

interface Frame {
  data: string
  sessionId: number
}

/** High enough for small text, at half the bytes of the best. */
const JPEG_QUALITY = 90
/** More than any screen has: pictures come as large as the page is. */
const LARGEST = 16_384

export class Stream {
  #last: string | undefined
  #fresh = false
  #drawing = false
  #running = false
  #onFrame: (() => void)[] = []

  constructor(
    readonly cdp: CdpSession,
    readonly draw: (jpeg: string) => Promise<unknown>,
  ) {
    cdp.on('Page.screencastFrame', ({ data, sessionId }: Frame) => {
      cdp.tell('Page.screencastFrameAck', { sessionId })
      this.#last = data
      for (const resolve of this.#onFrame.splice(0)) resolve()
      this.redraw()
    })
  }

  run(running: boolean): void {
    if (running === this.#running) return
    this.#running = running
    if (running)
      this.cdp.tell('Page.startScreencast', {
        format: 'jpeg',
        quality: JPEG_QUALITY,
        maxWidth: LARGEST,
        maxHeight: LARGEST,
      })
    else this.cdp.tell('Page.stopScreencast')
  }

  /** Draws the last picture again, for a canvas that has lost it. */
  redraw(): void {
    this.#fresh = true
    void this.#pump()
  }

  /** Until the page has painted again, but not for ever: some changes leave nothing to paint. */
  nextFrame(atMostMs: number): Promise<void> {
    return new Promise(resolve => {
      this.#onFrame.push(resolve)
      setTimeout(resolve, atMostMs)
    })
  }

  async #pump(): Promise<void> {
    if (this.#drawing) return
    this.#drawing = true
    while (this.#fresh && this.#last) {
      this.#fresh = false
      await this.draw(this.#last)
    }
    this.#drawing = false
  }
}
