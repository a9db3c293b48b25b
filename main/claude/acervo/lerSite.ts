// The text files of a site, one at a time: a site may hold more than should lie in memory at once, and between two
// files everything else in the application gets its turn.
import { readFile, stat } from 'node:fs/promises'
import { decodeHTML } from 'entities'
import { andar, PASTA_NA_COPIA } from '../../base/disco/arvore'
import { textoDaPagina } from '../../base/disco/codificacao'
import { emLinha } from '../../site/memoria/markdown'
import { ESSENCIAIS } from '../../site/projetos/pastas'

const DE_TEXTO = /\.(?:html?|css|m?js|jsx|tsx?|json|svg)$/i
const PULAR = new Set([
  ...['node_modules', '.git', '.mivo', '.claude', ESSENCIAIS, PASTA_NA_COPIA],
  ...['dist', 'build', '.cache', 'coverage'],
])
const MAX_ARQUIVOS = 400
const MAX_BYTES_ARQUIVO = 1_000_000
const MAX_PROFUNDIDADE = 5

export interface ArquivoDoSite {
  rel: string
  texto: string
}

const lerTexto = async (caminho: string): Promise<string | null> =>
  (await stat(caminho)).size <= MAX_BYTES_ARQUIVO ? textoDaPagina(await readFile(caminho)) : null

/** Never fails: what can't be read is passed over. */
export async function* lerArquivosDoSite(realRoot: string): AsyncGenerator<ArquivoDoSite> {
  let lidos = 0
  for await (const { nome, rel, caminho, tipo } of andar(realRoot, {
    pular: PULAR,
    fundo: MAX_PROFUNDIDADE,
  })) {
    if (tipo !== 'arquivo' || !DE_TEXTO.test(nome)) continue
    const texto = await lerTexto(caminho).catch(() => null)
    if (texto === null) continue
    yield { rel, texto }
    lidos += 1
    if (lidos === MAX_ARQUIVOS) return
  }
}

export interface PaginaDoResumo {
  rel: string
  titulo: string
  secoes: readonly string[]
}

const MAX_SECOES = 12

/** Attributes end at a "<", so that a page full of them, never closed, is still read in one go. */
const MARCAS = /<(\/?)(title|h1|h2)(?=[\s>])[^<>]*>/gi

const limpo = (html: string) => emLinha(decodeHTML(html.replace(/<[^<>]*>/g, ' ')))

/** What a page tells of itself; null for a file that is no page. */
export function lerPagina({ rel, texto }: ArquivoDoSite): PaginaDoResumo | null {
  if (!/\.html?$/i.test(rel)) return null
  const titulos: string[] = []
  const secoes = new Set<string>()
  const abertas = new Map<string, number>()
  for (const { 0: marca, 1: fecha, 2: nome = '', index } of texto.matchAll(MARCAS)) {
    const tag = nome.toLowerCase()
    const inicio = abertas.get(tag)
    if (!fecha) abertas.set(tag, index + marca.length)
    else if (inicio !== undefined) {
      const achado = limpo(texto.slice(inicio, index))
      if (tag === 'title') titulos.push(achado)
      else if (achado && secoes.size < MAX_SECOES) secoes.add(achado)
      abertas.delete(tag)
    }
  }
  return { rel, titulo: titulos[0] ?? '', secoes: [...secoes] }
}

const MAX_PAGINAS = 12

const peso = (rel: string) => {
  if (rel.toLowerCase() === 'index.html') return 0
  return rel.toLowerCase().endsWith('/index.html') ? 1 : 2
}

/** The pages that a summary tells of, the entrances first. */
export const principais = (paginas: readonly PaginaDoResumo[]): PaginaDoResumo[] =>
  [...paginas]
    .sort((a, b) => peso(a.rel) - peso(b.rel) || a.rel.localeCompare(b.rel, 'pt-BR'))
    .slice(0, MAX_PAGINAS)
