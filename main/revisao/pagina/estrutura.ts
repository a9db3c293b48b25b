import type { Estrutura } from '../tipos'
import { presente, raiz, todos } from './leitura'

/** A header with this many links has a menu, whatever the links stand in. */
const LINKS_DE_MENU = 3

const quantos = (seletor: string) => todos(seletor).length

/** Landmarks count wherever they are, also in a menu that opens on demand; headings count when they're on the page. */
export function estrutura(): Estrutura {
  const titulos = todos('h1, h2, h3, h4, h5, h6').filter(presente)
  const niveis = titulos.map(({ localName }) => Number(localName[1]))
  const comLinks = todos('header').filter(header => todos('a[href]', header).length >= LINKS_DE_MENU)
  return {
    header: quantos('header, [role="banner"]'),
    nav: quantos('nav, [role="navigation"]') || comLinks.length,
    main: quantos('main, [role="main"]'),
    footer: quantos('footer, [role="contentinfo"]'),
    // A title that is hidden at this width still is the page's title.
    h1: niveis.filter(nivel => nivel === 1).length || Math.min(quantos('h1'), 1),
    secoes: todos('section').filter(presente).length,
    niveisPulados: niveis.filter((nivel, i) => i > 0 && nivel > niveis[i - 1]! + 1).length,
    viewport: quantos('meta[name="viewport" i]') > 0,
    lang: raiz.lang.trim(),
  }
}
