// Who asks a server of this machine. Every page that the person has open, in whatever browser, can send it requests.
import type { IncomingMessage } from 'node:http'
import { isLoopbackUrl } from '../../base/security/windows/enderecos'

/**
 * Whether it's the site's own page, or somebody on the way to one. A page of another origin could take what it gets into
 * itself, and one whose name was made to lead here would even pass for the site.
 */
export function daPropriaPagina({ headers }: IncomingMessage): boolean {
  const casa = `http://${headers.host}`
  if (!isLoopbackUrl(casa) || (headers.origin ?? casa) !== casa) return false
  // Another port of this machine counts as the same site.
  const deFora = ['same-site', 'cross-site'].includes(`${headers['sec-fetch-site']}`)
  return !deFora || headers['sec-fetch-mode'] === 'navigate'
}
