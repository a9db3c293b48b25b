// A client of the DevTools protocol over the pipe that Chromium opens for whoever started it: JSON messages,
// each ended by a zero byte. One connection carries the browser itself and any number of attached pages.
import { EventEmitter } from 'node:events'
import type { Readable, Writable } from 'node:stream'

export interface TargetInfo {
  targetId: string
  type: string
  url: string
  title: string
  openerId?: string
}

interface Message {
  id?: number
  method?: string
  params?: unknown
  result?: unknown
  error?: { message: string }
  sessionId?: string
}

interface Waiting {
  method: string
  sessionId: string | undefined
  resolve(result: unknown): void
  reject(error: Error): void
}

/** What speaks to one target: commands go out, its events come back under their protocol names. */
export abstract class Cdp extends EventEmitter {
  constructor() {
    super()
    this.setMaxListeners(0)
  }

  abstract send<Result = unknown>(method: string, params?: object): Promise<Result>

  /** Sends a command whose target may be gone by now, when nobody needs the answer. */
  tell(method: string, params?: object): void {
    this.send(method, params).catch(() => {})
  }
}

export class CdpSession extends Cdp {
  constructor(
    readonly connection: Connection,
    readonly id: string,
    readonly target: TargetInfo,
  ) {
    super()
  }

  send<Result = unknown>(method: string, params?: object): Promise<Result> {
    return this.connection.command(method, params, this.id) as Promise<Result>
  }
}

/** The browser's own session. Emits `close` when Chromium has gone. */
export class Connection extends Cdp {
  readonly sessions = new Map<string, CdpSession>()
  #closed = false
  #lastId = 0
  readonly #waiting = new Map<number, Waiting>()

  constructor(
    readonly output: Writable,
    input: Readable,
  ) {
    super()
    let unfinished: Buffer[] = []
    input.on('data', (chunk: Buffer) => {
      let start = 0
      for (let end = chunk.indexOf(0); end !== -1; end = chunk.indexOf(0, start)) {
        unfinished.push(chunk.subarray(start, end))
        this.#receive(JSON.parse(Buffer.concat(unfinished).toString('utf8')))
        unfinished = []
        start = end + 1
      }
      if (start < chunk.length) unfinished.push(chunk.subarray(start))
    })
    // A broken pipe shows as 'close' right after, and that is where it's dealt with.
    for (const stream of [output, input]) stream.on('error', () => {})
    input.on('close', () => this.#close())
  }

  get closed(): boolean {
    return this.#closed
  }

  send<Result = unknown>(method: string, params?: object): Promise<Result> {
    return this.command(method, params) as Promise<Result>
  }

  command(method: string, params: object = {}, sessionId?: string): Promise<unknown> {
    if (this.#closed) return Promise.reject(new Error(`${method}: Chromium has closed`))
    const id = ++this.#lastId
    return new Promise((resolve, reject) => {
      this.#waiting.set(id, { method, sessionId, resolve, reject })
      this.output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`)
    })
  }

  async attach(targetId: string): Promise<CdpSession> {
    const { sessionId } = await this.send<{ sessionId: string }>('Target.attachToTarget', {
      targetId,
      flatten: true,
    })
    return this.sessions.get(sessionId)!
  }

  #receive({ id, method, params, result, error, sessionId }: Message): void {
    if (id !== undefined) {
      const waiting = this.#waiting.get(id)
      this.#waiting.delete(id)
      if (error) waiting?.reject(new Error(`${waiting.method}: ${error.message}`))
      else waiting?.resolve(result)
      return
    }
    if (method === 'Target.attachedToTarget') {
      const attached = params as { sessionId: string; targetInfo: TargetInfo }
      this.sessions.set(attached.sessionId, new CdpSession(this, attached.sessionId, attached.targetInfo))
    }
    if (method === 'Inspector.targetCrashed' && sessionId) this.#abandon(sessionId)
    const target = sessionId ? this.sessions.get(sessionId) : this
    if (method) target?.emit(method, params)
    if (method === 'Target.detachedFromTarget') this.#detach((params as { sessionId: string }).sessionId)
  }

  /** Chromium leaves commands to a page that has gone or crashed without an answer, so they fail here. */
  #abandon(sessionId: string): void {
    for (const [id, waiting] of this.#waiting) {
      if (waiting.sessionId !== sessionId) continue
      this.#waiting.delete(id)
      waiting.reject(new Error(`${waiting.method}: the page has gone`))
    }
  }

  #detach(sessionId: string): void {
    const session = this.sessions.get(sessionId)
    this.sessions.delete(sessionId)
    this.#abandon(sessionId)
    session?.emit('detached')
  }

  #close(): void {
    this.#closed = true
    for (const id of [...this.sessions.keys()]) this.#detach(id)
    for (const { method, reject } of this.#waiting.values())
      reject(new Error(`${method}: Chromium has closed`))
    this.#waiting.clear()
    this.emit('close')
  }
}
