import type { Profundidade } from '../tipos'
import type { Cor, Cores } from './cores'
import type { Leitura } from './leitura'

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

/** One walk over all elements: what each paints, and the colours, fonts and depth that the page really shows. */
export function pinturas(
  { todos, presente, visivel, estilo, pseudos, numero, retangulo, textoProprio, tag }: Leitura,
  { ler, hex }: Cores,
) {
  const MIDIA = ['IMG', 'VIDEO', 'CANVAS', 'SVG', 'IFRAME', 'OBJECT', 'EMBED']
  const FOTO_MINIMA = 20_000
  const COR = /[a-z]+\([^()]*\)/g
  const SOMBRA = /([a-z]+\([^()]*\))((?: -?[\d.]+px)+)/g

  const pintadas: Pintura[] = []
  const coresUsadas = new Set<string>()
  const fontes = new Set<string>()
  const camadasZ = new Set<string>()
  const profundidade: Profundidade = { sombras: 0, blur: 0, camadasZ: 0, fotos: 0 }
  let transitionAll = 0
  let textoComGradiente = 0

  const usar = (valor: string) => {
    const cor = ler(valor)
    if (cor[3] > 0) coresUsadas.add(hex(cor))
    return cor
  }

  /** Frameworks leave shadows without size or colour on everything. */
  const temSombra = ({ boxShadow, filter }: CSSStyleDeclaration) =>
    filter.includes('drop-shadow') ||
    (boxShadow !== 'none' &&
      [...boxShadow.matchAll(SOMBRA)].some(
        ([, cor = '', medidas = '']) => ler(cor)[3] > 0 && /[1-9]/.test(medidas),
      ))

  const medirProfundidade = (de: CSSStyleDeclaration) => {
    if (temSombra(de)) profundidade.sombras++
    if (de.backdropFilter !== 'none' || de.filter.includes('blur')) profundidade.blur++
    if (de.zIndex !== 'auto') camadasZ.add(de.zIndex)
  }

  const pintar = (de: CSSStyleDeclaration) => {
    const imagem = de.backgroundImage !== 'none'
    if (imagem) for (const [cor] of de.backgroundImage.matchAll(COR)) usar(cor)
    return { fundo: usar(de.backgroundColor), imagem }
  }

  /** A layer over the element's own background, and not just a line under it or a fill that waits for the pointer. */
  const ehCamada = (pseudo: CSSStyleDeclaration) => {
    const { fundo, imagem } = pintar(pseudo)
    return (
      (fundo[3] > 0.05 || imagem) &&
      pseudo.position !== 'static' &&
      numero(pseudo.opacity) > 0 &&
      numero(pseudo.width) > 8 &&
      numero(pseudo.height) > 8 &&
      !/^matrix\((?:0,|[^,]+,[^,]+,[^,]+, 0,)/.test(pseudo.transform)
    )
  }

  for (const elemento of todos('*')) {
    if (!presente(elemento)) continue
    const proprio = estilo(elemento)
    medirProfundidade(proprio)
    let camada = false
    for (const pseudo of pseudos(elemento)) {
      medirProfundidade(pseudo)
      camada = ehCamada(pseudo) || camada
    }
    if (!visivel(elemento)) continue

    const { fundo, imagem } = pintar(proprio)
    const borda = numero(proprio.borderTopWidth) > 0 || numero(proprio.borderLeftWidth) > 0
    if (borda) usar(proprio.borderTopColor)
    if (textoProprio(elemento)) {
      usar(proprio.color)
      fontes.add(proprio.fontFamily.split(',')[0]!.replace(/["']/g, '').trim())
    }
    if (proprio.backgroundClip.includes('text')) textoComGradiente++
    if (/\ball\b/.test(proprio.transitionProperty) && /[1-9]/.test(proprio.transitionDuration))
      transitionAll++

    const midia = MIDIA.includes(tag(elemento))
    const area = retangulo(elemento)
    if ((midia || proprio.backgroundImage.includes('url(')) && area.width * area.height >= FOTO_MINIMA)
      profundidade.fotos++

    const cobre = fundo[3] > 0.05 || imagem || camada || midia
    if (cobre || borda) pintadas.push({ elemento, area, fundo, imagem, borda, cobre, camada })
  }

  return {
    pintadas,
    profundidade: { ...profundidade, camadasZ: camadasZ.size },
    cores: [...coresUsadas],
    fontes: [...fontes],
    transitionAll,
    textoComGradiente,
  }
}
