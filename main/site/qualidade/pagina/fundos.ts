// What a text lies on. Where that can't be known it counts as what suits the text best, so that nothing is accused on a
// guess: a text that fails even so is faint whatever is behind it.
import { semNomes } from '../../../../shared/semNomes'
import {
  type Cor,
  contraste,
  coresDoDegrade,
  coresEm,
  imagensDe,
  lerCor,
  sobre,
} from '../../../aplicativo/vistas/pagina/cores'
import {
  areaDe,
  casa,
  corpo,
  documento,
  estilo,
  lembrar,
  numero,
  paiDe,
  pseudos,
  raiz,
} from '../../../aplicativo/vistas/pagina/leitura'
import { MIDIAS, type Pintura } from './pinturas'
import { porAltura } from './vizinhos'

const OPACO = 0.999
/** Gradients in gradients multiply what a text may lie on. */
const MAX_VISTOS = 500

const NADA: Cor = [0, 0, 0, 0]
const PRETO: Cor = [0, 0, 0, 1]
const BRANCO: Cor = [255, 255, 255, 1]
/** No text reads better on a photo than on one of these. */
const DESCONHECIDO = [PRETO, BRANCO]

/** What an element does to everything in it. */
interface Camada {
  area: DOMRect
  /** What may lie behind a text in it: one colour, unless it's painted with an image. */
  fundos: readonly Cor[]
  opacidade: number
  /** Shows nothing of what is in it, or in other colours. */
  esconde: boolean
}

/** What the images of a background may show at any one place, and the colour below them. */
function coresDoFundo({ backgroundImage, backgroundSize, backgroundColor }: CSSStyleDeclaration): Cor[] {
  const cor = lerCor(backgroundColor)
  if (backgroundImage === 'none') return [cor]
  const inteiras = /^(?:(?:auto|cover|\d{3,}%)[ ,]*)+$/.test(backgroundSize)
  return (
    imagensDe(backgroundImage)
      .map(imagem => coresDoDegrade(imagem) ?? DESCONHECIDO)
      // The lines of a pattern leave the rest free.
      .map(cores => (inteiras ? cores : [...cores, NADA]))
      .concat([[cor]])
      .reduce((deCima, cores) =>
        deCima.length * cores.length > MAX_VISTOS
          ? DESCONHECIDO
          : deCima.flatMap(uma => cores.map(cor => sobre(uma, cor))),
      )
  )
}

function lerCamada(elemento: Element): Camada {
  const proprio = estilo(elemento)
  const { opacity, filter, mixBlendMode, overflow } = proprio
  const area = areaDe(elemento)
  return {
    area,
    fundos: coresDoFundo(proprio),
    opacidade: numero(opacity),
    esconde:
      filter !== 'none' ||
      mixBlendMode !== 'normal' ||
      (overflow !== 'visible' && (area.width <= 1 || area.height <= 1)),
  }
}

/** What the browser paints behind a page without a background. */
function fundoDaTela(): Cor {
  const { colorScheme } = estilo(raiz)
  const escura =
    colorScheme === 'dark' || (/dark/.test(colorScheme) && matchMedia('(prefers-color-scheme: dark)').matches)
  return escura ? [18, 18, 18, 1] : BRANCO
}

const comOpacidade = ([r, g, b, a]: Cor, opacidade: number): Cor => [r, g, b, a * opacidade]

/** What ::before and ::after may put behind a text of their element. Each may also leave the text's place free. */
const lerPseudos = (elemento: Element): Cor[][] =>
  pseudos(elemento).map(pseudo => {
    const legivel = pseudo.filter === 'none' && pseudo.mixBlendMode === 'normal'
    const cores = legivel ? coresDoFundo(pseudo) : DESCONHECIDO
    return [NADA, ...cores].map(cor => comOpacidade(cor, numero(pseudo.opacity)))
  })

