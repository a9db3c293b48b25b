// The application's page is a folder of files. Chromium would give each file an opaque origin, refuse module scripts
// and know no response headers, so the folder is served under an address of its own instead: the layer answers
// those requests itself, and to the application the page still lives at file://.
import { readFile } from 'node:fs/promises'
import { dirname, extname, join, sep } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'

/** Never resolved or connected to; secure as any localhost name, so the page keeps every web feature. */
export const INNER_ORIGIN = 'http://app.localhost'

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.gif': 'image/gif',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.woff': 'font/woff',
  '.wasm': 'application/wasm',
  '.txt': 'text/plain; charset=utf-8',
}

export interface FileAnswer {
  status: number
  type: string
  body: Buffer
}

export const isInner = (url: string) => url === INNER_ORIGIN || url.startsWith(`${INNER_ORIGIN}/`)

export class PageFolder {
  readonly #base: string

  constructor(readonly folder: string) {
    this.#base = pathToFileURL(folder + sep).href
  }

  /** The folder of the page that a file address names. */
  static of(url: string): PageFolder {
    return new PageFolder(dirname(fileURLToPath(new URL(url))))
  }

  inner(url: string): string {
    return url.startsWith(this.#base) ? `${INNER_ORIGIN}/${url.slice(this.#base.length)}` : url
  }

  outer(url: string): string {
    return isInner(url) ? this.#base + url.slice(INNER_ORIGIN.length + 1) : url
  }

  async read(url: string): Promise<FileAnswer> {
    try {
      // The URL parser has already resolved every '..', and encoded separators don't survive the conversion.
      const path = fileURLToPath(new URL(this.outer(url)))
      if (!path.startsWith(join(this.folder, sep))) throw new Error('outside the folder')
      return {
        status: 200,
        type: TYPES[extname(path)] ?? 'application/octet-stream',
        body: await readFile(path),
      }
    } catch {
      return { status: 404, type: 'text/plain', body: Buffer.alloc(0) }
    }
  }
}
