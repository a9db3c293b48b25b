// The frames of one page and the script worlds in them, as Chromium reports them. What the main process believes
// about who sent a message or wants to navigate comes from here, never from the page.
import type { Cdp, CdpSession } from './cdp'

export class Frame {
  url = ''
  origin = 'null'
  destroyed = false

  constructor(
    public id: string,
    readonly parent: Frame | null,
  ) {}

  get top(): Frame {
    return this.parent?.top ?? this
  }

  isDestroyed(): boolean {
    return this.destroyed
  }
}

export interface World {
  contextId: number
  name: string
  frame: Frame
}

interface FrameTree {
  frame: { id: string }
  childFrames?: FrameTree[]
}

interface ExecutionContext {
  id: number
  name: string
  origin: string
  auxData: { frameId: string; isDefault: boolean }
}

export class Frames {
  readonly main = new Frame('', null)
  readonly #frames = new Map<string, Frame>()
  readonly #worlds = new Map<number, World>()

  /** `outer` turns an address inside Chromium into the one the application knows. */
  constructor(readonly outer: (url: string) => string) {}

  start(session: CdpSession): void {
    this.main.id = session.target.targetId
    this.#frames.set(this.main.id, this.main)
    session.on('Runtime.executionContextCreated', ({ context }) => this.#created(context))
    session.on('Runtime.executionContextDestroyed', e => this.#worlds.delete(e.executionContextId))
    session.on('Runtime.executionContextsCleared', () => this.#worlds.clear())
    this.#watch(session)
  }

  get(id: string): Frame | undefined {
    return this.#frames.get(id)
  }

  /** A script world of the main frame, by its name. */
  world(name: string): World | undefined {
    return [...this.#worlds.values()].find(world => world.name === name && world.frame === this.main)
  }

  worldById(contextId: number): World | undefined {
    return this.#worlds.get(contextId)
  }

  async refresh(session: Cdp | undefined): Promise<void> {
    const add = ({ frame, childFrames = [] }: FrameTree, parent: Frame | null) => {
      const known = this.#add(frame.id, parent)
      for (const child of childFrames) add(child, known)
    }
    const answer = await session?.send<{ frameTree: FrameTree }>('Page.getFrameTree').catch(() => undefined)
    if (answer) add(answer.frameTree, null)
  }

  #add(id: string, parent: Frame | null): Frame {
    const frame = this.#frames.get(id) ?? new Frame(id, parent)
    this.#frames.set(id, frame)
    return frame
  }

  #created({ id, name, origin, auxData }: ExecutionContext): void {
    const frame = this.#frames.get(auxData.frameId)
    if (!frame) return
    if (auxData.isDefault) frame.origin = this.#outerOrigin(origin)
    this.#worlds.set(id, { contextId: id, name, frame })
  }

  #outerOrigin(origin: string): string {
    if (!origin || origin === '://') return 'null'
    return this.outer(`${origin}/`).startsWith('file:') ? 'file://' : origin
  }

  /** Frames of other sites live in processes of their own and report through sessions of their own. */
  #watch(session: CdpSession): void {
    session.on('Page.frameAttached', e => this.#add(e.frameId, this.get(e.parentFrameId) ?? this.main))
    session.on('Page.frameNavigated', ({ frame: { id, url, urlFragment = '' } }) => {
      const frame = this.get(id)
      if (frame) frame.url = this.outer(url + urlFragment)
    })
    session.on('Page.frameDetached', ({ frameId, reason }) => {
      if (reason !== 'remove') return
      const frame = this.get(frameId)
      if (frame) frame.destroyed = true
      this.#frames.delete(frameId)
    })
    session.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      const child = session.connection.sessions.get(sessionId)
      if (!child || targetInfo.type !== 'iframe') return
      this.#add(targetInfo.targetId, this.main)
      this.#watch(child)
      child.tell('Page.enable')
    })
    session.tell('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: false, flatten: true })
  }
}
