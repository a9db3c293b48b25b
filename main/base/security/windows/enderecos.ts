// Questions about addresses, answered from their parsed form only: what a text looks like proves nothing.

export const LOOPBACK_HOSTS: readonly string[] = ['127.0.0.1', 'localhost', '::1', '[::1]']

export const VAZIA = 'about:blank'

/** Every local server of the application binds to this address alone. */
export const LOOPBACK_BIND = '127.0.0.1'

/** Null for what is no address. */
export const lerUrl = (raw: string): URL | null => (URL.canParse(raw) ? new URL(raw) : null)

/** May this address be handed to the person's browser? */
export function isSafeExternalUrl(raw: string): boolean {
  const url = lerUrl(raw)
  if (!url || url.username || url.password) return false
  return url.protocol === 'https:' || (url.protocol === 'http:' && LOOPBACK_HOSTS.includes(url.hostname))
}

export function isLoopbackUrl(raw: string): boolean {
  const url = lerUrl(raw)
  return !!url && ['http:', 'ws:'].includes(url.protocol) && LOOPBACK_HOSTS.includes(url.hostname)
}

export const isSameOrigin = (raw: string, expected: string): boolean => lerUrl(raw)?.origin === expected

export const loopbackOrigin = (port: number): string => `http://${LOOPBACK_BIND}:${port}`

/** The address of a page on a loopback server; a path can't climb out of the site. */
export function urlDaPagina(port: number, rel?: string): string {
  const partes = rel?.trim() ? rel.split(/[\\/]+/) : []
  const dentro = partes.filter(parte => parte !== '' && parte !== '.' && parte !== '..')
  return [loopbackOrigin(port), ...dentro.map(encodeURIComponent)].join('/')
}

/** As much of an address as a log may show: no path, query, fragment or credentials. */
export function safeScheme(raw: string): string {
  const url = lerUrl(raw)
  return url ? `${url.protocol}//${url.host}` : 'url-invalida'
}
