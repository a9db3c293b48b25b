// Every document that Chromium is about to load passes here, before anything of it leaves the machine: main frames,
// frames in other processes, redirects and pop-ups alike, because the browser itself is asked to hold them, not
// the page. Here the application's files are handed over too, and response headers are changed.
import type { WebContents } from './contents'
import { INNER_ORIGIN, isInner } from './files'
import type { Host } from './host'
import type { Headers, RequestDetails } from './session'

interface Header {
  name: string
  value: string
}

interface Paused {
  requestId: string
  frameId: string
  resourceType: string
  request: { url: string; method: string }
  redirectedRequestId?: string
  /** These come with the response; without any of them the request is still to be sent. */
  responseErrorReason?: string
  responseStatusCode?: number
  responseHeaders?: Header[]
}

type Refusal =
  /** Keeps the page that's there, as `preventDefault` does. */
  | 'Aborted'
  /** Puts an error page in its place. */
  | 'BlockedByClient'

export function guard(host: Host): void {
  const { connection } = host
  connection.on('Fetch.requestPaused', (paused: Paused) => {
    // A request whose page closes meanwhile takes its answer with it.
    new Passage(host, paused).decide().catch(() => {})
  })
  connection.tell('Fetch.enable', {
    patterns: [
      { urlPattern: `${INNER_ORIGIN}/*` },
      { urlPattern: 'http*', resourceType: 'Document', requestStage: 'Request' },
      { urlPattern: 'http*', resourceType: 'Document', requestStage: 'Response' },
    ],
  })
}

/** The way of one request through the guard. */
class Passage {
  constructor(
    readonly host: Host,
    readonly paused: Paused,
  ) {}

  async decide(): Promise<void> {
    const { frameId, resourceType, responseErrorReason, responseStatusCode } = this.paused
    const page = await this.host.pageOfFrame(frameId)
    if (!page) return this.#refuse('Aborted')
    const isDocument = resourceType === 'Document'
    if (responseErrorReason) return this.#continue()
    if (responseStatusCode !== undefined) return this.#respond(page, responseStatusCode)
    if (isDocument && !this.#mayNavigate(page)) return this.#refuse('Aborted')
    if (isDocument && (await page.session.webRequest.ask(this.#details(page))).cancel)
      return this.#refuse('BlockedByClient')
    if (isInner(this.paused.request.url)) return this.#serve(page)
    return this.#continue()
  }

  #isMain(page: WebContents): boolean {
    return this.paused.frameId === page.targetId
  }

  #details(page: WebContents): RequestDetails {
    return {
      url: page.navigation.outer(this.paused.request.url),
      method: this.paused.request.method,
      resourceType: this.#isMain(page) ? 'mainFrame' : 'subFrame',
      webContentsId: page.id,
    }
  }

  /** Tells the application of the navigation, unless it asked for it itself, and hears whether it may happen. */
  #mayNavigate(page: WebContents): boolean {
    const { request, redirectedRequestId, frameId } = this.paused
    const isMainFrame = this.#isMain(page)
    if (!redirectedRequestId && isMainFrame && page.navigation.takeExpected(request.url)) return true
    const url = page.navigation.outer(request.url)
    let refused = false
    const event = {
      url,
      isMainFrame,
      isSameDocument: false,
      frame: page.frames.get(frameId),
      get defaultPrevented() {
        return refused
      },
      preventDefault() {
        refused = true
      },
    }
    if (redirectedRequestId) page.emit('will-redirect', event, url, false, isMainFrame)
    else {
      page.emit('will-frame-navigate', event)
      if (isMainFrame && !refused) page.emit('will-navigate', event, url)
    }
    return !refused
  }

  /** Only the window's own page was loaded from a folder, and only its main frame gets files from there. */
  async #serve(page: WebContents): Promise<void> {
    const folder = page.navigation.folder
    if (!folder || !this.#isMain(page)) return this.#refuse('BlockedByClient')
    const { status, type, body } = await folder.read(this.paused.request.url)
    const headers = { 'Content-Type': [type] }
    const changed = await page.session.webRequest.receive({
      ...this.#details(page),
      statusCode: status,
      responseHeaders: headers,
    })
    if (this.#isMain(page) && this.paused.resourceType === 'Document') page.navigation.status = status
    return this.#fulfil(status, changed.responseHeaders ?? headers, body.toString('base64'))
  }

  async #respond(page: WebContents, statusCode: number): Promise<void> {
    if (this.#isMain(page)) page.navigation.status = statusCode
    const isRedirect = statusCode >= 300 && statusCode < 400
    if (isRedirect || !page.session.webRequest.changesHeaders) return this.#continue()
    const responseHeaders: Headers = {}
    for (const { name, value } of this.paused.responseHeaders ?? [])
      responseHeaders[name] = [...(responseHeaders[name] ?? []), value]
    const changed = await page.session.webRequest.receive({
      ...this.#details(page),
      statusCode,
      responseHeaders,
    })
    if (changed.cancel) return this.#refuse('BlockedByClient')
    if (!changed.responseHeaders) return this.#continue()
    // Chromium has read the policy out of the headers by now, so only a whole new answer brings another one.
    const { requestId } = this.paused
    const { body, base64Encoded } = await this.host.connection.send<{ body: string; base64Encoded: boolean }>(
      'Fetch.getResponseBody',
      { requestId },
    )
    return this.#fulfil(
      statusCode,
      changed.responseHeaders,
      base64Encoded ? body : Buffer.from(body).toString('base64'),
    )
  }

  async #fulfil(responseCode: number, headers: Headers, body: string): Promise<void> {
    const responseHeaders = Object.entries(headers)
      // These described the body on its way here.
      .filter(([name]) => !/^(content-length|content-encoding|transfer-encoding)$/i.test(name))
      .flatMap(([name, values]) => [values].flat().map(value => ({ name, value })))
    const { requestId } = this.paused
    await this.host.connection.send('Fetch.fulfillRequest', {
      requestId,
      responseCode,
      responseHeaders,
      body,
    })
  }

  async #continue(): Promise<void> {
    await this.host.connection.send('Fetch.continueRequest', { requestId: this.paused.requestId })
  }

  async #refuse(errorReason: Refusal): Promise<void> {
    await this.host.connection.send('Fetch.failRequest', { requestId: this.paused.requestId, errorReason })
  }
}
