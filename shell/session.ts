// A storage partition: what its pages keep, which permissions they have and what happens to their requests. The
// default one belongs to the window; one in memory is a browser context of the shared process; a persistent one
// is a process with a profile of its own.
import type { ProxyConfig, WebPreferences } from 'electron'
import type { Cdp } from './cdp'
import { defaultUserAgent } from './chromium'
import type { WebContents } from './contents'
import { takeDownloads } from './downloads'
import { type Host, headlessHost, type Page, sharedHost } from './host'
import { StrictEmitter } from './strict'

export type Headers = Record<string, string | string[]>

export interface RequestDetails {
  url: string
  method: string
  /** "mainFrame", "subFrame", "stylesheet" and so on. */
  resourceType: string
  webContentsId: number
}

export interface ResponseDetails extends RequestDetails {
  statusCode: number
  responseHeaders: Headers
}

interface Decision {
  cancel?: boolean
  responseHeaders?: Headers
}

type Listener<Details> = (details: Details, callback: (decision: Decision) => void) => void

function listenerOf<Details>(args: unknown[]): Listener<Details> | undefined {
  if (args.length > 1) throw new Error('The desktop layer has no filters for requests')
  return (args[0] as Listener<Details> | null) ?? undefined
}

/**
 * Listeners see documents and workers. Of all other requests they are asked about those over HTTPS alone: holding every
 * image of a local site here would slow its pages down.
 */
class WebRequest {
  #beforeRequest: Listener<RequestDetails> | undefined
  #headersReceived: Listener<ResponseDetails> | undefined

  onBeforeRequest(...args: unknown[]): void {
    this.#beforeRequest = listenerOf(args)
  }

  onHeadersReceived(...args: unknown[]): void {
    this.#headersReceived = listenerOf(args)
  }

  get asksFirst(): boolean {
    return Boolean(this.#beforeRequest)
  }

  get changesHeaders(): boolean {
    return Boolean(this.#headersReceived)
  }

  ask(details: RequestDetails): Promise<Decision> {
    return this.#decide(this.#beforeRequest, details)
  }

  receive(details: ResponseDetails): Promise<Decision> {
    return this.#decide(this.#headersReceived, details)
  }

  #decide<Details>(listener: Listener<Details> | undefined, details: Details): Promise<Decision> {
    return listener ? new Promise(resolve => listener(details, resolve)) : Promise.resolve({})
  }
}

type RequestHandler = (
  contents: WebContents,
  permission: string,
  callback: (granted: boolean) => void,
  details: object,
) => void
type CheckHandler = (contents: WebContents, permission: string, origin: string, details: object) => boolean

/** Electron's names of the permissions that can be granted here, and Chromium's. */
const PERMISSIONS = {
  'clipboard-sanitized-write': 'clipboardSanitizedWrite',
  'clipboard-read': 'clipboardReadWrite',
  notifications: 'notifications',
  geolocation: 'geolocation',
  'loopback-network': 'loopbackNetwork',
}

interface Place {
  host: Host
  browserContextId?: string
}

export class Session extends StrictEmitter {
  readonly webRequest = new WebRequest()
  readonly #persistent: string | undefined
  #place: Promise<Place> | undefined
  /** The process that the partition is in, or was last. */
  #host: Host | undefined
  #onRequest: RequestHandler | null = null
  #onCheck: CheckHandler | null = null
  #userAgent: string | undefined
  #proxy: { proxyServer?: string; proxyBypassList?: string } = {}

  constructor(readonly partition: string) {
    super()
    this.#persistent = /^persist:(.+)/.exec(partition)?.[1]
  }

  /** Opens an empty page in this partition. */
  async newPage(): Promise<Page> {
    const { host, browserContextId } = await this.#where()
    const { targetId } = await host.connection.send<{ targetId: string }>('Target.createTarget', {
      url: 'about:blank',
      browserContextId,
    })
    return { host, targetId }
  }

  #where(): Promise<Place> {
    const last = this.#host
    if (last?.connection.closed) {
      this.#host = undefined
      // The next process may use the profile only when the last one has written it.
      this.#place = last.exited.then(() => this.#open())
    }
    this.#place ??= this.#open()
    return this.#place
  }

