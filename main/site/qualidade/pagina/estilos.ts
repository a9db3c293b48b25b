// Runs in the reviewed page. Of the internet it reaches well-known styles and letters only. Where it takes anything else from
// there that shapes it, no visitor sees it as it stands here.
import { areaDe, documento, presente, todos } from '../../../aplicativo/vistas/pagina/leitura'
import { soLetras } from './folhas'

const deFora = (endereco: string) => /^http/.test(endereco) && !endereco.startsWith(`${location.origin}/`)

/** A browser doesn't tell a style sheet from elsewhere that never came from one that did. */
function abre(href: string): Promise<boolean> {
  const pedido = Object.assign(documento.createElement('link'), { rel: 'preload', as: 'style', href })
  return new Promise<boolean>(responder => {
    pedido.onload = () => responder(true)
    pedido.onerror = () => responder(false)
    documento.documentElement.append(pedido)
  }).finally(() => pedido.remove())
}

/** The address of a sheet, and of those that it takes in. */
function enderecosDe(folha: CSSStyleSheet): string[] {
  const href = folha.href ?? location.href
  if (deFora(href)) return [href]
  try {
    const tomadas = [...folha.cssRules].filter(regra => regra instanceof CSSImportRule)
    return tomadas.map(regra => new URL(regra.href, href).href)
  } catch {
    // One of the page's own that is missing is its fault.
    return []
  }
}

async function semEstilo(): Promise<string[]> {
  const enderecos = [...documento.styleSheets].flatMap(enderecosDe)
  const desenham = [...new Set(enderecos)].filter(href => deFora(href) && !soLetras(href))
  const abriram = await Promise.all(desenham.map(abre))
  return desenham.filter((_href, i) => !abriram[i])
}

/** Scripts that write, style, arrange or uncover the page. Most others count visitors, or wait for what they do. */
const DESENHAM = new RegExp(
  `\\b(?:${[
    ...['react', 'preact', 'vue', 'angular', 'svelte', 'alpine', 'babel', 'jquery', 'tailwind', 'unocss'],
    ...['swiper', 'slick', 'splide', 'owl.?carousel', 'flickity', 'glide', 'masonry', 'isotope', 'fullpage'],
    ...['aos', 'wow', 'scrollreveal', 'gsap', 'lottie'],
  ].join('|')})`,
  'i',
)

const semScript = (): string[] =>
  (todos('script[src]') as HTMLScriptElement[])
    .map(({ src }) => src)
    .filter(src => deFora(src) && DESENHAM.test(src))

/** Lower than this, a picture that didn't come has lost its place, unless the page says how high it is. */
const SEM_LUGAR = 40

const semImagem = (): string[] =>
  (todos('img:not([height])') as HTMLImageElement[])
    .filter(imagem => deFora(imagem.currentSrc) && presente(imagem) && areaDe(imagem).height < SEM_LUGAR)
    .map(({ currentSrc }) => currentSrc)

/** The hosts of what is missing. */
export default async function faltam(): Promise<string[]> {
  const enderecos = [...(await semEstilo()), ...semScript(), ...semImagem()]
  return [...new Set(enderecos.map(endereco => new URL(endereco).host))]
}
