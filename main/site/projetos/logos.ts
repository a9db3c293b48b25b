// The logos of the sites: files of their own, which the page only ever sends and gets as data URLs.
import { randomUUID } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { extname, join } from 'node:path'
import { emDados } from '../../base/disco/dados'
import { substituir } from '../../base/disco/disco'

const MAX_BYTES = 4 * 1024 * 1024

const MIMES: Readonly<Record<string, string>> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  webp: 'image/webp',
  gif: 'image/gif',
  svg: 'image/svg+xml',
}
const DATA_URL = /^data:image\/(png|jpe?g|webp|gif|svg\+xml);base64,([A-Za-z0-9+/=]+)$/

/** The new logo's file name; null for what isn't an image that a page can show. */
export async function guardarLogo(dataUrl?: string): Promise<string | null> {
  const [, tipo, base64] = DATA_URL.exec(dataUrl ?? '') ?? []
  if (!tipo || !base64) return null
  const bytes = Buffer.from(base64, 'base64')
  if (bytes.length === 0 || bytes.length > MAX_BYTES) return null
  const arquivo = `${randomUUID()}.${tipo.replace('jpeg', 'jpg').replace('+xml', '')}`
  await substituir(join(emDados('logos'), arquivo), bytes)
  return arquivo
}

export async function lerLogo(arquivo?: string): Promise<string | null> {
  const mime = arquivo && MIMES[extname(arquivo).slice(1).toLowerCase()]
  if (!mime) return null
  return readFile(join(emDados('logos'), arquivo), 'base64').then(
    base64 => `data:${mime};base64,${base64}`,
    () => null,
  )
}
