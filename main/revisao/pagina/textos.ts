import type { Texto } from '../tipos'
import { type Cor, contraste, lerCor, sobre } from './cores'
import { areaDoConteudo, estilo, numero, raiz, seletor, texto, textoProprio, todos, visivel } from './leitura'
import type { Pintura } from './pinturas'
import { TETO_TEXTOS } from './tetos'

const MAIS_LONGO = 200
const OPACO = 0.999

const TEXTOS = 'p, li, a, span, h1, h2, h3, h4, h5, h6, button, td, th, label, figcaption, small, strong, em'
/** Ornaments and what can't be used now owe nobody a contrast. */
const ISENTOS = '[aria-hidden="true"], :disabled, [aria-disabled="true"], svg'

const comOpacidade = ([r, g, b, a]: Cor, opacidade: number): Cor => [r, g, b, a * opacidade]

const inativo = (elemento: Element) =>
  (elemento.matches('a, button') && estilo(elemento).pointerEvents === 'none') ||
  (elemento instanceof HTMLLabelElement && elemento.control?.matches(':disabled') === true)

const deveContraste = (elemento: Element) =>
  /[\p{L}\p{N}]/u.test(textoProprio(elemento)) &&
  texto(elemento).length <= MAIS_LONGO &&
  visivel(elemento) &&
  !elemento.closest(ISENTOS) &&
  !inativo(elemento)

/** What the browser paints behind a page without a background. */
function fundoDaTela(): Cor {
  const { colorScheme } = estilo(raiz)
  const escura =
    colorScheme === 'dark' || (/dark/.test(colorScheme) && matchMedia('(prefers-color-scheme: dark)').matches)
  return escura ? [18, 18, 18, 1] : [255, 255, 255, 1]
}

/**
 * The contrast of each short text with what lies behind it. Where that can't be known (a photo, a gradient, a layer that
 * comes from elsewhere in the page) the text isn't measured, so that nothing is accused on a guess.
 */
export function textos(pintadas: readonly Pintura[]): Texto[] {
  const tela = fundoDaTela()
  const comCamada = new Set(pintadas.filter(({ camada }) => camada).map(({ elemento }) => elemento))
  // Plain numbers, because texts are compared with every one of these and a DOMRect is slow to read.
  const cobrem = pintadas
    .filter(({ cobre }) => cobre)
    .map(({ elemento, area: { left, right, top, bottom } }) => {
      // What is fixed behind the whole window follows the scroll.
      const segue = bottom - top > innerHeight / 2 && estilo(elemento).position === 'fixed'
      return { elemento, left, right, top: segue ? -Infinity : top, bottom: segue ? Infinity : bottom }
    })

  /** Something that isn't part of the text's own line of elements, and lies over or under it inside `dentro`. */
  const algoNoMeio = (escrito: Element, { left, right, top, bottom }: DOMRect, dentro: Element) => {
    const parte = ((right - left) * (bottom - top)) / 10
    return cobrem.some(outro => {
      const largura = Math.min(right, outro.right) - Math.max(left, outro.left)
      const altura = Math.min(bottom, outro.bottom) - Math.max(top, outro.top)
      return (
        largura > 0 &&
        altura > 0 &&
        largura * altura > parte &&
        dentro.contains(outro.elemento) &&
        !outro.elemento.contains(escrito) &&
        !escrito.contains(outro.elemento)
      )
    })
  }

  const medir = (elemento: Element): number | undefined => {
    const area = areaDoConteudo(elemento)
    if (area.right <= 0 || area.bottom + scrollY <= 0) return undefined
    let tinta = lerCor(estilo(elemento).webkitTextFillColor)
    if (tinta[3] < 0.05) return undefined
    let fundo: Cor = [0, 0, 0, 0]
    /** The nearest element that hides everything behind it: only what is inside it can still come between. */
    let opaco: Element | undefined

    for (let atual: Element | null = elemento; atual; atual = atual.parentElement) {
      const { backgroundColor, backgroundImage, opacity, filter, mixBlendMode, overflow } = estilo(atual)
      if (filter !== 'none' || mixBlendMode !== 'normal') return undefined
      if (overflow !== 'visible') {
        const { width, height } = atual.getBoundingClientRect()
        if (width <= 1 || height <= 1) return undefined
      }
      if (fundo[3] < OPACO) {
        if (backgroundImage !== 'none' || comCamada.has(atual)) return undefined
        const cor = lerCor(backgroundColor)
        tinta = sobre(tinta, cor)
        fundo = sobre(fundo, cor)
        if (fundo[3] >= OPACO) opaco = atual
      }
      fundo = comOpacidade(fundo, numero(opacity))
      tinta = comOpacidade(tinta, numero(opacity))
      if (fundo[3] < OPACO) opaco = undefined
    }

    if (algoNoMeio(elemento, area, opaco ?? raiz)) return undefined
    return contraste(sobre(tinta, tela), sobre(fundo, tela))
  }

  const medidos: Texto[] = []
  for (const elemento of todos(TEXTOS)) {
    if (medidos.length === TETO_TEXTOS) break
    const razao = deveContraste(elemento) ? medir(elemento) : undefined
    if (razao === undefined) continue
    const { fontSize, fontWeight } = estilo(elemento)
    medidos.push({
      seletor: seletor(elemento),
      razao: Math.round(razao * 100) / 100,
      tamanho: Math.round(numero(fontSize)),
      negrito: numero(fontWeight) >= 600,
    })
  }
  return medidos
}
