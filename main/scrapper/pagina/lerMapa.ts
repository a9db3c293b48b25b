import { corpo, raiz, todos } from '../../aplicativo/vistas/pagina/leitura'
import type { CartaoDoMapa, PaginaDoMapa } from '../busca/googleMaps/situacaoDaPagina'

const LUGAR = 'a[href*="/maps/place/"]'
const FIM = /final da lista|end of the list/i
const MAX_TEXTO = 2_000

/** What links to a site are called: "Acessar o site de Padaria do Sol". Those of ads are there in all trades. */
const DO_SITE = /\b(web)?site\b/i
const DE_ANUNCIO = /^https:\/\/www\.google[^/]*\/(pagead\/)?aclk/

const levaAoSite = (link: Element) =>
  DO_SITE.test(`${link.ariaLabel} ${link.getAttribute('data-value')} ${link.textContent}`) &&
  !DE_ANUNCIO.test((link as HTMLAnchorElement).href)

const enderecos = (seletor: string, dentroDe: Element) =>
  todos(seletor, dentroDe).map(link => (link as HTMLAnchorElement).href)

/**
 * The text of an element as it is seen, line by line, without icons: these are letters of a font of Google's
 * own.
 */
function escrito(elemento: Element): string {
  // biome-ignore lint/performance/useDomNodeTextContent: only what can be seen
  const texto = (elemento as HTMLElement).innerText
  return texto
    .replace(/[\ue000-\uf8ff]/g, '')
    .replace(/[^\S\n]+/g, ' ')
    .replace(/\s*\n\s*/g, '\n')
    .trim()
}

/** The card of a business: all that lies around its link and has no link to another one. */
function cartaoDe(link: Element, lista: Element): Element {
  let cartao = link
  for (let maior = link.parentElement; maior && maior !== lista; maior = maior.parentElement) {
    if (new Set(enderecos(LUGAR, maior)).size > 1) break
    cartao = maior
  }
  return cartao
}

function lerCartoes(lista: Element): CartaoDoMapa[] {
  const cartoes = new Set(todos(LUGAR, lista).map(link => cartaoDe(link, lista)))
  return [...cartoes]
    .map(cartao => ({
      href: enderecos(LUGAR, cartao)[0] ?? (cartao as HTMLAnchorElement).href,
      texto: escrito(cartao),
      links: enderecos(`a[href]:not(${LUGAR})`, cartao),
      temBotaoDoSite: todos(`a[href]:not(${LUGAR})`, cartao).some(levaAoSite),
    }))
    .filter(({ texto }) => texto)
}

export default function lerMapa(): PaginaDoMapa {
  const lista = raiz.querySelector('[role="feed"]')
  const cartoes = lista ? lerCartoes(lista) : []
  const naLista = lista ? escrito(lista) : ''
  const tudo = escrito(corpo)
  return {
    url: location.href,
    titulo: document.title,
    texto: (cartoes.length ? tudo.replace(naLista, '') : tudo).slice(0, MAX_TEXTO),
    temFeed: lista !== null,
    lugares: todos(LUGAR).length,
    cartoes,
    fim: FIM.test(naLista.slice(-200)),
  }
}