/** Answers the contrast of what is written in an element at a place, unless it isn't seen there. */
export function leitorDeContraste(pintadas: readonly Pintura[]) {
  const tela = fundoDaTela()
  const comCamada = new Set(pintadas.filter(({ camada }) => camada).map(({ elemento }) => elemento))
  // Plain numbers, because texts are compared with every one of these and a DOMRect is slow to read.
  const cobrem = porAltura(
    pintadas
      .filter(({ cobre }) => cobre)
      .map(({ elemento, area: { left, right, top, bottom } }) => {
        // What is fixed behind the whole window follows the scroll.
        const segue = bottom - top > innerHeight / 2 && estilo(elemento).position === 'fixed'
        return { elemento, left, right, top: segue ? -Infinity : top, bottom: segue ? Infinity : bottom }
      }),
  )

  /** What isn't part of the text's own line of elements, and lies over or under it. */
  const noMesmoLugar = (escrito: Element, area: DOMRect) => {
    const { left, right, top, bottom } = area
    const parte = ((right - left) * (bottom - top)) / 10
    return [...cobrem(area)]
      .filter(outro => {
        const largura = Math.min(right, outro.right) - Math.max(left, outro.left)
        const altura = Math.min(bottom, outro.bottom) - Math.max(top, outro.top)
        return (
          largura > 0 &&
          altura > 0 &&
          largura * altura > parte &&
          !semNomes(outro.elemento).contains(escrito) &&
          !semNomes(escrito).contains(outro.elemento)
        )
      })
      .map(({ elemento }) => elemento)
  }

  // Texts share most of what they are in.
  const camadaDe = lembrar(lerCamada)

  /** What an element paints as it's seen in one further out: a glow of colour is mostly blurred and faint. */
  const vistoDe = (elemento: Element, dentro: Element) => {
    const ilegivel = casa(elemento, MIDIAS) || comCamada.has(elemento)
    let fundos = ilegivel ? DESCONHECIDO : camadaDe(elemento).fundos
    for (let atual = elemento; atual !== dentro; atual = paiDe(atual)!) {
      const { opacidade, esconde } = camadaDe(atual)
      fundos = (esconde ? DESCONHECIDO : fundos).map(cor => comOpacidade(cor, opacidade))
    }
    return fundos
  }

  return (escrito: Element, tinta: Cor, area: DOMRect): number | undefined => {
    const x = (area.left + area.right) / 2
    const y = (area.top + area.bottom) / 2
    let vistos = [{ tinta, fundo: NADA }]
    const pintar = (fundos: readonly Cor[]) => {
      if (fundos.every(cor => cor[3] === 0) || vistos.every(({ fundo }) => fundo[3] >= OPACO)) return
      vistos = vistos.flatMap(({ tinta, fundo }) =>
        fundos.map(cor => ({ tinta: sobre(tinta, cor), fundo: sobre(fundo, cor) })),
      )
    }

    // Letters stand out from their own shadow, too.
    const [sombra] = coresEm(estilo(escrito).textShadow)
    if (sombra) pintar([NADA, lerCor(sombra)])

    let outros = noMesmoLugar(escrito, area)
    // From the top down, but only of what is in the window. What covers the text isn't behind it.
    const pilha = outros.length ? documento.elementsFromPoint(x, y) : []
    const atras = semNomes(escrito).contains(pilha[0] ?? null) ? pilha : []
    const pintarOutros = (entre: readonly Element[], dentro: Element) => {
      if (entre.some(outro => !atras.includes(outro))) pintar(DESCONHECIDO)
      else for (const outro of atras) if (entre.includes(outro)) pintar(vistoDe(outro, dentro))
    }

    for (let atual: Element | null = escrito; atual; atual = paiDe(atual)) {
      const dentro: Element = atual
      const { area: pintada, fundos, opacidade, esconde } = camadaDe(dentro)
      if (esconde || vistos.length > MAX_VISTOS) return undefined
      if (comCamada.has(dentro)) for (const cores of lerPseudos(dentro)) pintar(cores)
      pintarOutros(
        outros.filter(outro => semNomes(dentro).contains(outro)),
        dentro,
      )
      outros = outros.filter(outro => !semNomes(dentro).contains(outro))

      // What the page itself is painted with has no end; a text may stand outside of anything else that it's in.
      const { left, right, top, bottom } = pintada
      const atrasDele =
        dentro === corpo || dentro === raiz || (left <= x && x <= right && top <= y && y <= bottom)
      pintar(atrasDele ? fundos : [...fundos, NADA])
      if (opacidade < OPACO)
        vistos = vistos.map(({ tinta, fundo }) => ({
          tinta: comOpacidade(tinta, opacidade),
          fundo: comOpacidade(fundo, opacidade),
        }))
    }
    return Math.max(...vistos.map(({ tinta, fundo }) => contraste(sobre(tinta, tela), sobre(fundo, tela))))
  }
}
