import { type Area, aVista } from '../../../aplicativo/vistas/pagina/corte'
import {
  areaDe,
  areaDoConteudo,
  casa,
  estilo,
  LETRAS,
  numero,
  paiDe,
  presente,
  pseudos,
  raiz,
  rolaDeLado,
  seletor,
  textoProprio,
  todos,
  visivel,
} from '../../../aplicativo/vistas/pagina/leitura'
import { TETO_ALVOS, TETO_CULPADOS } from '../tetos'
import type { Alvo, Largura } from '../tipos'
import { porAltura } from './vizinhos'

const CLICAVEIS = 'a[href], button, input, select, textarea, summary, [role="button"]'
const INATIVOS = ':disabled, [inert] *, [aria-hidden="true"], [aria-hidden="true"] *'

/**
 * A finger wants 44px, but phones give a touch to what lies nearest: a small target that stands alone is hit. It's
 * missed when there is clearly less from its middle to the middle of the next one.
 */
const ENTRE_ALVOS = 40

/** How an area of the element makes the page wider than the window, if it does. */
function excesso(elemento: Element, area: DOMRect): string | undefined {
  if (area.right <= innerWidth + 1 || !presente(elemento)) return
  const { right, fixo } = aVista(elemento, area)
  if (right <= innerWidth + 1 || fixo) return
  return area.width > innerWidth
    ? `${Math.round(area.width)}px`
    : `${Math.round(right - innerWidth)}px para fora`
}

/** A long word leaves its block without making it wider. */
function excessoDasPalavras(elemento: Element): string | undefined {
  if (!textoProprio(elemento) || estilo(elemento).overflowX !== 'visible') return
  return excesso(elemento, areaDoConteudo(elemento))
}

/** The outermost of what is too wide, as what is inside only follows. */
function vazamentos(): string[] {
  const culpados = new Map<Element | null, string>()
  for (const elemento of todos('*')) {
    const dele = excesso(elemento, areaDe(elemento))
    const dasPalavras = dele ? undefined : excessoDasPalavras(elemento)
    if (dele) culpados.set(elemento, `${seletor(elemento)} ${dele}`)
    else if (dasPalavras) culpados.set(elemento, `texto de ${seletor(elemento)} ${dasPalavras}`)
  }
  return [...culpados]
    .filter(([elemento]) => !culpados.has(paiDe(elemento!)))
    .slice(0, TETO_CULPADOS)
    .map(([, nome]) => nome)
}

interface Toque extends Area {
  elemento: Element
  fixo: boolean
  largura: number
  altura: number
}

/** Where a touch presses the element: also on its label, on a picture inside, on a layer in ::before or ::after. */
function lerToque(elemento: Element): Toque[] {
  const rotulos = elemento instanceof HTMLInputElement ? [...(elemento.labels ?? [])] : []
  const partes = [elemento, ...rotulos]
    .map(areaDe)
    .concat(areaDoConteudo(elemento))
    .filter(({ width, height }) => width > 1 && height > 1)
  const area = {
    left: Math.min(...partes.map(({ left }) => left)),
    right: Math.max(...partes.map(({ right }) => right)),
    top: Math.min(...partes.map(({ top }) => top)),
    bottom: Math.max(...partes.map(({ bottom }) => bottom)),
  }
  const { fixo, left, right, top, bottom } = aVista(elemento, area)
  // Closed menus and skipped slides lie outside the page or have no room in it.
  if (Math.min(right, innerWidth) - Math.max(left, 0) <= 1 || bottom - Math.max(top, -scrollY) <= 1) return []
  const camadas = pseudos(elemento).filter(({ position }) => position === 'absolute')
  return [
    {
      elemento,
      fixo,
      ...area,
      largura: Math.max(area.right - area.left, ...camadas.map(({ width }) => numero(width))),
      altura: Math.max(area.bottom - area.top, ...camadas.map(({ height }) => numero(height))),
    },
  ]
}

/** Whether a finger that aims at one may press the other. What lies upon another, as a button in a field, is meant to. */
function disputam(um: Toque, outro: Toque): boolean {
  const falta = (lado: number) => Math.max(0, ENTRE_ALVOS - lado) / 2
  const vaoX = Math.max(outro.left - um.right, um.left - outro.right)
  const vaoY = Math.max(outro.top - um.bottom, um.top - outro.bottom)
  return (
    Math.max(vaoX, vaoY) > -1 &&
    vaoX < falta(um.largura) + falta(outro.largura) &&
    vaoY < falta(um.altura) + falta(outro.altura) &&
    um.fixo === outro.fixo &&
    !levamAoMesmo(um.elemento, outro.elemento)
  )
}

/**
 * Whether two links lead to the same place, as a card's title and its "read more" do. An address that is
 * still to be written leads nowhere.
 */
function levamAoMesmo(um: Element, outro: Element): boolean {
  const destino = um.getAttribute('href')
  return destino === outro.getAttribute('href') && destino !== null && !/^(#|javascript:)/.test(destino)
}

/** Set in a line of words, a link is as high as the line. */
function noMeioDoTexto(elemento: Element): boolean {
  for (let atual: Element | null = elemento; atual && estilo(atual).display === 'inline'; ) {
    atual = paiDe(atual)
    if (atual && LETRAS.test(textoProprio(atual))) return true
  }
  return false
}

/** What a finger could miss. */
function alvos(): Alvo[] {
  const toques = todos(CLICAVEIS)
    .filter(um => visivel(um) && !casa(um, INATIVOS) && estilo(um).pointerEvents !== 'none')
    .flatMap(lerToque)
  const vizinhos = porAltura(toques)
  const apertado = (um: Toque) => {
    const perto = vizinhos({ top: um.top - ENTRE_ALVOS, bottom: um.bottom + ENTRE_ALVOS })
    return [...perto].some(outro => disputam(um, outro))
  }
  return toques
    .filter(um => Math.min(um.largura, um.altura) < ENTRE_ALVOS && apertado(um))
    .slice(0, TETO_ALVOS)
    .map(({ elemento, largura, altura }) => ({
      seletor: seletor(elemento),
      largura: Math.round(largura),
      altura: Math.round(altura),
      noMeioDoTexto: noMeioDoTexto(elemento),
    }))
}

/** What changes with the window's width: whether the page fits, and what a finger can hit. */
export function largura(): Largura {
  const scrollWidth = rolaDeLado ? raiz.scrollWidth : Math.min(raiz.scrollWidth, innerWidth)
  return {
    larguraJanela: innerWidth,
    scrollWidth,
    vazamentos: scrollWidth > innerWidth ? vazamentos() : [],
    alvos: alvos(),
  }
}
