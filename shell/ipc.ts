// Messages from preloads, answered by the handlers that the application registers. Who sent one is read from
// the script world it came out of, which Chromium vouches for.

import { PRELOAD } from './bridge'
import type { Cdp } from './cdp'
import type { WebContents } from './contents'
import type { Frame, World } from './frames'
import { codec } from './page'
import { StrictEmitter } from './strict'

const { encode, decode } = codec({
  from: text => new Uint8Array(Buffer.from(text, 'base64')),
  to: bytes => Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength).toString('base64'),
})

export interface IpcEvent {
  sender: WebContents
  senderFrame: Frame
}

type Handler = (event: IpcEvent, ...args: never[]) => unknown

class IpcMain extends StrictEmitter {
  readonly #handlers = new Map<string, Handler>()

  handle(channel: string, handler: Handler): void {
    if (this.#handlers.has(channel))
      throw new Error(`Attempted to register a second handler for '${channel}'`)
    this.#handlers.set(channel, handler)
  }

  async receive(sender: WebContents, world: World, message: string): Promise<void> {
    const [id, channel, args] = decode(message) as [number, string, never[]]
    const event: IpcEvent = { sender, senderFrame: world.frame }
    if (id === 0) {
      this.emit(channel, event, ...args)
      return
    }
    deliver(sender.cdp, world, await this.#answer(event, id, channel, args))
  }

  async #answer(event: IpcEvent, id: number, channel: string, args: never[]): Promise<string> {
    try {
      const handler = this.#handlers.get(channel)
      if (!handler) throw new Error(`No handler registered for '${channel}'`)
      return encode(['result', id, await handler(event, ...args)])
    } catch (error) {
      return encode(['error', id, `Error invoking remote method '${channel}': ${error}`])
    }
  }
}

/** Chromium takes small pieces in less than half the time of a large message, and the page can go on between them. */
const PIECE = 2 ** 16

/** Sends a message to the preload's side of a page. */
export function deliver(cdp: Cdp, { contextId }: World, message: string): void {
  for (let start = 0; start < message.length; start += PIECE) {
    const piece = JSON.stringify(message.slice(start, start + PIECE))
    const isLast = start + PIECE >= message.length
    const expression = `${PRELOAD.receiver}(${piece}, ${isLast})`
    cdp.tell('Runtime.evaluate', { expression, contextId, silent: true })
  }
}

/** A one-way message. */
export const messageTo = (channel: string, args: unknown[]): string => encode(['message', channel, args])

export const ipcMain = new IpcMain()
