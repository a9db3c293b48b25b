// What stands side by side in a band, and what repeats there. That is told by where things are, since columns are made in a
// dozen ways.
import { semNomes } from '../../../../shared/semNomes'
import { lembrar } from '../../../aplicativo/vistas/pagina/leitura'
import { dentroDe, partes } from './arvore'
import { type Caixa, caixa } from './caixa'

/** Lower things are buttons, links and lines of text. */
const ALTURA_MINIMA = 60
/** The beginning of an endless list tells how it is built. */
const BASTAM = 100
/** A group that takes less of the band is a detail of it. */
const PARTE_MINIMA = 0.15

const area = (elemento: Element) => caixa(elemento).width * caixa(elemento).height

/** Whether an element counts: large enough, and seen without moving a carousel. */
function conta(elemento: Element): boolean {
  const { left, right, height } = caixa(elemento)
  return height > ALTURA_MINIMA && left > -20 && right < innerWidth + 20
}

/** Centred on each other, things of different heights begin at different ones. */
const aoLado = (um: Caixa, outro: Caixa) =>
  Math.min(um.bottom, outro.bottom) - Math.max(um.top, outro.top) > Math.min(um.height, outro.height) / 2 &&
  (um.right <= outro.left + 2 || outro.right <= um.left + 2)

/** How many stand in the longest row. */
function colunasDe(blocos: readonly Element[]): number {
  const lugares = blocos.map(caixa)
  return Math.max(...lugares.map(um => 1 + lugares.filter(outro => aoLado(um, outro)).length))
}

const tipos = lembrar(elemento => new Set(dentroDe(elemento).map(({ localName }) => localName)))

/** Made of the same things: one card may lack a button that the others have. */
function mesmaFeicao(um: Element, outro: Element): boolean {
  const [deUm, deOutro] = [tipos(um), tipos(outro)]
  const comuns = [...deUm].filter(tipo => deOutro.has(tipo)).length
  return comuns >= 0.6 * Math.max(deUm.size, deOutro.size)
}

const parecidos = (um: Element, outro: Element) =>
  semNomes(um).localName === semNomes(outro).localName &&
  Math.abs(caixa(um).width - caixa(outro).width) < 10 &&
  mesmaFeicao(um, outro)

/** Only groups that take much of the band's room count. A menu has none. */
export function blocos(faixa: Element): { colunas: number; repetidos: number } {
  if (caixa(faixa).height < 2 * ALTURA_MINIMA) return { colunas: 0, repetidos: 0 }
  const grupos = [faixa, ...dentroDe(faixa)]
    .map(elemento => partes(elemento).filter(conta))
    .map(entre => ({ entre, lugar: entre.reduce((soma, bloco) => soma + area(bloco), 0) }))
    .filter(({ entre, lugar }) => entre.length > 1 && lugar > PARTE_MINIMA * area(faixa))
    .sort((a, b) => b.lugar - a.lugar)
    .map(({ entre }) => entre.slice(0, BASTAM))
  const linhas = grupos.filter(entre => colunasDe(entre) > 1)

  // Each row may be a group of its own, so others like it are looked for in the whole band.
  const exemplo = [...linhas, ...grupos]
    .flat()
    .find((um, _i, todos) => todos.some(outro => um !== outro && parecidos(um, outro)))
  const repetidos = exemplo
    ? [...new Set(grupos.flat())].filter(bloco => parecidos(exemplo, bloco)).length
    : 0
  return { colunas: linhas[0] ? colunasDe(linhas[0]) : 0, repetidos }
}
