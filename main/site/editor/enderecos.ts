// The addresses by which pages and style sheets name the site's own files. Each counts from its own folder, so what goes
// from one into another is written anew: on the way, its addresses count from the site's root.
import { trocarAtributo } from './atributos'
import { type ElementoDaPagina, lerCabeca, lerPagina, todosEm } from './leitura'
import { mudarTrecho } from './trecho'
import { aplicar, type Troca, trocar } from './trocas'

export const SITE = 'http://site/'

/** `de` is the name of the element that has the address in an attribute, or "--" for an address in a CSS variable. */
type Mudar = (endereco: string, de?: string) => string

export const mudarNoCss = (css: string, mudar: Mudar): string =>
  css.replace(
    /(url\(\s*["']?)(?<=(--)[-\w]+\s*:[^;{}]*|)([^\s"')\\]+)/gi,
    (_, antes, de, endereco) => antes + mudar(endereco, de),
  )

function mudarNoAtributo(nome: string, valor: string, mudar: Mudar, de: string): string {
  if (nome === 'style') return mudarNoCss(valor, mudar)
  if (/srcset$/.test(nome))
    return valor.replace(/(^\s*|,\s+)([^\s,]+)/g, (_, antes, endereco) => antes + mudar(endereco, de))
  return /^(?:(?:xlink:)?href|(?:data-)?src|poster|action)$/.test(nome) ? mudar(valor, de) : valor
}

const trocarEnderecos = (nos: readonly ElementoDaPagina[], texto: string, mudar: Mudar): Troca[] =>
  nos.flatMap(no => [
    ...Object.entries(no.atributos).flatMap(([nome, valor]) => {
      const novo = mudarNoAtributo(nome, valor, mudar, no.localName)
      return novo === valor ? [] : (trocarAtributo(texto, no, nome, novo) ?? [])
    }),
    ...(no.localName === 'style' ? no.textos : []).map(({ inicio, fim }) => ({
      inicio,
      fim,
      texto: mudarNoCss(texto.slice(inicio, fim), mudar),
    })),
  ])

export const mudarNoMarkup = (markup: string, mudar: Mudar): string =>
  mudarTrecho(markup, (nos, texto) => trocarEnderecos(nos, texto, mudar))

/** The same in a whole page. */
export const mudarNaPagina = (html: string, mudar: Mudar): string =>
  aplicar(html, trocar(...trocarEnderecos(todosEm([lerCabeca(html), lerPagina(html)]), html, mudar)).trocas)

/** Has the addresses in a file of the site count from the site's root. */
export const daRaiz =
  (rel: string): Mudar =>
  endereco => {
    if (/^(?:[a-z][-+.\w]*:|[/#?]|$)/i.test(endereco) || !URL.canParse(endereco, SITE + rel)) return endereco
    const { href } = new URL(endereco, SITE + rel)
    return href.startsWith(SITE) ? href.slice(SITE.length - 1) : endereco
  }

/** The way back. `raiz` is what the site's root is called in the file that the addresses go into. */
export const aPartirDe =
  (raiz: string): Mudar =>
  endereco => {
    const [, rel] = /^\/(?!\/)(.*)/s.exec(endereco) ?? []
    if (rel === undefined) return endereco
    // Alone, "" and "#precos" would mean the page itself.
    return (raiz || (/^(?:[#?]|$)/.test(rel) ? './' : '')) + rel
  }
