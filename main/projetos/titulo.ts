import { decodeHTML } from 'entities'

const MAX_TITULO = 200

/** Pages from before UTF-8 are read as browsers read them. The end may be cut off, even within a letter. */
export function textoDaPagina(bytes: Uint8Array): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes, { stream: true })
  } catch {
    return new TextDecoder('windows-1252').decode(bytes)
  }
}

/** The text of a page's first title; empty when there is none or when it is too long to be one. */
export function tituloDe(html: string): string {
  const [, cru = ''] = /<title(?:\s[^>]*)?>([\s\S]*?)<\/title\s*>/i.exec(html) ?? []
  return cru.length > MAX_TITULO ? '' : decodeHTML(cru).replace(/\s+/g, ' ').trim()
}
