import type { Grade } from '../tipos'
import { lerCor } from './cores'
import { estilo, filhos, numero, presente, seletor, todos } from './leitura'
import { TETO_SECOES } from './tetos'

const ITEM_MINIMO = 8
const FIO_MAXIMO = 1.5

/** How many tracks an item takes in one direction; nothing when it has a place of its own. */
function trilhas(inicio: string, fim: string, total: number): number | undefined {
  if (inicio === '1' && (fim === '-1' || fim === String(total + 1))) return total
  const span = /^span (\d+)$/.exec(inicio) ?? /^span (\d+)$/.exec(fim)
  if ([inicio, fim].some(linha => linha !== 'auto' && !linha.startsWith('span '))) return undefined
  return span ? Math.min(Number(span[1]), total) : 1
}

/**
 * Grids of cards. One whose items were given places by hand is a layout: its empty cells are meant, so it isn't here.
 * `autoAjustadas` are the selectors whose rules leave the number of columns to the browser.
 */
export function grades(autoAjustadas: readonly string[]): Grade[] {
  const achadas: Grade[] = []
  for (const grade of todos('*')) {
    if (achadas.length === TETO_SECOES) break
    const { display, gridTemplateColumns, columnGap, backgroundColor } = estilo(grade)
    if (!display.includes('grid') || !presente(grade) || grade.closest('form')) continue
    // Columns that auto-fit has left without items are 0px wide.
    const colunas = gridTemplateColumns.split(' ').filter(trilha => numero(trilha) > 0).length
    if (colunas < 2) continue

    const itens = filhos(grade).filter(
      filho =>
        filho.getBoundingClientRect().height > ITEM_MINIMO && !/absolute|fixed/.test(estilo(filho).position),
    )
    if (itens.length === 0) continue
    const celulas = itens.map(item => {
      const { gridColumnStart, gridColumnEnd, gridRowStart, gridRowEnd } = estilo(item)
      const largura = trilhas(gridColumnStart, gridColumnEnd, colunas)
      const altura = trilhas(gridRowStart, gridRowEnd, Number.POSITIVE_INFINITY)
      return largura && altura && largura * altura
    })
    // Cards are alike; a title, a text and a picture that share a grid are a layout.
    const soltos = itens.filter((_item, i) => celulas[i] !== colunas)
    if (celulas.includes(undefined) || new Set(soltos.map(({ localName }) => localName)).size > 1) continue

    const fio = numero(columnGap)
    achadas.push({
      seletor: seletor(grade),
      colunas,
      itens: itens.length,
      spansExtras: celulas.reduce<number>((soma, usadas) => soma + usadas! - 1, 0),
      fioDeCabelo: fio > 0 && fio <= FIO_MAXIMO && lerCor(backgroundColor)[3] > 0,
      autoAjuste:
        autoAjustadas.some(regra => grade.matches(regra)) ||
        /auto-fi[tl]/.test(grade.getAttribute('style') ?? ''),
    })
  }
  return achadas
}
