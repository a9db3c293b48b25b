// Who has published a server of the public registry. Its name begins with the publisher's domain in reverse, which the registry
// checks, or with their name on GitHub: "br.com.padaria/agenda", "io.github.ana/agenda".
import { ENDERECOS } from '../../base/rede/enderecos'
import { lerUrl } from '../../base/security/windows/enderecos'

export function dominioDoPublicador(nome: string): string | null {
  const [namespace = ''] = nome.toLowerCase().split('/')
  const partes = namespace.split('.').filter(Boolean)
  return partes.length < 2 || namespace.startsWith('io.github.') ? null : partes.reverse().join('.')
}

export const usuarioGithub = (nome: string): string | null =>
  /^io\.github\.([\w.-]{1,39})(?=[./]|$)/.exec(nome)?.[1] ?? null

export const ehDoDominio = (host: string, dominio: string | null): boolean =>
  dominio !== null && `.${host}`.endsWith(`.${dominio}`)

/** Any publisher may have a logo there. Avatars on GitHub lie on another host: they show people, not projects. */
const HOSTS_BASE = [ENDERECOS.githubBruto, ENDERECOS.registroMcp].map(url => new URL(url).hostname)

/** A publisher's own domain may show that publisher's logo, and no other. */
export function iconePermitido(nome: string, src: string): boolean {
  const url = lerUrl(src)
  if (url?.protocol !== 'https:') return false
  return HOSTS_BASE.includes(url.hostname) || ehDoDominio(url.hostname, dominioDoPublicador(nome))
}
