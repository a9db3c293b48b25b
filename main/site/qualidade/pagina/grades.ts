import { semNomes } from '../../../../shared/semNomes'
import { lerCor } from '../../../aplicativo/vistas/pagina/cores'
import {
  areaDe,
  casa,
  estilo,
  filhos,
  numero,
  presente,
  pseudos,
  seletor,
  textoProprio,
  todos,
} from '../../../aplicativo/vistas/pagina/leitura'
import { TETO_SECOES } from '../tetos'
import type { Grade } from '../tipos'
import { MIDIAS } from './pinturas'

const ITEM_MINIMO = 8
const FIO_MAXIMO = 1.5
/** How much wider than the others a column of cards may be. */
const DESIGUAL = 1.1
/** Lower items are tags, questions or the rows of a price list, beside which an empty place is no hole. */
const ALTURA_DE_CARTAO = 80
/** From this height in px, a picture or a letter is what one looks at, and not a mark beside the words. */
const VISTOSO = 28

const mdc = (a: number, b: number): number => (b ? mdc(b, a % b) : a)

function chamaOlhar(elemento: Element): boolean {
  const { backgroundColor, backgroundImage, borderLeftWidth, borderTopWidth } = estilo(elemento)
  const letras = textoProprio(elemento) ? [estilo(elemento), ...pseudos(elemento)] : pseudos(elemento)
  if (letras.some(({ fontSize }) => numero(fontSize) >= VISTOSO)) return true
  const pintado =
    lerCor(backgroundColor)[3] > 0.05 ||
    backgroundImage !== 'none' ||
    (numero(borderLeftWidth) > 0 && numero(borderTopWidth) > 0)
  return (pintado || casa(elemento, MIDIAS)) && areaDe(elemento).height >= VISTOSO
}

/**
 * Words and a button are a line of a list, which may end anywhere; a card has something to look at. So has a title, but
 * beside a single other column it may be a question of many.
 */
function ehCartao(item: Element, colunas: number): boolean {
  if (areaDe(item).height < ALTURA_DE_CARTAO) return false
  if (colunas > 2 && todos('h2, h3, h4, h5, h6', item).length) return true
  return [item, ...todos(':not(a, button)', item)].some(chamaOlhar)
}

/** How many tracks an item takes in one direction; nothing when it has a place of its own. */
function trilhas(inicio: string, fim: string, total: number): number | undefined {
  if (inicio === '1' && (fim === '-1' || fim === String(total + 1))) return total
  const span = /^span (\d+)$/.exec(inicio) ?? /^span (\d+)$/.exec(fim)
  if ([inicio, fim].some(linha => linha !== 'auto' && !linha.startsWith('span '))) return undefined
  return span ? Math.min(Number(span[1]), total) : 1
}

/**
 * Grids of cards. One whose columns differ, or whose items were given places by hand, is a layout: its empty cells are
 * meant, so it isn't here. `autoAjustadas` are the selectors whose rules leave the number of columns to the browser.
 */
export function grades(autoAjustadas: readonly string[]): Grade[] {
  const achadas: Grade[] = []
  for (const grade of todos('*')) {
    if (achadas.length === TETO_SECOES) break
    const { display, gridTemplateColumns, gridAutoFlow, columnGap, backgroundColor } = estilo(grade)
    if (!display.includes('grid') || !presente(grade) || semNomes(grade).closest('form')) continue
    // Columns that auto-fit has left without items are 0px wide.
    const larguras = gridTemplateColumns.split(' ').map(numero).filter(Boolean)
    const trilhos = larguras.length
    if (trilhos < 2 || Math.max(...larguras) > Math.min(...larguras) * DESIGUAL) continue
    // Filled downwards, it grows to the side, as carousels do.
    if (gridAutoFlow.includes('column')) continue

    const itens = filhos(grade).filter(
      filho => areaDe(filho).height > ITEM_MINIMO && !/absolute|fixed/.test(estilo(filho).position),
    )
    const celulas = itens.map(item => {
      const { gridColumnStart, gridColumnEnd, gridRowStart, gridRowEnd } = estilo(item)
      const largura = trilhas(gridColumnStart, gridColumnEnd, trilhos)
      const altura = trilhas(gridRowStart, gridRowEnd, Number.POSITIVE_INFINITY)
      return { largura, lugares: largura && altura && largura * altura }
    })
    // Cards are alike; a title, a text and a picture that share a grid are a layout.
    const soltos = itens.filter((_item, i) => celulas[i]!.lugares !== trilhos)
    if (celulas.some(({ lugares }) => !lugares) || new Set(soltos.map(({ localName }) => localName)).size > 1)
      continue
    // Twelve tracks of which every card takes four are three columns.
    const passo = celulas.reduce((comum, { largura }) => mdc(comum, largura!), trilhos)
    const colunas = trilhos / passo
    if (!soltos.some(item => ehCartao(item, colunas))) continue

    const fio = numero(columnGap)
    achadas.push({
      seletor: seletor(grade, true),
      colunas,
      itens: itens.length,
      spansExtras: celulas.reduce((soma, { lugares }) => soma + lugares! / passo - 1, 0),
      fioDeCabelo: fio > 0 && fio <= FIO_MAXIMO && lerCor(backgroundColor)[3] > 0,
      autoAjuste:
        autoAjustadas.some(regra => casa(grade, regra)) ||
        /auto-fi[tl]/.test(semNomes(grade).getAttribute('style') ?? ''),
    })
  }
  return achadas
}
