import { presente, raiz, todos } from '../../../aplicativo/vistas/pagina/leitura'
import type { Estrutura } from '../tipos'

const LINKS_DE_MENU = 3
/** How far down, in px, the top bar of a page may reach. */
const ALTURA_DO_TOPO = 200

const quantos = (seletor: string) => todos(seletor).length

const noTopo = (link: Element) =>
  link.closest('header') !== null ||
  (presente(link) && link.getBoundingClientRect().bottom + scrollY < ALTURA_DO_TOPO)

/** Some links in the top bar are a menu, whatever they stand in. */
const temMenu = () => todos('a[href]').filter(noTopo).length >= LINKS_DE_MENU

/** Landmarks count wherever they are, also in a menu that opens on demand; headings count when they're on the page. */
export function estrutura(): Estrutura {
  const titulos = todos('h1, h2, h3, h4, h5, h6').filter(presente)
  const niveis = titulos.map(({ localName }) => Number(localName[1]))
  return {
    header: quantos('header, [role="banner"]'),
    nav: quantos('nav, [role="navigation"]') || Number(temMenu()),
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
