// The styles that a page uses.
import { unescape as decodificar } from 'node:querystring'
import type { Retrato } from './arquivo'
import { lerCabeca, lerPagina, todosEm } from './leitura'

const SITE = 'http://site/'

const elementosDe = ({ html }: Retrato) => todosEm(lerCabeca(html), lerPagina(html))

/** The sheets that are files of the site, by their paths there. */
export const folhasDe = (retrato: Retrato): string[] =>
  elementosDe(retrato).flatMap(({ localName, atributos: { rel = '', href = '' } }) => {
    const base = SITE + retrato.pagina
    if (localName !== 'link' || !/(^|\s)stylesheet(\s|$)/i.test(rel) || !URL.canParse(href, base)) return []
    const endereco = new URL(href, base)
    return endereco.href.startsWith(SITE) ? [decodificar(endereco.pathname.slice(1))] : []
  })
