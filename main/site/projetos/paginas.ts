// The pages of a site, as the rail beside the preview shows them, and the names that the person gave them.
import { open, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { mapa, texto } from '../../../shared/leitores'
import { cortar } from '../../../shared/letras'
import type { PaginaDoSite } from '../../../shared/registros/sites'
import { andar, PASTA_NA_COPIA } from '../../base/disco/arvore'
import { textoDaPagina } from '../../base/disco/codificacao'
import { Arquivo, json } from '../../base/disco/disco'
import { containPath } from '../../base/security/paths'
import { ESSENCIAIS, essenciaisDaCopia } from './pastas'
import { tituloDe } from './titulo'

/**
 * Folders that hold no pages of the site's own: those of tools and of Mivo, and what was built. The build of
 * new sites leaves out the same.
 */
export const FORA = new Set([
  ...['node_modules', '.git', '.mivo', '.claude', ESSENCIAIS, PASTA_NA_COPIA],
  ...['deploy', 'dist', 'build', '.next', '.cache', 'coverage'],
])
const TETO = 400
const FUNDO = 8
const MAX_NOME = 40
/** How much of a page is read for its title. */
const INICIO_BYTES = 4_096
/** Pages read at the same time. */
const DE_CADA_VEZ = 32

/** The relative paths of the pages, the shallow ones first. Never fails. */
export async function acharHtml(realRoot: string, teto = TETO): Promise<string[]> {
  const paginas: string[] = []
  for await (const { rel, nome, tipo } of andar(realRoot, { pular: FORA, fundo: FUNDO })) {
    if (tipo === 'arquivo' && /\.html$/i.test(nome)) paginas.push(rel)
    if (paginas.length === teto) break
  }
  const nivel = (rel: string) => rel.split('/').length
  const { compare } = new Intl.Collator('pt-BR')
  return paginas.sort((a, b) => nivel(a) - nivel(b) || compare(a, b))
}

/** Whether a path is that of a page. A large site has more of them than `acharHtml` lists. */
export async function ehPagina(realRoot: string, rel: string): Promise<boolean> {
  const partes = rel.split('/')
  if (!/\.html$/i.test(rel) || partes.length > FUNDO + 1 || partes.some(parte => FORA.has(parte)))
    return false
  const achada = await containPath({ realRoot, candidate: rel, intent: 'read' })
  // Another way to the same file, say through a link, is no page of its own.
  if (!achada.ok || !achada.existed || achada.relative !== rel) return false
  return (await stat(achada.canonical)).isFile()
}

async function lerTitulo(pagina: string): Promise<string> {
  const arquivo = await open(pagina)
  try {
    const { buffer, bytesRead } = await arquivo.read(Buffer.alloc(INICIO_BYTES))
    return tituloDe(textoDaPagina(buffer.subarray(0, bytesRead)))
  } finally {
    await arquivo.close()
  }
}

/** The numbered list, with the entry page in front. Never fails. */
export async function listarPaginas(
  realRoot: string,
  entrada = 'index.html',
  nomes: Readonly<Record<string, string>> = {},
): Promise<PaginaDoSite[]> {
  const achadas = await acharHtml(realRoot)
  const ordem = [...achadas.filter(rel => rel === entrada), ...achadas.filter(rel => rel !== entrada)]
  const titulos: string[] = []
  for (let i = 0; i < ordem.length; i += DE_CADA_VEZ) {
    const lote = ordem.slice(i, i + DE_CADA_VEZ)
    titulos.push(...(await Promise.all(lote.map(rel => lerTitulo(join(realRoot, rel)).catch(() => '')))))
  }
  return ordem.map((rel, i) => {
    const nome = nomes[chaveDe(rel)]
    return {
      rel,
      numero: i + 1,
      entrada: rel === entrada,
      ...(nome && { nome }),
      ...(titulos[i] && { titulo: titulos[i] }),
    }
  })
}

type Nomes = Record<string, string>

/** The same key for "pão" in whichever characters it comes: they may change on the way between machines. */
const chaveDe = (rel: string) => rel.normalize('NFC')

const limparNome = (nome: unknown) => cortar((texto(nome) ?? '').trim(), MAX_NOME)

function limparNomes(lidos: unknown): Nomes {
  const pares = Object.entries(mapa(lidos) ?? {})
  return Object.fromEntries(
    pares.map(([rel, nome]) => [chaveDe(rel), limparNome(nome)]).filter(([, nome]) => nome),
  )
}

const arquivoDeNomes = (realRoot: string) =>
  new Arquivo(join(essenciaisDaCopia(realRoot), 'paginas.json'), json(limparNomes, { fim: '\n' }))

/** What the person calls each page, by its path. Never fails. */
export const lerNomes = (realRoot: string): Promise<Nomes> => arquivoDeNomes(realRoot).ler()

/** A blank name gives the page its title back. */
export async function nomear(realRoot: string, rel: string, nome: string): Promise<void> {
  await arquivoDeNomes(realRoot).mudar(nomes => limparNomes({ ...nomes, [chaveDe(rel)]: nome }))
}
