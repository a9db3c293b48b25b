import { decodeHTML } from 'entities'

const MAX_TITULO = 200

/** The text of a page's first title; empty when there is none or when it is too long to be one. */
export function tituloDe(html: string): string {
  const [, cru = ''] = /<title(?:\s[^>]*)?>([\s\S]*?)<\/title\s*>/i.exec(html) ?? []
  return cru.length > MAX_TITULO ? '' : decodeHTML(cru).replace(/\s+/g, ' ').trim()
}
