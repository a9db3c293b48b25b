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
    const passage = new Passage(host, paused)
    passage.decide().catch(error => {
      // A listener of the application has failed: the request doesn't pass, and the error is the application's.
      passage.refuse('Aborted')
      throw error
    })
  })
  connection.tell('Fetch.enable', {
    patterns: [
      { urlPattern: `${INNER_ORIGIN}/*` },
      { urlPattern: 'http*', resourceType: 'Document', requestStage: 'Request' },
      { urlPattern: 'http*', resourceType: 'Document', requestStage: 'Response' },
      // The responses with scripts of workers, which are bound by the policy in their own headers.
      { urlPattern: 'http*', resourceType: 'Other', requestStage: 'Response' },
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
    const { frameId, responseErrorReason, responseStatusCode } = this.paused
    const page = await this.host.pageOfFrame(frameId)
    if (!page) {
      // A service worker belongs to no page. Among many partitions there's no telling whose policy binds it.
      return this.#isDocument || this.host.isShared ? this.refuse('Aborted') : this.#continue()
    }
    if (responseErrorReason) {
      if (this.#isDocument && this.#isMain(page))
        page.navigation.lost(responseErrorReason, this.paused.request.url)
      return this.#continue()
    }
    if (responseStatusCode !== undefined) return this.#respond(page, responseStatusCode)
    if (this.#isDocument && !this.#mayNavigate(page)) return this.refuse('Aborted')
    if (this.#isDocument && (await page.session.webRequest.ask(this.#details(page))).cancel)
      return this.refuse('BlockedByClient')
    if (isInner(this.paused.request.url)) return this.#serve(page)
    return this.#continue()
  }

  get #isDocument(): boolean {
    return this.paused.resourceType === 'Document'
  }

  #isMain(page: WebContents): boolean {
    return this.paused.frameId === page.targetId
  }

  #details(page: WebContents): RequestDetails {
    return {
      url: page.navigation.outer(this.paused.request.url),
      method: this.paused.request.method,
      resourceType: this.#isDocument ? (this.#isMain(page) ? 'mainFrame' : 'subFrame') : 'other',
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
      frame: page.frames.get(frameId) ?? null,
      get defaultPrevented() {
        return refused
      },
      preventDefault() {
        refused = true
      },
    }
    if (redirectedRequestId) {
      page.emit('will-redirect', event, url, false, isMainFrame)
      if (isMainFrame) page.navigation.refused = refused
    } else {
      page.emit('will-frame-navigate', event)
      if (isMainFrame && !refused) page.emit('will-navigate', event, url)
    }
    return !refused
  }

  /** Only the window's own page was loaded from a folder, and only its main frame gets files from there. */
  async #serve(page: WebContents): Promise<void> {
    const folder = page.navigation.folder
    if (!folder || !this.#isMain(page)) return this.refuse('BlockedByClient')
    const { status, type, body } = await folder.read(this.paused.request.url)
    const headers = { 'Content-Type': [type] }
    const changed = await page.session.webRequest.receive({
      ...this.#details(page),
      statusCode: status,
      responseHeaders: headers,
    })
    if (this.#isDocument) page.navigation.status = status
    return this.#fulfil(status, changed.responseHeaders ?? headers, body.toString('base64'))
  }

  async #respond(page: WebContents, statusCode: number): Promise<void> {
    if (this.#isDocument && this.#isMain(page)) page.navigation.status = statusCode
    const headers = this.paused.responseHeaders ?? []
    const isDownload = headers.some(
      ({ name, value }) => /^content-disposition$/i.test(name) && /^attachment/i.test(value),
    )
    // Chromium would refuse a download too, but only after the layer has read all of it.
    if (this.#isDocument && isDownload) return this.refuse('Aborted')
    const isRedirect = statusCode >= 300 && statusCode < 400
    if (isRedirect || !page.session.webRequest.changesHeaders) return this.#continue()
    const responseHeaders: Headers = {}
    for (const { name, value } of headers) responseHeaders[name] = [...(responseHeaders[name] ?? []), value]
    const changed = await page.session.webRequest.receive({
      ...this.#details(page),
      statusCode,
      responseHeaders,
    })
    if (changed.cancel) return this.refuse('BlockedByClient')
    if (!changed.responseHeaders) return this.#continue()
    // Chromium has read the policy out of the headers by now, so only a whole new answer brings another one.
    const answer = await this.host.connection
      .send<{ body: string; base64Encoded: boolean }>('Fetch.getResponseBody', {
        requestId: this.paused.requestId,
      })
      .catch(() => undefined)
    if (!answer) return this.refuse('Aborted')
    const { body, base64Encoded } = answer
    return this.#fulfil(
      statusCode,
      changed.responseHeaders,
      base64Encoded ? body : Buffer.from(body).toString('base64'),
    )
  }

  #fulfil(responseCode: number, headers: Headers, body: string): void {
    const responseHeaders = Object.entries(headers)
      // These headers described the body on its way here.
      .filter(([name]) => !/^(content-length|content-encoding|transfer-encoding)$/i.test(name))
      .flatMap(([name, values]) => [values].flat().map(value => ({ name, value })))
    this.#answer('Fetch.fulfillRequest', { responseCode, responseHeaders, body })
  }

  #continue(): void {
    this.#answer('Fetch.continueRequest')
  }

  refuse(errorReason: Refusal): void {
    this.#answer('Fetch.failRequest', { errorReason })
  }

  /** Answers Chromium. A request whose page has closed meanwhile needs no answer, so a failure is fine. */
  #answer(method: string, params: object = {}): void {
    this.host.connection.tell(method, { requestId: this.paused.requestId, ...params })
  }
}
