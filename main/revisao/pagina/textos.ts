import type { Texto } from '../tipos'
import { type Cor, contraste, coresDoDegrade, lerCor, sobre } from './cores'
import { areaDoConteudo, estilo, numero, raiz, seletor, textoProprio, todos, visivel } from './leitura'
import type { Pintura } from './pinturas'
import { TETO_TEXTOS } from './tetos'

const OPACO = 0.999
/** Gradients in gradients multiply what a text may lie on. */
const MAX_VISTOS = 500

/** Ornaments and what can't be used now owe nobody a contrast. */
const ISENTOS = '[aria-hidden="true"], :disabled, [aria-disabled="true"], svg'

const comOpacidade = ([r, g, b, a]: Cor, opacidade: number): Cor => [r, g, b, a * opacidade]

const inativo = (elemento: Element) =>
  (elemento.matches('a, button') && estilo(elemento).pointerEvents === 'none') ||
  (elemento instanceof HTMLLabelElement && elemento.control?.matches(':disabled') === true)

/** Some fonts draw a picture for a word. */
const ehIcone = (elemento: Element) => /^[^,]*(icon|symbol)/i.test(estilo(elemento).fontFamily)

const deveContraste = (elemento: Element) =>
  /[\p{L}\p{N}]/u.test(textoProprio(elemento)) &&
  visivel(elemento) &&
  !elemento.closest(ISENTOS) &&
  !inativo(elemento) &&
  !ehIcone(elemento)

/** What the browser paints behind a page without a background. */
function fundoDaTela(): Cor {
  const { colorScheme } = estilo(raiz)
  const escura =
    colorScheme === 'dark' || (/dark/.test(colorScheme) && matchMedia('(prefers-color-scheme: dark)').matches)
  return escura ? [18, 18, 18, 1] : [255, 255, 255, 1]
}

const PRETO: Cor = [0, 0, 0, 1]
const BRANCO: Cor = [255, 255, 255, 1]
/** A photo, or a layer that comes from elsewhere in the page: no text reads better than over one of these. */
const DESCONHECIDO = [PRETO, BRANCO]

/** What an element does to everything in it. */
interface Camada {
  /** What may lie behind a text in it: one colour, unless it's painted with an image. */
  fundos: readonly Cor[]
  opacidade: number
  /** Shows nothing of what is in it, or in other colours. */
  esconde: boolean
}

function lerCamada(elemento: Element): Camada {
  const { backgroundColor, backgroundImage, backgroundSize, opacity, filter, mixBlendMode, overflow } =
    estilo(elemento)
  const cor = lerCor(backgroundColor)
  const inteira = /^((auto|\d{3,}%) ?)+$/.test(backgroundSize)
  const degrade = inteira ? coresDoDegrade(backgroundImage) : undefined
  const { width, height } = elemento.getBoundingClientRect()
  return {
    fundos: backgroundImage === 'none' ? [cor] : (degrade?.map(uma => sobre(uma, cor)) ?? DESCONHECIDO),
    opacidade: numero(opacity),
    esconde:
      filter !== 'none' ||
      mixBlendMode !== 'normal' ||
      (overflow !== 'visible' && (width <= 1 || height <= 1)),
  }
}

/**
 * The contrast of each text with what lies behind it. Where that can't be known it's the best that it could be, so that
 * nothing is accused on a guess.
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

  /** What isn't part of the text's own line of elements, and lies over or under it. */
  const noMesmoLugar = (escrito: Element, { left, right, top, bottom }: DOMRect) => {
    const parte = ((right - left) * (bottom - top)) / 10
    return cobrem.filter(outro => {
      const largura = Math.min(right, outro.right) - Math.max(left, outro.left)
      const altura = Math.min(bottom, outro.bottom) - Math.max(top, outro.top)
      return (
        largura > 0 &&
        altura > 0 &&
        largura * altura > parte &&
        !outro.elemento.contains(escrito) &&
        !escrito.contains(outro.elemento)
      )
    })
  }

  // Texts share most of what they are in.
  const camadas = new Map<Element, Camada>()
  const camadaDe = (elemento: Element) => {
    let camada = camadas.get(elemento)
    if (!camada) camadas.set(elemento, (camada = lerCamada(elemento)))
    return camada
  }

  const medir = (elemento: Element): number | undefined => {
    const area = areaDoConteudo(elemento)
    if (area.right <= 0 || area.bottom + scrollY <= 0) return undefined
    const tinta = lerCor(estilo(elemento).webkitTextFillColor)
    if (tinta[3] < 0.05) return undefined
    const outros = noMesmoLugar(elemento, area)
    let vistos = [{ tinta, fundo: [0, 0, 0, 0] as Cor }]
    const pintar = (fundos: readonly Cor[]) => {
      if (vistos.every(({ fundo }) => fundo[3] >= OPACO)) return
      vistos = vistos.flatMap(({ tinta, fundo }) =>
        fundos.map(cor => ({ tinta: sobre(tinta, cor), fundo: sobre(fundo, cor) })),
      )
    }

    for (let atual: Element | null = elemento; atual; atual = atual.parentElement) {
      const dentro: Element = atual
      const { fundos, opacidade, esconde } = camadaDe(dentro)
      if (esconde || vistos.length > MAX_VISTOS) return undefined
      if (comCamada.has(dentro) || outros.some(outro => dentro.contains(outro.elemento))) pintar(DESCONHECIDO)
      pintar(fundos)
      if (opacidade < OPACO)
        vistos = vistos.map(({ tinta, fundo }) => ({
          tinta: comOpacidade(tinta, opacidade),
          fundo: comOpacidade(fundo, opacidade),
        }))
    }
    return Math.max(...vistos.map(({ tinta, fundo }) => contraste(sobre(tinta, tela), sobre(fundo, tela))))
  }

  const medidos: Texto[] = []
  for (const elemento of todos('*')) {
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
  // The faintest are those that matter, wherever they are on the page.
  return medidos.sort((um, outro) => um.razao - outro.razao).slice(0, TETO_TEXTOS)
}
