// Which page of each site the preview shows. Edits and the agent's notes go by it; it is forgotten when the application
// ends.
import { unescape as decodificar } from 'node:querystring'
import { aceitarTroca } from '../../aplicativo/vistas/sobreposta'
import { composto } from '../../base/disco/caminhos'
import { acharHtml, ehPagina } from '../projetos/paginas'
import type { ProjectRecord } from '../projetos/projeto'
import type { Preview } from './preview'

/** By port, which stays a site's own (see `portaPara`). */
const iniciados = new Map<number, ProjectRecord>()

/** By project id. Null while the preview is at an address that is none of the site's pages. */
const abertas = new Map<string, string | null>()

/** Answers the page that a started site shows: the last one that was open, or none for its entry page. */
export function comecar(site: ProjectRecord, porta: number): string | undefined {
  iniciados.set(porta, site)
  if (!paginaEscolhida(site)) abertas.delete(site.id)
  return paginaEscolhida(site)
}

/** What a load says when the server answers, and has no page there. */
const NADA_ALI = 'ERR_HTTP_RESPONSE_CODE_FAILURE'

/** Loads a running site. That another page is opened meanwhile is no failure. */
export async function mostrarSite(
  preview: Pick<Preview, 'load'>,
  site: ProjectRecord,
  porta: number,
): Promise<void> {
  const mostrar = (rel?: string) => preview.load(porta, rel).catch(aceitarTroca)
  const escolhida = comecar(site, porta)
  await mostrar(escolhida).catch(async erro => {
    if (escolhida || erro.code !== NADA_ALI) throw erro
    // Where all pages lie in folders, a development server has nothing at its root.
    const paginas = await acharHtml(site.realRoot)
    await mostrar(paginas.find(rel => rel.endsWith('/index.html')) ?? paginas[0])
  })
}

/** To be called before a site is shown: its open page may have gone since it was seen. */
export async function conferirAberta(site: ProjectRecord): Promise<void> {
  const rel = paginaEscolhida(site)
  if (!rel || (await ehPagina(site.realRoot, rel))) return
  if (paginaEscolhida(site) === rel) abertas.delete(site.id)
}

export const abrirPagina = ({ id }: ProjectRecord, rel: string): void => void abertas.set(id, rel)

/** The one that the person chose, if any. */
export const paginaEscolhida = ({ id }: ProjectRecord): string | undefined => abertas.get(id) ?? undefined

export const entradaDe = ({ entrada }: ProjectRecord): string => entrada ?? 'index.html'

/** Null at an address that is none of the site's pages. */
export const paginaAberta = (site: ProjectRecord): string | null =>
  abertas.get(site.id) === null ? null : (paginaEscolhida(site) ?? entradaDe(site))

/** The page that is worked on: the one that is shown, or else the first. */
export const paginaAtual = (site: ProjectRecord): string => paginaAberta(site) ?? entradaDe(site)

/** Takes the open page from the address at which the preview has arrived, if it's still there. Answers whose page it is. */
export async function chegarEm(url: string, aindaLa: () => boolean): Promise<ProjectRecord | undefined> {
  const lugar = lugarDe(url)
  if (!lugar) return undefined
  const { site, caminho, rel } = lugar
  const daqui = await ehPagina(site.realRoot, rel)
  if (!aindaLa()) return undefined
  if (!daqui) abertas.set(site.id, null)
  else if (caminho) abrirPagina(site, rel)
  else abertas.delete(site.id)
  return site
}

/** The site that runs at an address, and the file that is shown there if the site has it. */
export function lugarDe(url: string): { site: ProjectRecord; caminho: string; rel: string } | undefined {
  const { port, pathname } = new URL(url)
  const site = iniciados.get(Number(port))
  const caminho = composto(decodificar(pathname.slice(1)))
  return site && { site, caminho, rel: caminho ? arquivoEm(caminho) : entradaDe(site) }
}

/** The file that development servers find at an address: they let the end of a name be left out. */
function arquivoEm(caminho: string): string {
  if (caminho.endsWith('/')) return `${caminho}index.html`
  return /\.html$/i.test(caminho) ? caminho : `${caminho}.html`
}
