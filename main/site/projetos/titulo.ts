import { decodeHTML, escapeText } from 'entities'

const MAX_TITULO = 200
const TITULO = /(<title(?:\s[^>]*)?>)([\s\S]*?)(<\/title\s*>)/i

/** The text of a page's first title; empty when there is none or when it is too long to be one. */
export function tituloDe(html: string): string {
  const [, , cru = ''] = TITULO.exec(html) ?? []
  return cru.length > MAX_TITULO ? '' : decodeHTML(cru).replace(/\s+/g, ' ').trim()
}

/** The page under another title. One that has none stays without. */
export const comTitulo = (html: string, titulo: string): string =>
  html.replace(TITULO, (_, abre: string, _antes, fecha: string) => abre + escapeText(titulo) + fecha)
