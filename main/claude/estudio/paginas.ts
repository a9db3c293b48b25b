// Folders full of studies, each a page in one file. A file that can't be read at the moment is left out.
import { readdir, stat, unlink } from 'node:fs/promises'
import { join, parse } from 'node:path'
import { comHifens } from '../../../shared/letras'
import type { Estudo } from '../../../shared/registros/estudio'
import { ehPastaMesmo } from '../../base/disco/caminhos'
import { insistir, lerInteiro, poucaPaciencia } from '../../base/disco/disco'
import { tituloDe } from '../../site/projetos/titulo'

/** A longer title isn't shown, as it may become the name of a site. */
const MAX_TITULO = 120

export const ehHtml = (nome: string) => /\.html?$/i.test(nome)

/** In the order of their names. Links don't count: the agent may have made them, and they could lead anywhere. */
export async function paginasEm(pasta: string): Promise<string[]> {
  const entradas = (await ehPastaMesmo(pasta)) ? await readdir(pasta, { withFileTypes: true }) : []
  return entradas.flatMap(entrada => (entrada.isFile() && ehHtml(entrada.name) ? entrada.name : [])).sort()
}

/** Null for what isn't there. */
export async function lerPagina(arquivo: string): Promise<string | null> {
  const bytes = await lerInteiro(arquivo).catch(() => null)
  return bytes && new TextDecoder().decode(bytes)
}

/** Empty for a page without a title, or with one that is too long to be shown. */
export function tituloDoEstudo(html: string): string {
  const titulo = tituloDe(html)
  return titulo.length > MAX_TITULO ? '' : titulo
}

async function apresentar(pasta: string, id: string): Promise<Estudo | null> {
  const arquivo = join(pasta, id)
  const html = await lerPagina(arquivo)
  const info = await stat(arquivo).catch(() => null)
  if (html === null || !info) return null
  return {
    id,
    titulo: tituloDoEstudo(html) || parse(id).name,
    em: info.mtime.toISOString(),
    bytes: info.size,
  }
}

export async function listarPaginas(pasta: string): Promise<Estudo[]> {
  const nomes = await paginasEm(pasta).catch(() => [])
  const lidas = await Promise.all(nomes.map(id => apresentar(pasta, id)))
  return lidas.filter(lida => lida !== null)
}

/** Answers whether it was there, and is gone. */
export const apagarPagina = (arquivo: string): Promise<boolean> =>
  insistir(() => unlink(arquivo), poucaPaciencia()).then(
    () => true,
    () => false,
  )

const MAX_PAGINA = 60
const MAX_NUMERO = 499

/** What the person calls a page, as the name of its file; empty when nothing of it can stand in one. */
export function nomeDePagina(texto: string): string {
  const nome = comHifens(texto.trim().replace(/\.html?$/i, '')).slice(0, MAX_PAGINA)
  return nome && `${nome}.html`
}

/** The name itself and others for when it is taken: "1.html", "1-2.html", "1-3.html" and so on. */
export function* nomesPara(nome: string): Generator<string> {
  yield nome
  for (let n = 2; n <= MAX_NUMERO; n++) yield `${parse(nome).name}-${n}.html`
}
