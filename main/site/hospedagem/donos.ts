// Whose the things are that lie in a folder at a host. A publication replaces what is there, and that may be more than an old
// site: hosts keep files of their own beside the pages, other domains' sites may lie there, or a whole account with its mail.
import { posix } from 'node:path'
import type { FileInfo } from 'basic-ftp'
import { type PastaNoHost, recusaDe } from './ftp'
import { ENTRADA, PASTA } from './partes'
import { conteudoDasReleases, type Remessa } from './releases'

type Lista = readonly FileInfo[]

/** What the folder of a site is called at hosts that also show their clients what lies around it. */
const PASTAS_DE_SITE = ['public_html', 'httpdocs', 'htdocs', 'www', 'wwwroot']
/** The same at fewer hosts; many sites have a folder of such a name among their pages. */
const TALVEZ_DE_SITE = ['web', 'html', 'public']
/** Holds the folders of several sites, or of the only one. */
const AO_REDOR = ['domains', 'sites', 'site', 'subdomains', 'vhosts', 'webroots']

/** The name of a folder that a domain's site lies in, and not that of a page, or of something that was set aside. */
const DOMINIO =
  /^(?!.*\.(?:html?|php|aspx?|m?js|css|json|xml|txt|pdf|png|jpe?g|gif|svg|webp|ico|zip|old|bak)$)(?:[\p{L}\d-]+\.)+\p{L}[\p{L}\d-]+$/iu

/** What lies in an account's folder, and in no site's. */
const DA_CONTA = /^(?:mail|maildir|etc|ssl|\.cpanel|public_ftp)$/i
/** What hosts keep for themselves in a site's folder, in small letters. */
const DO_HOST = new Set([
  ...['.well-known', 'cgi-bin', '.ftpquota', '.ftpaccess', '.htpasswds', '.trash', '.private', 'error_docs'],
  ...['.cagefs', '.lscache', 'lscache', '.imunify_patch_id', '.myimunify_id', 'lost+found'],
  ...['awstats', 'awstatsicons', 'awstats-icon', 'webalizer', 'plesk-stat', 'stats', 'webstats'],
  ...['logs', '.logs', 'log', 'access-logs', 'access_log', 'access.log', 'error_log', 'error.log'],
  ...['php_errorlog', 'php_error.log', 'php_errors.log', 'statistics'],
])

const MAX_SITES = 3

const noTopo = (arquivos: readonly string[]) => new Set(arquivos.map(rel => rel.split('/')[0]!))
const ehDoHost = (nome: string) => DO_HOST.has(nome.toLowerCase()) || DA_CONTA.test(nome)
const tem = (la: Lista, nomes: RegExp) => la.some(({ name }) => nomes.test(name))

/** Where one of these lies, visitors are shown what lies beside it, though there may be no page yet. */
const DE_SITE = /^(?:(?:index|default)\.\w+|\.htaccess|\.well-known|cgi-bin)$/i

/**
 * Tells of an entry in a site's folder, which the new site doesn't have, whether it stays: the host's own things do, and other
 * sites, be they domains' or in `sites`. `daqui` are the files that the site itself has there.
 */
export function quemFica(
  la: Lista,
  daqui: readonly string[],
  sites: readonly string[],
): (nome: string) => boolean {
  const nossas = noTopo(daqui)
  // There may be more than the host lists.
  const arquivos = new Set(la.filter(({ isFile }) => isFile).map(({ name }) => name))
  return nome =>
    sites.includes(nome) ||
    (!nossas.has(nome) && (ehDoHost(nome) || (DOMINIO.test(nome) && !arquivos.has(nome))))
}

/** Whether a first page lies there that somebody has put beside the site's own files: visitors might see that one. */
export const temOutraEntrada = (la: Lista, daqui: readonly string[]): boolean =>
  daqui.length > 0 && la.some(({ name }) => ENTRADA.test(name) && !daqui.includes(name))

