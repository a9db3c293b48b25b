// The designs that a site's agent has drawn, each a page in one file. It can only write in the site, so it leaves them in a
// folder there. Mivo takes them out, to where nothing is published and no agent writes.
import { mkdir, readdir, readFile, rm, rmdir, stat } from 'node:fs/promises'
import { basename, join, parse } from 'node:path'
import type { Estudo } from '../../shared/registros/estudio'
import { type Resultado, recusa } from '../../shared/registros/resultado'
import { copiarArquivo, PASTA_NA_COPIA } from '../disco/arvore'
import { ehPastaMesmo, existe } from '../disco/caminhos'
import { apagarTudo, mover, naFila } from '../disco/disco'
import { cortar } from '../leitores'
import { ESSENCIAIS } from '../projetos/pastas'
import { tituloDe } from '../projetos/titulo'
import { containPath } from '../security/paths'
import { nomesPara } from './nomes'

export const PASTA_ESTUDOS = join(ESSENCIAIS, 'estudos')
export const pastaDeEstudos = (pastaDoProjeto: string): string => join(pastaDoProjeto, PASTA_ESTUDOS)

/** In the agent's folder: the studies that it is to go on from. */
const A_REFINAR = 'refinar'

const TETO_HTML = 800_000
/** The title may become the name of a site. */
const MAX_TITULO = 120

const ehHtml = (nome: string) => /\.html?$/i.test(nome)

/** The pages in a folder, in the order of their names. Links aren't followed, as the agent may have made some. */
async function paginasEm(pasta: string): Promise<string[]> {
  const entradas = await readdir(pasta, { withFileTypes: true }).catch(() => [])
  return entradas.flatMap(entrada => (entrada.isFile() && ehHtml(entrada.name) ? entrada.name : [])).sort()
}

/**
 * Readies the folder in which the agent is to draw, with copies of the studies to refine, since it can't reach the studies
 * themselves. Answers where the copies lie in the site.
 */
export async function prepararCaixa(
  realRoot: string,
  pastaDoProjeto: string,
  refinar: readonly string[],
): Promise<string[]> {
  const caixa = join(realRoot, PASTA_NA_COPIA)
  if (!(await ehPastaMesmo(caixa))) await apagarTudo(caixa)
  await mkdir(caixa, { recursive: true })
  const copias: string[] = []
  for (const id of refinar) {
    const estudo = await acharEstudo(pastaDoProjeto, id, 'read')
    if (!estudo) continue
    const nome = basename(estudo)
    await copiarArquivo(estudo, join(caixa, A_REFINAR, nome))
    copias.push(`${PASTA_NA_COPIA}/${A_REFINAR}/${nome}`)
  }
  return copias
}

async function trazer(de: string, estudos: string): Promise<boolean> {
  for (const nome of nomesPara(basename(de))) {
    const para = join(estudos, nome)
    if (await existe(para)) continue
    try {
      // The two folders may be on different disks.
      await mover(de, para).catch(async () => {
        await copiarArquivo(de, para)
        await rm(de)
      })
      return true
    } catch {
      return false
    }
  }
  return false
}

async function saoIguais(um: string, outro: string): Promise<boolean> {
  const [a, b] = await Promise.all([um, outro].map(arquivo => readFile(arquivo).catch(() => null)))
  return !!a && !!b && a.equals(b)
}

/**
 * Takes what the agent has drawn out of the site, and answers how many studies that are. To be called while the agent rests:
 * it may be in the middle of a page.
 */
export const colher = (realRoot: string, pastaDoProjeto: string): Promise<number> =>
  naFila(join(realRoot, PASTA_NA_COPIA), async () => {
    const caixa = join(realRoot, PASTA_NA_COPIA)
    if (!(await ehPastaMesmo(caixa))) return 0
    const estudos = pastaDeEstudos(pastaDoProjeto)
    await mkdir(estudos, { recursive: true })
    const desenhados = (await paginasEm(caixa)).map(nome => join(caixa, nome))
    // It was asked to leave these as they are. If it has drawn in one all the same, that is a study too.
    const copias = join(caixa, A_REFINAR)
    for (const nome of await paginasEm(copias))
      if (!(await saoIguais(join(copias, nome), join(estudos, nome)))) desenhados.push(join(copias, nome))
    let colhidos = 0
    for (const desenhado of desenhados) if (await trazer(desenhado, estudos)) colhidos += 1
    await apagarTudo(copias).catch(() => {})
    // Whatever else the agent has put there stays.
    await rmdir(caixa).catch(() => {})
    return colhidos
  })

async function apresentar(estudos: string, id: string): Promise<Estudo> {
  const arquivo = join(estudos, id)
  const [{ mtime, size }, html] = await Promise.all([stat(arquivo), readFile(arquivo, 'utf8')])
  return { id, titulo: tituloDoEstudo(html) || parse(id).name, em: mtime.toISOString(), bytes: size }
}

/** Empty for a page without one that can be shown. */
export function tituloDoEstudo(html: string): string {
  const titulo = tituloDe(html)
  return titulo.length > MAX_TITULO ? '' : titulo
}

/** Never fails: what can't be read is left out. */
export async function listar(pastaDoProjeto: string): Promise<Estudo[]> {
  const estudos = pastaDeEstudos(pastaDoProjeto)
  const lidos = (await paginasEm(estudos)).map(id => apresentar(estudos, id).catch(() => []))
  return (await Promise.all(lidos)).flat()
}

/** The file of a study; null for what is none. */
async function acharEstudo(
  pastaDoProjeto: string,
  id: string,
  intent: 'read' | 'write',
): Promise<string | null> {
  const nome = basename(id)
  if (!ehHtml(nome)) return null
  const candidate = join(PASTA_ESTUDOS, nome)
  const lugar = await containPath({ realRoot: pastaDoProjeto, candidate, intent })
  return lugar.ok && lugar.existed ? lugar.canonical : null
}

async function ler(pastaDoProjeto: string, id: string): Promise<string | null> {
  const estudo = await acharEstudo(pastaDoProjeto, id, 'read')
  return estudo && readFile(estudo, 'utf8').catch(() => null)
}

/** The beginning of a study, which is mostly all of it. */
export async function lerHtml(pastaDoProjeto: string, id: string): Promise<string | null> {
  const html = await ler(pastaDoProjeto, id)
  return html && cortar(html, TETO_HTML)
}

/** A study that is to become something else: only whole. */
export async function lerParaUsar(pastaDoProjeto: string, id: string): Promise<Resultado<{ html: string }>> {
  const html = await ler(pastaDoProjeto, id)
  if (html === null) return recusa('nao achei este estudo')
  if (!html.trim()) return recusa('este estudo esta vazio')
  if (html.length > TETO_HTML)
    return recusa('este estudo é pesado demais para virar página. refine e peça uma versão mais leve')
  return { ok: true, html }
}

export async function remover(pastaDoProjeto: string, id: string): Promise<boolean> {
  const estudo = await acharEstudo(pastaDoProjeto, id, 'write')
  if (!estudo) return false
  return rm(estudo).then(
    () => true,
    () => false,
  )
}
