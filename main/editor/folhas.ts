// The styles that a page uses.
import { unescape as decodificar } from 'node:querystring'
import { ler, type Retrato } from './arquivo'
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

/** What its sheets say, and what stands in the page itself. */
export async function estilosDe(realRoot: string, retrato: Retrato): Promise<string[]> {
  const lidas = await Promise.all(folhasDe(retrato).map(rel => ler(realRoot, rel)))
  const daPagina = elementosDe(retrato).filter(({ localName }) => localName === 'style')
  return [
    ...lidas.flatMap(lida => (lida.ok ? [lida.texto] : [])),
    ...daPagina.flatMap(({ textos }) => textos.map(({ texto }) => texto)),
  ]
}