/** The site's newest kept release that has all that lies in its folder, each file in the same size. */
export async function releaseEm(host: PastaNoHost, la: Lista, realRoot: string): Promise<Remessa | null> {
  if (!la.length) return null
  let releases = await conteudoDasReleases(realRoot)
  /** Answers the folders whose content has to be compared next. */
  const comparar = (lista: Lista, pasta = '') =>
    lista.flatMap(({ name, isDirectory, size }) => {
      if (pasta && ehDoHost(name)) return []
      const rel = pasta + name
      releases = releases.filter(({ conteudo }) => conteudo.get(rel) === (isDirectory ? PASTA : size))
      return isDirectory ? rel : []
    })
  let pastas = comparar(la)
  while (releases.length && pastas.length) {
    const abaixo: string[] = []
    await host.comCada(pastas, async (pasta, linha) => {
      if (releases.length) abaixo.push(...comparar(await host.listarSePuder(pasta, linha), `${pasta}/`))
    })
    pastas = abaixo
  }
  return releases[0]?.release ?? null
}

/** Refuses a folder with whole sites in it, such as an account's: taken for a site's own, it would lose them all. */
export async function conferirPasta(
  host: PastaNoHost,
  la: Lista,
  arquivos: readonly string[],
): Promise<void> {
  const novas = noTopo(arquivos)
  const outras = la.filter(({ name }) => !novas.has(name))
  const sites = await sitesEm(host, host.em(''), outras)
  if (sites.length)
    throw new Error(`esta é a pasta da conta inteira. no destino, escolha a do site: ${escolha(sites)}`)
}

/** Refuses to make a folder where this host calls those of its sites otherwise: no visitor would ever see what is in it. */
export async function conferirFalta(host: PastaNoHost): Promise<void> {
  const falta = host.em('')
  if (!PASTAS_DE_SITE.includes(posix.basename(falta))) return
  const { pasta, la } = await host.conta()
  const sites = await sitesEm(host, pasta, la)
  // The missing folder may be named from here.
  await host.linha.cd(pasta)
  if (!sites.length && tem(la, DE_SITE)) sites.push(pasta)
  if (sites.length)
    throw new Error(`neste host não há "${falta}". no destino, escolha a pasta do site: ${escolha(sites)}`)
}

function escolha(sites: readonly string[]): string {
  const nomes = sites.slice(0, MAX_SITES).map(site => `"${site}"`)
  if (sites.length > MAX_SITES) nomes.push('outra assim')
  return new Intl.ListFormat('pt-BR', { type: 'disjunction' }).format(nomes)
}

/** The folders of whole sites in a folder that isn't itself a site's. When there are many, a few of them. */
async function sitesEm(host: PastaNoHost, pasta: string, la: Lista): Promise<string[]> {
  const nome = posix.basename(pasta)
  const dentro = siteEm(pasta, la)
  // On servers that people run themselves, the site lies in "/var/www/html".
  const soAoRedor = nome === 'www' && dentro && !tem(la, ENTRADA)
  if ([...PASTAS_DE_SITE, ...TALVEZ_DE_SITE].includes(nome) && !soAoRedor) return []
  // Beside its own pages, a site's folder may hold those of other domains.
  if (DOMINIO.test(nome) || (tem(la, DE_SITE) && !tem(la, DA_CONTA))) return dentro ? [dentro] : []

  const ver = async (onde: string) => {
    const lista = host.linha.cd(onde).then(() => host.linha.list())
    return (await recusaDe(lista)) ? [] : lista
  }
  const lugares: [string, Lista][] = [[pasta, la]]
  for (const { name } of la.filter(({ name }) => AO_REDOR.includes(name))) {
    const onde = posix.join(pasta, name)
    lugares.push([onde, await ver(onde)])
  }
  const sites = lugares.flatMap(([onde, lista]) => siteEm(onde, lista) ?? [])
  const dominios = lugares.flatMap(([onde, lista]) =>
    lista
      .filter(({ name, isFile }) => !isFile && DOMINIO.test(name))
      .map(({ name }) => posix.join(onde, name)),
  )
  for (const dominio of dominios.sort().slice(0, MAX_SITES + 1))
    sites.push(siteEm(dominio, await ver(dominio)) ?? dominio)
  return sites
}

/** The folder in this one that is a site's by its name. */
function siteEm(pasta: string, la: Lista): string | undefined {
  const certo = tem(la, ENTRADA) && !tem(la, DA_CONTA)
  const nomes = certo ? PASTAS_DE_SITE : [...PASTAS_DE_SITE, ...TALVEZ_DE_SITE]
  const site = nomes.find(nome => la.some(({ name, isFile }) => name === nome && !isFile))
  return site && posix.join(pasta, site)
}
