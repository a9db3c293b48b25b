// Finds out what a downloaded template is. Many are finished pages whose package only serves their author's tools: those open at
// once, and needn't be built from sources that the person would never touch.
import { readFile } from 'node:fs/promises'
import { basename, dirname, join, relative } from 'node:path'
import type { Motor } from '../../../shared/registros/templates'
import { comBarras, ehArquivo } from '../../base/disco/caminhos'
import { textoDaPagina } from '../../base/disco/codificacao'
import { acharSite, type SiteAchado } from '../projetos/importacao'
import type { ProjectRecord, TipoDeSite } from '../projetos/projeto'
import { comoRodar } from './plano'

export interface Exame {
  motor: Motor
  /** The folder whose files make the site. */
  raiz: string
  /** The first page of finished ones, relative to that folder. */
  entrada?: string
}

/** Where builds leave pages. What lies around is what they were made from. */
const SAIDAS = ['dist', 'build']

const MAX_PAGINA = 1024 ** 2

/** What only a generator makes a page of: Jekyll, Hugo, Handlebars, EJS, gulp, and bundlers that fill in addresses. */
const MOLDE =
  /^\s*---\s*\n|\{%|\{\{-?\s*(?:[.#>]|(?:block|define|partial|template)\s)|<%|@@\w|%(?:PUBLIC_URL|sveltekit)/

const ENDERECO = /\b(?:src|href)\s*=\s*["']?([^"'\s>?#]+)/i
const DE_FORA = /^(?:[a-z]+:|\/\/)/i
const MAX_TAGS = 200

/** What no browser reads before it is compiled. */
const FONTE = /\.(?:s[ac]ss|less|styl|tsx?|jsx)$/i

/** What gives a page its looks without a file of its own. Sheets that only bring letters have other addresses. */
const VISUAL_DE_FORA = /^(?:https?:)?\/\/.*(?:\.css$|\btailwindcss\b)/i

/** Whether a browser shows the page as it lies there: it has content, and all of its own scripts and style sheets. */
async function estaInteira(html: string, raiz: string, pagina: string): Promise<boolean> {
  const tags = (html.match(/<(?:script|link)\b[^<>]*>/gi) ?? []).slice(0, MAX_TAGS)
  const enderecos = tags.map(tag => ENDERECO.exec(tag)?.[1] ?? '')
  // A bundler's page asks for its sources this way.
  const temFontes =
    tags.some(tag => /^<script\b/i.test(tag) && /\btype\s*=\s*["']?module/i.test(tag)) ||
    enderecos.some(endereco => FONTE.test(endereco))
  if (temFontes || !/<(?:h[1-6]|p|section|main)[\s>]/i.test(html)) return false
  const pecas = enderecos.filter(endereco => /\.(?:css|m?js)$/i.test(endereco) && !DE_FORA.test(endereco))
  if (!pecas.length) {
    const vestida = /<style[\s>]/i.test(html) || enderecos.some(endereco => VISUAL_DE_FORA.test(endereco))
    // Deeper in the package it may be the mould that a bundler puts its own files into.
    return vestida && (SAIDAS.includes(basename(raiz)) || (await ehArquivo(join(raiz, 'package.json'))))
  }
  const existem = pecas.map(peca =>
    ehArquivo(join(peca.startsWith('/') ? raiz : dirname(join(raiz, pagina)), peca)),
  )
  return (await Promise.all(existem)).every(Boolean)
}

const lerPagina = async (arquivo: string): Promise<string> =>
  textoDaPagina(await readFile(arquivo)).slice(0, MAX_PAGINA)

/**
 * A site that lies on the person's disk. Where its page is only a source, the folder counts from which it is served or
 * built: as it is, a browser would show nothing.
 */
export async function reconhecer(achado: SiteAchado): Promise<SiteAchado & { tipo: TipoDeSite }> {
  const { pagina, profundidade } = achado
  const html = await lerPagina(join(achado.raiz, pagina)).catch(() => '')
  const inteira = !MOLDE.test(html) && (await estaInteira(html, achado.raiz, pagina))
  // The search goes no further up than what the person chose.
  for (let raiz = achado.raiz, acima = 0; acima <= Math.max(0, profundidade); raiz = dirname(raiz), acima++) {
    const { modo } = await comoRodar(raiz)
    if (modo === 'script' || (modo === 'build-e-servir' && !inteira))
      return { raiz, pagina: acima ? 'index.html' : pagina, profundidade: profundidade - acima, tipo: 'vite' }
  }
  return { ...achado, tipo: 'estatico' }
}

/** The finished pages of a site that was brought in or begun as such; null when it has to be built. */
export async function paginasProntas({
  tipo,
  realRoot,
}: Pick<ProjectRecord, 'tipo' | 'realRoot'>): Promise<Exame | null> {
  const exame = tipo === 'estatico' ? await examinar(realRoot) : null
  return exame?.motor === 'estatico' ? exame : null
}

export async function examinar(pasta: string): Promise<Exame> {
  const temBuild = (await comoRodar(pasta)).modo !== 'estatico'
  const semPaginas: Exame = { motor: temBuild ? 'node' : 'outro', raiz: pasta }
  const achado = await acharSite(pasta)
  if (!achado) return semPaginas

  const { raiz, pagina, profundidade } = achado
  const html = await lerPagina(join(raiz, pagina))
  if (MOLDE.test(html)) return semPaginas
  const naSaida = SAIDAS.includes(basename(raiz))
  // Pages deeper in the folder may document what is to be built.
  const noLugar = naSaida || profundidade === 0
  if (temBuild && !(noLugar && (await estaInteira(html, raiz, pagina)))) return semPaginas
  return naSaida
    ? { motor: 'estatico', raiz, entrada: pagina }
    : { motor: 'estatico', raiz: pasta, entrada: comBarras(relative(pasta, join(raiz, pagina))) }
}
