// Where a template's site may run, as far as its repository tells. What that calls a homepage may be the site, but also a video
// about it, or the shop of its maker, who shows it elsewhere.
import type { TemplateDeSite } from '../../../shared/registros/templates'
import { lerUrl } from '../../base/security/windows/enderecos'
import { ehDoDominio } from '../comum/publicador'

export type Demonstrado = Pick<TemplateDeSite, 'repo' | 'demo' | 'curado' | 'ficha'>

export const PAGES = 'github.io'

/** What lies on these hosts is the running site itself, and not a page about it. */
const HOSPEDAGENS = [
  ...[PAGES, 'vercel.app', 'netlify.app', 'netlify.com', 'pages.dev', 'surge.sh', 'fly.dev'],
  ...['onrender.com', 'gitlab.io', 'web.app', 'firebaseapp.com'],
]

const NAO_E_SITE = [
  'github.com',
  ...['youtube.com', 'youtu.be', 'vimeo.com', 'x.com', 'twitter.com', 'facebook.com', 'instagram.com'],
  ...['linkedin.com', 'medium.com', 'dev.to', 'play.google.com', 'apps.apple.com', 'bit.ly'],
  ...['discord.gg', 'patreon.com', 'buymeacoffee.com', 'ko-fi.com'],
]

const ehDeUm = (host: string, dominios: readonly string[]) =>
  dominios.some(dominio => ehDoDominio(host, dominio))

/** Where a registry of packages tells of one. */
const FICHA_DE_PACOTE = /^\/package\//

/**
 * Whether an address can be that of a running site: on the public web, and neither a social network nor a
 * shop of apps or packages.
 */
export function ehSitePossivel(endereco: string): boolean {
  const url = lerUrl(endereco)
  // Numbers and names without a dot stand for machines in the person's own network.
  return (
    url?.protocol === 'https:' &&
    /\.[a-z][a-z\d-]*$/.test(url.hostname) &&
    !ehDeUm(url.hostname, NAO_E_SITE) &&
    !FICHA_DE_PACOTE.test(url.pathname)
  )
}

/** Whether an address looks like the shop of a maker, which tells of the template but isn't its demo. */
function ehVitrine(endereco: string): boolean {
  const host = lerUrl(endereco)?.hostname
  if (!host || ehDeUm(host, HOSPEDAGENS)) return false
  return host.startsWith('www.') || host.split('.').length <= 2
}

/** The address at which GitHub publishes a repository's site; empty when its owner can't have one. */
export function paginasDoGithub(repo: string): string {
  const [dono = '', nome] = repo.split('/')
  if (!nome || !/^[a-z\d-]{1,39}$/i.test(dono)) return ''
  const host = `${dono.toLowerCase()}.${PAGES}`
  return nome.toLowerCase() === host ? `https://${host}/` : `https://${host}/${nome}/`
}

/** Many makers show their templates running at "demo." beside their shop. Empty when that can't be guessed. */
function demoDoFabricante(endereco: string): string {
  if (!ehVitrine(endereco)) return ''
  const dominio = new URL(endereco).hostname.replace(/^www\./, '')
  return dominio.split('.').length === 2 ? `https://demo.${dominio}/` : ''
}

/** The addresses at which a template may run; empty where there is none. */
export function enderecosDoTemplate(template: Demonstrado) {
  const demo = template.demo.trim()
  // Of a hand-picked template it's known whether its address leads to a page about it.
  const vitrine = template.curado ? template.ficha === true : ehVitrine(demo)
  return {
    demo,
    ehVitrine: vitrine,
    paginasDoRepo: !demo || vitrine ? paginasDoGithub(template.repo) : '',
    demoDaCasa: vitrine ? demoDoFabricante(demo) : '',
  }
}