  /** Where something may be kept: nothing is in a partition in memory that has no process. */
  async #whereKept(): Promise<Place | undefined> {
    const isOpen = this.#place && !this.#host?.connection.closed
    return isOpen || this.#persistent ? this.#where() : undefined
  }

  async #open(): Promise<Place> {
    const host = this.#persistent
      ? headlessHost(`particao-${encodeURIComponent(this.#persistent)}`)
      : sharedHost()
    this.#host = host
    if (this.#persistent || this.partition === '') return { host }
    const { browserContextId } = await host.connection.send<{ browserContextId: string }>(
      'Target.createBrowserContext',
      this.#proxy,
    )
    return { host, browserContextId }
  }

  /** Sets up a page before its first document. */
  async prepare(contents: WebContents): Promise<void> {
    const { connection } = contents.host
    const browserContextId = (await this.#place)?.browserContextId
    const userAgent = this.getUserAgent()
    await Promise.all([
      // Of the default partition, only the window has a process of its own.
      this.partition === '' && !contents.host.isShared
        ? takeDownloads(contents)
        : connection.send('Browser.setDownloadBehavior', { behavior: 'deny', browserContextId }),
      this.#grant(contents, browserContextId),
      this.webRequest.asksFirst && this.#holdRequests(contents),
      // Chromium's own name is left to Chromium, which tells more about itself along with it than this would.
      userAgent !== defaultUserAgent() && contents.cdp.send('Emulation.setUserAgentOverride', { userAgent }),
    ])
  }

  /** The guard of the whole process holds documents; a page's other requests to the internet are held by the page itself. */
  #holdRequests({ id, cdp }: WebContents): Promise<unknown> {
    cdp.on('Fetch.requestPaused', async ({ requestId, request: { url, method }, resourceType }) => {
      const details = { url, method, resourceType: resourceType.toLowerCase(), webContentsId: id }
      const isHeldElsewhere = resourceType === 'Document'
      const { cancel } = isHeldElsewhere ? {} : await this.webRequest.ask(details)
      if (cancel) cdp.tell('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' })
      else cdp.tell('Fetch.continueRequest', { requestId })
    })
    return cdp.send('Fetch.enable', { patterns: [{ urlPattern: 'https://*' }] })
  }

  /**
   * Grants permissions. Chromium refuses a whole list for one name that it doesn't know, and that of the
   * loopback was another until lately.
   */
  #grant(contents: WebContents, browserContextId: string | undefined): Promise<unknown> {
    const granted = this.#granted(contents)
    const grant = (...loopback: string[]) =>
      contents.host.connection.send('Browser.grantPermissions', {
        permissions: granted.flatMap(name => (name === PERMISSIONS['loopback-network'] ? loopback : name)),
        browserContextId,
      })
    return grant(PERMISSIONS['loopback-network'])
      .catch(() => grant('localNetworkAccess'))
      .catch(() => grant())
  }

  /** Chromium decides by itself when a page asks, so the handlers are asked beforehand. */
  #granted(contents: WebContents): string[] {
    const requestingUrl = contents.getURL()
    const details = { requestingUrl, isMainFrame: true }
    return Object.entries(PERMISSIONS)
      .filter(([name]) => {
        let granted = false
        this.#onRequest?.(contents, name, answer => (granted = answer), details)
        return granted && this.#onCheck?.(contents, name, requestingUrl, details) !== false
      })
      .map(([, permission]) => permission)
  }

  setPermissionRequestHandler(handler: RequestHandler | null): void {
    this.#onRequest = handler
  }

  setPermissionCheckHandler(handler: CheckHandler | null): void {
    this.#onCheck = handler
  }

  // Devices, screen capture and pairing are refused to every page, and certificates are verified by Chromium alone.
  setDevicePermissionHandler(): void {}
  setDisplayMediaRequestHandler(): void {}
  setBluetoothPairingHandler(): void {}
  setCertificateVerifyProc(): void {}

  /** A partition in memory keeps the proxy that it opens with. */
  async setProxy({ proxyRules, proxyBypassRules }: ProxyConfig): Promise<void> {
    this.#proxy = { proxyServer: proxyRules, proxyBypassList: proxyBypassRules }
  }

  getUserAgent(): string {
    return this.#userAgent ?? defaultUserAgent()
  }

  setUserAgent(userAgent: string): void {
    this.#userAgent = userAgent
  }

  async clearStorageData(): Promise<void> {
    const place = await this.#whereKept()
    if (!place) return
    const { host, browserContextId } = place
    if (browserContextId && !this.#openPage(host)) {
      this.#place = undefined
      await host.connection.send('Target.disposeBrowserContext', { browserContextId })
      return
    }
    await this.#onPage(cdp => cdp.send('Storage.clearDataForOrigin', { origin: '*', storageTypes: 'all' }))
  }

  /** Deletes what pages of these origins have stored. Chromium can only clear the cache as a whole. */
  async clearData({ origins }: { origins?: string[] } = {}): Promise<void> {
    if (!origins) {
      await this.clearStorageData()
      return this.clearCache()
    }
    await this.#onPage(cdp =>
      Promise.all([
        ...origins.map(origin => cdp.send('Storage.clearDataForOrigin', { origin, storageTypes: 'all' })),
        cdp.send('Network.clearBrowserCache'),
      ]),
    )
  }

  async clearCache(): Promise<void> {
    await this.#onPage(cdp => cdp.send('Network.clearBrowserCache'))
  }

  #openPage(host: Host): WebContents | undefined {
    return [...host.pages.values()].find(page => page.session === this)
  }

  /** Some commands for a whole partition are taken by its pages only; one is opened for them if need be. */
  async #onPage(command: (cdp: Cdp) => Promise<unknown>): Promise<void> {
    const place = await this.#whereKept()
    if (!place) return
    const open = this.#openPage(place.host)
    if (open) {
      await command(open.cdp)
      return
    }
    const { host, targetId } = await this.newPage()
    await command(await host.connection.attach(targetId))
    host.connection.tell('Target.closeTarget', { targetId })
  }
}

/** The partition that a window or view was given, by itself or by name. */
export function partitionOf({ session: given, partition = '' }: WebPreferences): Session {
  return given ? (given as unknown as Session) : session.fromPartition(partition)
}

const sessions = new Map<string, Session>()

export const session = {
  fromPartition(partition: string): Session {
    const known = sessions.get(partition) ?? new Session(partition)
    sessions.set(partition, known)
    return known
  },
  get defaultSession(): Session {
    return session.fromPartition('')
  },
}
