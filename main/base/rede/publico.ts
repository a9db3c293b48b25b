// Which sites Mivo opens that the person, or a map, has named: those that anybody can see, and nothing of this machine or the
// network that it's in.
import { lerUrl } from '../security/windows/enderecos'

/** Hosts of this machine and its network. A parsed address has numbers in this form, however written. */
const PRIVADO =
  /^(?:(?:.+\.)?localhost|.+\.(?:local|lan|internal|home\.arpa)|(?:0|10|127)(?:\.\d+){3}|(?:192\.168|169\.254|172\.(?:1[6-9]|2\d|3[01])|100\.(?:6[4-9]|[7-9]\d|1[01]\d|12[0-7]))(?:\.\d+){2})\.?$/

/** Nobody gives a site away by its IPv6 address, and names without a dot belong to the own network. */
const ehPublico = (host: string) => host.includes('.') && !host.startsWith('[') && !PRIVADO.test(host)

export function podeVisitar(endereco: string): boolean {
  const url = lerUrl(endereco)
  return url?.protocol === 'https:' && ehPublico(url.hostname)
}

/** What somebody has pasted or typed as the address that is meant; null when that may not be visited. */
export function enderecoPublico(dito: string): string | null {
  const limpo = dito.trim()
  const url = lerUrl(/^[a-z][a-z\d+.-]*:/i.test(limpo) ? limpo : `https://${limpo}`)
  if (!url || limpo.length > 2_000 || url.username || url.password || !podeVisitar(url.href)) return null
  url.hash = ''
  return url.href
}
