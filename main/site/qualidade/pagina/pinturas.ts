import { type Cor, coresEm, hex, lerCor } from '../../../aplicativo/vistas/pagina/cores'
import {
  areaDe,
  casa,
  estilo,
  numero,
  presente,
  pseudos,
  texto,
  textoProprio,
  todos,
  visivel,
} from '../../../aplicativo/vistas/pagina/leitura'
import { TETO_PALETA } from '../tetos'

export const MIDIAS = 'img, video, canvas, svg, iframe, object, embed'
const FOTO_MINIMA = 20_000
const MAX_FONTES = 8
const LADOS = ['Top', 'Right', 'Bottom', 'Left'] as const

/** An element that paints something of its own. */
export interface Pintura {
  elemento: Element
  area: DOMRect
  fundo: Cor
  imagem: boolean
  borda: boolean
  /** Hides what lies behind it, itself or by a layer in its ::before or ::after. */
  cobre: boolean
  /** Has such a layer, which then lies between its own background and its text. */
  camada: boolean
}

/** Frameworks leave shadows without size or colour on everything. */
const temSombra = ({ boxShadow, filter }: CSSStyleDeclaration) =>
  filter.includes('drop-shadow') ||
  (boxShadow !== 'none' &&
    [...boxShadow.matchAll(/([a-z]+\([^()]*\))((?: -?[\d.]+px)+)/g)].some(
      ([, cor = '', medidas = '']) => lerCor(cor)[3] > 0 && /[1-9]/.test(medidas),
    ))

const vista = ([, , , alfa]: Cor) => alfa > 0

/** Lies over the element's own background, and isn't just a line, a bullet or a fill that waits for the pointer. */
const cobreMetade = (pseudo: CSSStyleDeclaration, { width, height }: DOMRect) =>
  pseudo.position !== 'static' &&
  numero(pseudo.opacity) > 0 &&
  numero(pseudo.width) > width / 2 &&
  numero(pseudo.height) > height / 2 &&
  !/^matrix\((?:0,|[^,]+,[^,]+,[^,]+, 0,)/.test(pseudo.transform)

/** One walk over all elements: what each paints, and the colours, fonts and depth that the page really shows. */
export function pinturas() {
  const pintadas: Pintura[] = []
  /** As the styles write them. */
  const cores = new Set<string>()
  const fontes = new Set<string>()
  const camadasZ = new Set<string>()
  const profundidade = { sombras: 0, blur: 0, fotos: 0 }
  let transitionAll = 0
  let textoComGradiente = 0

  const usar = (valor: string) => {
    cores.add(valor)
    return lerCor(valor)
  }

  const medirProfundidade = (de: CSSStyleDeclaration) => {
    if (temSombra(de)) profundidade.sombras++
    if (de.backdropFilter !== 'none' || de.filter.includes('blur')) profundidade.blur++
    if (de.zIndex !== 'auto') camadasZ.add(de.zIndex)
  }

  const pintar = ({ backgroundImage, backgroundColor }: CSSStyleDeclaration) => {
    const imagem = backgroundImage !== 'none'
    if (imagem) for (const cor of coresEm(backgroundImage)) usar(cor)
    return { fundo: usar(backgroundColor), imagem }
  }

  for (const elemento of todos('*')) {
    if (!presente(elemento)) continue
    const proprio = estilo(elemento)
    const acrescentados = pseudos(elemento)
    for (const um of [proprio, ...acrescentados]) medirProfundidade(um)
    if (!visivel(elemento)) continue

    const area = areaDe(elemento)
    const { fundo, imagem } = pintar(proprio)
    let camada = false
    for (const pseudo of acrescentados) {
      const pintado = pintar(pseudo)
      camada ||= (pintado.fundo[3] > 0.05 || pintado.imagem) && cobreMetade(pseudo, area)
    }
    const bordas =
      proprio.borderWidth === '0px' ? [] : LADOS.filter(lado => numero(proprio[`border${lado}Width`]) > 0)
    for (const lado of bordas) usar(proprio[`border${lado}Color`])
    const borda = bordas.includes('Top') || bordas.includes('Left')
    if (textoProprio(elemento)) {
      usar(proprio.color)
      fontes.add(proprio.fontFamily.split(',')[0]!.replace(/["']/g, '').trim())
    }
    // Icons of a font are painted in the same way.
    if (proprio.backgroundClip.includes('text') && texto(elemento)) textoComGradiente++
    if (/\ball\b/.test(proprio.transitionProperty) && /[1-9]/.test(proprio.transitionDuration))
      transitionAll++

    const midia = casa(elemento, MIDIAS)
    if ((midia || proprio.backgroundImage.includes('url(')) && area.width * area.height >= FOTO_MINIMA)
      profundidade.fotos++

    const cobre = fundo[3] > 0.05 || imagem || camada || midia
    if (cobre || borda) pintadas.push({ elemento, area, fundo, imagem, borda, cobre, camada })
  }

  return {
    pintadas,
    profundidade: { ...profundidade, camadasZ: camadasZ.size },
    aparencia: {
      cores: [...new Set([...cores].map(lerCor).filter(vista).map(hex))].slice(0, TETO_PALETA),
      fontes: [...fontes].slice(0, MAX_FONTES),
      transitionAll,
      textoComGradiente,
    },
  }
}
