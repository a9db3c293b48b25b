import type { Alvo, Largura } from '../tipos'
import {
  areaDoConteudo,
  corpo,
  estilo,
  numero,
  presente,
  pseudos,
  raiz,
  rolaDeLado,
  seletor,
  textoProprio,
  todos,
  visivel,
} from './leitura'
import { TETO_ALVOS, TETO_CULPADOS } from './tetos'

const CLICAVEIS = 'a[href], button, input, select, textarea, [role="button"]'
const CONFORTAVEL = 44

function cortado(elemento: Element): boolean {
  for (let acima = elemento.parentElement; acima && acima !== corpo; acima = acima.parentElement)
    if (estilo(acima).overflowX !== 'visible') return true
  return false
}

/** Those that can't fit; when there are none, those that stand too far to the side. */
function vazamentos(): string[] {
  const paraFora = todos('*')
    .map(elemento => ({ elemento, area: elemento.getBoundingClientRect() }))
    .filter(({ elemento, area }) => area.right > innerWidth + 1 && presente(elemento) && !cortado(elemento))
  const largos = paraFora.filter(({ area }) => area.width > innerWidth + 1)
  return (largos.length ? largos : paraFora)
    .slice(0, TETO_CULPADOS)
    .map(({ elemento, area }) => `${seletor(elemento)} ${Math.round(area.width)}px`)
}

/** A label, a picture inside, or a layer in ::before or ::after make a small control easier to hit. */
function tamanho(elemento: Element) {
  const rotulos = elemento instanceof HTMLInputElement ? [...(elemento.labels ?? [])] : []
  const medidas = [
    ...[elemento, ...rotulos].map(um => um.getBoundingClientRect()),
    areaDoConteudo(elemento),
    ...pseudos(elemento)
      .filter(({ position }) => position === 'absolute')
      .map(({ width, height }) => ({ width: numero(width), height: numero(height) })),
  ]
  return {
    largura: Math.round(Math.max(...medidas.map(({ width }) => width))),
    altura: Math.round(Math.max(...medidas.map(({ height }) => height))),
  }
}

/** Set in a line of words, a link is as high as the line. */
function noMeioDoTexto(elemento: Element): boolean {
  for (let atual: Element | null = elemento; atual && estilo(atual).display === 'inline'; ) {
    atual = atual.parentElement
    if (atual && /[\p{L}\p{N}]/u.test(textoProprio(atual))) return true
  }
  return false
}

/** What a finger could miss. */
function alvos(): Alvo[] {
  const achados: Alvo[] = []
  for (const elemento of todos(CLICAVEIS)) {
    if (achados.length === TETO_ALVOS) break
    if (!visivel(elemento) || elemento.closest('[aria-hidden="true"]')) continue
    const { width, height, right, bottom } = elemento.getBoundingClientRect()
    if (width <= 1 || height <= 1 || right <= 0 || bottom + scrollY <= 0) continue
    const medida = tamanho(elemento)
    if (medida.altura >= CONFORTAVEL) continue
    achados.push({ seletor: seletor(elemento), ...medida, noMeioDoTexto: noMeioDoTexto(elemento) })
  }
  return achados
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
