import { semNomes } from '../../../../shared/semNomes'
import { lerCor } from '../../../aplicativo/vistas/pagina/cores'
import {
  casa,
  estilo,
  LETRAS,
  numero,
  seletor,
  textoProprio,
  todos,
  visivel,
} from '../../../aplicativo/vistas/pagina/leitura'
import { TETO_TEXTOS } from '../tetos'
import type { Texto } from '../tipos'
import { leitorDeContraste } from './fundos'
import type { Pintura } from './pinturas'

const ENORME = 60

const ISENTOS = '[aria-hidden="true"], :disabled, [aria-disabled="true"], svg'

/** Whether a control can't be used now. */
const inativo = (elemento: Element) =>
  (casa(elemento, 'a, button') && estilo(elemento).pointerEvents === 'none') ||
  (elemento instanceof HTMLLabelElement && elemento.control?.matches(':disabled') === true)

/** A word that an icon font draws as a picture, the 01 of a list, or a giant letter that lies behind things. */
function enfeite(elemento: Element): boolean {
  const { fontFamily, fontSize, position } = estilo(elemento)
  return (
    /^[^,]*(icon|symbol)/i.test(fontFamily) ||
    /^0\d$/.test(textoProprio(elemento)) ||
    (position === 'absolute' && numero(fontSize) >= ENORME)
  )
}

const deveContraste = (elemento: Element) =>
  LETRAS.test(textoProprio(elemento)) &&
  visivel(elemento) &&
  !semNomes(elemento).closest(ISENTOS) &&
  !inativo(elemento) &&
  !enfeite(elemento)

/** How the element's text begins, in whole words, as they're looked for in the files. */
const comeco = (elemento: Element) => /^.{0,29}(?!\S)/u.exec(textoProprio(elemento))?.[0] ?? ''

/** Where the element's own words are drawn, or the first of them when others come between. */
function areaDasLetras(elemento: Element): DOMRect {
  const trecho = new Range()
  const escrito = Array.from(semNomes(elemento).childNodes).find(
    no => no instanceof Text && LETRAS.test(no.data),
  )
  trecho.selectNode(escrito ?? elemento)
  return trecho.getBoundingClientRect()
}

/** Of all that is written on the page, what stands out least from what is behind it. */
export function textos(pintadas: readonly Pintura[]): Texto[] {
  const contrasteDe = leitorDeContraste(pintadas)
  const medidos: Texto[] = []
  for (const elemento of todos('*')) {
    if (!deveContraste(elemento)) continue
    const { webkitTextFillColor, webkitTextStrokeColor, webkitTextStrokeWidth, fontSize, fontWeight } =
      estilo(elemento)
    // Letters that are only an outline may be filled with the colour of what is behind them.
    const tinta = lerCor(numero(webkitTextStrokeWidth) > 0 ? webkitTextStrokeColor : webkitTextFillColor)
    const area = areaDasLetras(elemento)
    if (tinta[3] < 0.05 || area.right <= 0 || area.bottom + scrollY <= 0) continue
    const razao = contrasteDe(elemento, tinta, area)
    if (razao === undefined) continue
    medidos.push({
      seletor: seletor(elemento),
      comeco: comeco(elemento),
      razao: Math.round(razao * 100) / 100,
      tamanho: Math.round(numero(fontSize)),
      negrito: numero(fontWeight) >= 600,
    })
  }
  return medidos.sort((um, outro) => um.razao - outro.razao).slice(0, TETO_TEXTOS)
}
