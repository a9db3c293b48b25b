// The pictures, films and letters that a saved section shows. They are copied into the library when it is saved, and from there
// into each site that it is put into.
import { createHash } from 'node:crypto'
import { mkdir, readdir, readFile, stat } from 'node:fs/promises'
import { join, parse } from 'node:path'
import { unescape as decodificar } from 'node:querystring'
import { comHifens } from '../../../shared/letras'
import { emDados } from '../../base/disco/dados'
import { apagarTudo, substituir } from '../../base/disco/disco'
import { containPath } from '../../base/security/paths'
import { garantirFotos } from '../../site/editor/blocos'
import { mudarNoCss, mudarNoMarkup, SITE } from '../../site/editor/enderecos'
import type { ProjectRecord } from '../../site/projetos/projeto'

/** The files' names in the library, by the addresses that the section has for them. */
export type Arquivos = Readonly<Record<string, string>>

const LEVADOS = /\.(?:avif|gif|jpe?g|mp4|otf|png|svg|ttf|webm|webp|woff2?)$/i
const MAX_BYTES = 25 * 1024 * 1024

/** A drawing that is opened by itself runs its scripts as the site's own, whoever wrote them. */
const temCodigo = (rel: string, bytes: Buffer): boolean =>
  /\.svg$/i.test(rel) &&
  /<script|<foreignObject|<!ENTITY|\son\w+\s*=|script:/i.test(bytes.toString('latin1').replaceAll('\0', ''))

const pastaDe = (id: string) => join(emDados('arquivosDosBlocos'), id)

/** In a site that is built, what lies in "public" has its address at the root. */
async function acharNoSite(
  realRoot: string,
  rel: string,
): Promise<{ caminho: string; tamanho: number } | null> {
  for (const candidate of [rel, `public/${rel}`]) {
    const lugar = await containPath({ realRoot, candidate, intent: 'read' })
    if (!lugar.ok) continue
    const achado = await stat(lugar.canonical).catch(() => null)
    if (achado?.isFile()) return { caminho: lugar.canonical, tamanho: achado.size }
  }
  return null
}

/** Copies what the section shows from its site; its addresses count from the root there. Null when that is too much. */
export async function guardarArquivos(
  realRoot: string,
  id: string,
  { html, css }: { html: string; css: string },
): Promise<Arquivos | null> {
  const enderecos = new Set<string>()
  const anotar = (endereco: string) => {
    enderecos.add(endereco)
    return endereco
  }
  mudarNoMarkup(html, anotar)
  mudarNoCss(css, anotar)

  const arquivos: Record<string, string> = {}
  const achados = new Map<string, Buffer>()
  let total = 0
  for (const endereco of enderecos) {
    const rel = /^\/(?!\/)/.test(endereco) ? decodificar(new URL(endereco, SITE).pathname.slice(1)) : ''
    const achado = LEVADOS.test(rel) ? await acharNoSite(realRoot, rel) : null
    if (!achado) continue
    // It may be larger than what fits into memory.
    if (achado.tamanho > MAX_BYTES) return null
    const bytes = await readFile(achado.caminho)
    if (temCodigo(rel, bytes)) continue
    const { name, ext } = parse(rel)
    const versao = createHash('sha256').update(bytes).digest('hex').slice(0, 8)
    const nome = `${comHifens(name).slice(0, 40)}-${versao}${ext.toLowerCase()}`
    if (!achados.has(nome)) total += bytes.length
    if (total > MAX_BYTES) return null
    achados.set(nome, bytes)
    arquivos[endereco] = nome
  }
  if (achados.size) await mkdir(pastaDe(id), { recursive: true })
  for (const [nome, bytes] of achados) await substituir(join(pastaDe(id), nome), bytes)
  return arquivos
}

/** Removes from the library what the section `id` doesn't show any more. */
export async function limparArquivos(id: string, arquivos: Arquivos = {}): Promise<void> {
  const ficam = new Set(Object.values(arquivos))
  const nomes = await readdir(pastaDe(id)).catch(() => [])
  for (const nome of nomes) if (!ficam.has(nome)) await apagarTudo(join(pastaDe(id), nome))
}

const noSite = (nome: string) => `${/\.(?:otf|ttf|woff2?)$/.test(nome) ? 'fontes' : 'img'}/${nome}`

/** Where a site has the file that the section calls by an address. */
export const enderecoNoSite =
  (arquivos: Arquivos) =>
  (endereco: string): string =>
    Object.hasOwn(arquivos, endereco)
      ? `/${noSite(arquivos[endereco]!)}${/#.*/.exec(endereco)?.[0] ?? ''}`
      : endereco

/** To be called as a step of the site's queue. */
export async function levarArquivos(site: ProjectRecord, id: string, arquivos: Arquivos): Promise<void> {
  const fotos = new Map<string, Buffer>()
  for (const nome of new Set(Object.values(arquivos))) {
    const bytes = await readFile(join(pastaDe(id), nome)).catch(() => null)
    if (bytes) fotos.set(noSite(nome), bytes)
  }
  await garantirFotos(site, fotos)
}
