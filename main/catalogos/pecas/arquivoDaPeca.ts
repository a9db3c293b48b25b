// Reads a file of the public collection: the markup of a piece, its styles in a `style` element, and
// somewhere the line that names its author and its tags. The markup stays as it was published: whoever draws
// it has to clean it first.
import { comHifens, cortar } from '../../../shared/letras'
import type { EstadoDoIndiceDePecas, Peca } from '../../../shared/registros/pecas'
import { CATEGORIAS, type Categoria } from './categorias'
import { limparCss } from './limparCss'
import { nomeDaPeca } from './nomeDaPeca'

export type Descarte = keyof EstadoDoIndiceDePecas['descartadas']

export const MAX_ID = 48
/** The longest file that is taken, in characters. */
export const MAX_PECA = 60_000
const MAX_AUTOR = 40
const MAX_ETIQUETAS = 8
const MAX_ETIQUETA = 30

export interface Lugar {
  categoria: Categoria
  autor: string
  apelido: string
}

/**
 * What the path of a file tells, such as "galaxy-main/Buttons/jane_quick-cat-1.html": the kind of piece, its
 * author and its own name.
 */
export function lerCaminho(caminho: string): Lugar | undefined {
  const [arquivo = '', pasta = ''] = caminho.split('/').reverse()
  const categoria = CATEGORIAS.find(uma => uma.pasta.toLowerCase() === pasta.toLowerCase())
  const [, autor, apelido] = /^([^_]+)_(.+)\.html?$/i.exec(arquivo) ?? []
  return categoria && autor && apelido ? { categoria, autor, apelido } : undefined
}

/**
 * The line with author and tags. It stays where it stands, in the markup or in the styles, as the authors
 * ask.
 */
const CREDITO = /From Uiverse(?:\.io)? by\s+(\S+)\s*-\s*Tags:(.*)/i

/** The tags of that line, which ends where the comment around it does. */
const lerEtiquetas = (linha: string): string[] =>
  linha
    .split(/\*\/|-->/, 1)[0]!
    .split(',')
    .map(etiqueta => etiqueta.trim().toLowerCase())
    .filter(etiqueta => etiqueta && etiqueta.length <= MAX_ETIQUETA)
    .slice(0, MAX_ETIQUETAS)

/** Where the first `style` element begins, and what it holds. */
function acharEstilo(texto: string): { inicio: number; css: string } | undefined {
  const abre = /<style(?=[\s/>])[^>]*>/i.exec(texto)
  if (!abre) return undefined
  const resto = texto.slice(abre.index + abre[0].length)
  const fim = resto.search(/<\/style/i)
  return fim < 0 ? undefined : { inicio: abre.index, css: resto.slice(0, fim) }
}

/**
 * What a browser doesn't show. This only finds out whether a piece is empty: as a filter against harm, it
 * could be passed in many ways.
 */
const INVISIVEL = new RegExp(
  [
    /\/\*.*?\*\//.source,
    /<!--.*?(?:-->|$)/.source,
    /<(script|iframe|object|embed|noscript|template)\b.*?(?:<\/\1\s*>|$)/.source,
    /<(?:link|base|meta)\b[^>]*>?/.source,
  ].join('|'),
  'gis',
)
const mostraAlgo = (texto: string) => texto.replace(INVISIVEL, '').trim() !== ''

export function separarPeca({ categoria, autor, apelido }: Lugar, texto: string): Peca | Descarte {
  if (texto.length > MAX_PECA) return 'grande-demais'
  const estilo = acharEstilo(texto)
  // Pieces made for Tailwind have no styles of their own, and would look bare without it.
  if (!estilo) return 'sem-css'
  const markup = texto.slice(0, estilo.inicio).trim()
  const css = limparCss(estilo.css)
  if (!mostraAlgo(markup) || !mostraAlgo(css)) return 'vazia'

  const [, credito = autor, linha = ''] = CREDITO.exec(texto) ?? []
  const tags = lerEtiquetas(linha)
  return {
    id: `uv-${categoria.id}-${comHifens(apelido)}`.slice(0, MAX_ID).replace(/-$/, ''),
    nome: nomeDaPeca(categoria, tags, css),
    tipo: categoria.id,
    tags,
    autor: cortar(credito, MAX_AUTOR),
    markup,
    css,
  }
}
