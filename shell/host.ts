// One Chromium process with the pages we opened in it. The window has a process of its own; views and hidden
// windows share a second one that has no display, and each persistent partition has one for its own profile.
import { mkdtempSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Connection, TargetInfo } from './cdp'
import { startChromium } from './chromium'
import type { WebContents } from './contents'
import { guard } from './guard'
import { instance } from './instance'
import { options } from './options'
import { getPath } from './paths'

export const hosts = new Set<Host>()

/** How long Chromium may take to write its profile before it is ended. */
const CLOSING_MS = 5000

export interface Page {
  host: Host
  targetId: string
  /** Address that it opens with by itself, if not an empty one. */
  start?: string
}

export class Host {
  readonly connection: Connection
  readonly exited: Promise<void>
  readonly folder: string
  readonly #kill: () => void
  /** By target, which is also the id of the page's main frame. */
  readonly pages = new Map<string, WebContents>()

  /** `profile` names a folder among the application's data. */
  constructor(profile: string, args: readonly string[], variables: NodeJS.ProcessEnv = {}) {
    // Chromium can't share a profile between two runs, so only the run that owns the data folder uses it.
    const kept = instance.ownsFolder
    const folder = kept
      ? join(getPath('userData'), 'navegador', profile)
      : mkdtempSync(join(tmpdir(), 'mivo-'))
    this.folder = folder
    const { connection, exited, kill } = startChromium(folder, args, variables)
    this.connection = connection
    this.#kill = kill
    this.exited = exited.then(async () => {
      if (!kept) await rm(folder, { recursive: true, force: true, maxRetries: 5 })
      hosts.delete(this)
    })
    connection.on('Target.targetCreated', ({ targetInfo }) => this.#refusePopUp(targetInfo))
    connection.tell('Target.setDiscoverTargets', { discover: true })
    guard(this)
    hosts.add(this)
  }

  /** The page that a frame belongs to. None for the frames of pop-ups, which are on their way out. */
  async pageOfFrame(frameId: string): Promise<WebContents | undefined> {
    const known = () =>
      this.pages.get(frameId) ?? [...this.pages.values()].find(page => page.frames.get(frameId))
    if (known()) return known()
    // The request of a new frame can overtake the news of the frame.
    await Promise.all([...this.pages.values()].map(page => page.frames.refresh(page.cdp)))
    return known()
  }

  /** Whether it holds pages of many partitions. */
  get isShared(): boolean {
    return this === shared
  }

  async close(): Promise<void> {
    this.connection.tell('Browser.close')
    const late = setTimeout(this.#kill, CLOSING_MS)
    await this.exited
    clearTimeout(late)
  }

  /** A pop-up can't be stopped before it exists, but its requests are refused and it closes at once. */
  #refusePopUp({ type, openerId, targetId }: TargetInfo): void {
    if (type === 'page' && openerId) this.connection.tell('Target.closeTarget', { targetId })
  }
}

let shared: Host | undefined

/** The process of everything that isn't the window, started when the first such page is wanted. */
export function sharedHost(): Host {
  if (!shared || shared.connection.closed) shared = headlessHost('vistas')
  return shared
}

/** Starts a Chromium without a display. The file "DevToolsActivePort" in its folder tells its DevTools port, if it has one. */
export function headlessHost(profile: string): Host {
  const port = options.driven ? ['--remote-debugging-port=0'] : []
  // Calls between pages would go past the proxy of their partition.
  const calls = '--webrtc-ip-handling-policy=disable_non_proxied_udp'
  return new Host(profile, ['--headless', '--no-startup-window', calls, ...port])
}
