// Content-security policies. This file imports nothing of the desktop, so that the build can write the page's
// policy into its HTML as well: a page loaded from a file has no response headers.
import { ESTILOS_PUBLICOS } from '../../rede/enderecos'
import { LOOPBACK_HOSTS, lerUrl } from './enderecos'

const politica = (...regras: string[]): string => regras.join('; ')

/** The servers of the main process that the application page may show: map tiles, thumbnails, studies. */
const LOOPBACK = 'http://127.0.0.1:*'

export const CSP_APP = politica(
  "default-src 'none'",
  "script-src 'self'",
  "style-src 'self'",
  // Style attributes are needed for measures computed at run time; style blocks stay bound to files.
  "style-src-attr 'unsafe-inline'",
  `img-src 'self' data: ${LOOPBACK}`,
  "font-src 'self'",
  // The page gets everything from the main process. For a page loaded from a file, 'self' would be every file
  // of the machine.
  "connect-src 'none'",
  `frame-src ${LOOPBACK}`,
  "base-uri 'none'",
  "form-action 'none'",
  "frame-ancestors 'none'",
  "object-src 'none'",
)

/**
 * The policy of what the application page frames. No frame-ancestors: the page that frames it has an opaque
 * origin, which no such rule could name.
 */
export const CSP_ESTUDO = politica(
  "default-src 'none'",
  "style-src 'unsafe-inline'",
  'img-src data:',
  'font-src data:',
  "script-src 'none'",
  "connect-src 'none'",
  "form-action 'none'",
  "base-uri 'none'",
  "object-src 'none'",
)

/** For the person's own site. `estilos` are the outside places that it may take styles and letters from. */
const politicaDoSite = (...estilos: string[]): string =>
  politica(
    "default-src 'self'",
    "script-src 'self' 'unsafe-inline' 'unsafe-eval'",
    ["style-src 'self' 'unsafe-inline'", ...estilos].join(' '),
    "img-src 'self' data: blob:",
    ["font-src 'self' data:", ...estilos].join(' '),
    // A 3D model has its pictures within itself, and viewers unpack them, often in a worker, to load them from there.
    "connect-src 'self' data: blob: http://127.0.0.1:* ws://127.0.0.1:* http://localhost:* ws://localhost:*",
    "worker-src 'self' blob:",
    "form-action 'none'",
    "frame-src 'none'",
    "object-src 'none'",
    "base-uri 'none'",
  )

export const CSP_PREVIEW = politicaDoSite()

/** As the site's visitors see it, as far as that can be had without telling anybody anything. */
export const CSP_REVISAO = politicaDoSite(...Object.keys(ESTILOS_PUBLICOS))

/** The origin of the page's development server. */
export const origemDeDev = (rendererDevUrl: string): string =>
  lerUrl(rendererDevUrl)?.origin ?? 'http://localhost:5173'

/**
 * The application page's policy while a development server serves it: inline scripts and a socket may run.
 */
export function devPolicy(rendererDevUrl: string): string {
  const origem = origemDeDev(rendererDevUrl)
  return politica(
    "default-src 'none'",
    `script-src 'self' 'unsafe-inline' 'unsafe-eval' ${origem}`,
    `style-src 'self' 'unsafe-inline' ${origem}`,
    `img-src 'self' data: ${origem} ${LOOPBACK}`,
    `font-src 'self' data: ${origem}`,
    `connect-src 'self' ${origem} ${origem.replace(/^http/, 'ws')}`,
    `frame-src ${LOOPBACK}`,
    "base-uri 'none'",
    "form-action 'none'",
    "frame-ancestors 'none'",
    "object-src 'none'",
  )
}

/** The policy of one response in the application's own partition. */
export function politicaDaResposta(raw: string, rendererDevUrl?: string): string {
  const url = lerUrl(raw)
  const daPagina = rendererDevUrl && url?.origin === origemDeDev(rendererDevUrl)
  if (url?.protocol === 'http:' && LOOPBACK_HOSTS.includes(url.hostname) && !daPagina) return CSP_ESTUDO
  return rendererDevUrl ? devPolicy(rendererDevUrl) : CSP_APP
}

/**
 * Calls from page to page go past policy and proxy, and look up any name that a page gives them, which can carry a secret.
 * Chromium allows none where a list says which addresses a page may reach, be it all of them.
 */
const SEM_CHAMADAS = '("*://*:*/*")'

/** The response's headers with this policy in place of any of its own. */
export function comPolitica(
  headers: Record<string, string[]> | undefined,
  csp: string,
): Record<string, string[]> {
  const outros = Object.entries(headers ?? {}).filter(
    ([nome]) => !/^(content-security-policy(-report-only)?|connection-allowlist)$/i.test(nome),
  )
  return {
    ...Object.fromEntries(outros),
    'Content-Security-Policy': [csp],
    'Connection-Allowlist': [SEM_CHAMADAS],
  }
}
