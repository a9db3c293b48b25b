// The bands that a page is made of, from the top down. Where it splits into them is written nowhere: that may be in the body, in
// the fifth wrapper, or some here and some there.
import { semNomes } from '../../../../shared/semNomes'
import { casa, corpo, estilo, lembrar } from '../../../aplicativo/vistas/pagina/leitura'
import { dentroDe, partes } from './arvore'
import { caixa } from './caixa'

const ALTURA_MINIMA = 40

const solta = (elemento: Element) => /absolute|fixed/.test(estilo(elemento).position)

function temLugar(elemento: Element): boolean {
  const { left, right, height } = caixa(elemento)
  return height >= ALTURA_MINIMA && right > 0 && left < innerWidth
}

/** Whether it is a menu that lies over the page's top: nothing else that lies over the page counts as a band. */
function ehMenu(elemento: Element): boolean {
  const { top, width, height } = caixa(elemento)
  return solta(elemento) && top < innerHeight / 8 && height < innerHeight / 3 && width > innerWidth / 2
}

/** The level of what is no heading. */
export const SEM_NIVEL = 9
export const nivelDe = (elemento: Element) =>
  Number(/^h([1-4])$/.exec(semNomes(elemento).localName)?.[1] ?? SEM_NIVEL)

/** The level of the most important heading in an element. */
const nivel = lembrar(elemento => Math.min(...[elemento, ...dentroDe(elemento)].map(nivelDe)))

const ehMarco = (elemento: Element) => casa(elemento, 'section, header, footer, main, nav')
const temMarco = lembrar(elemento => [elemento, ...dentroDe(elemento)].some(ehMarco))

/** Something so many windows high must be more than one band. */
const ALTA_DEMAIS = 3

const TEXTO = 'h1, h2, h3, h4, h5, h6, p, ul, ol, a, img, button, form, table, blockquote'

/** Which of its parts stand by themselves, by marks of their own or by headings of the same weight. */
function proprias(elemento: Element, entre: readonly Element[], inteira: boolean): Element[] {
  if (inteira) return entre.filter(parte => !casa(parte, TEXTO))
  if (caixa(elemento).height > ALTA_DEMAIS * innerHeight)
    return entre.filter(parte => caixa(parte).height > innerHeight / 4)
  const maior = Math.min(...entre.map(nivel), SEM_NIVEL - 1)
  const emSecao = semNomes(elemento).closest('section') !== null
  // A heading itself belongs to what follows it.
  return entre.filter(
    parte => temMarco(parte) || (!emSecao && nivelDe(parte) === SEM_NIVEL && nivel(parte) === maior),
  )
}

const desce = (entre: readonly Element[]) =>
  entre.every((parte, i) => i === 0 || caixa(parte).top > caixa(entre[i - 1]!).top + 20)

/** The bands of an element. `inteira` is true as long as the element is all that the page has. */
function dividir(elemento: Element, inteira: boolean): Element[] {
  if (casa(elemento, 'header, footer, nav')) return [elemento]
  const entre = partes(elemento).filter(temLugar)
  const menus = casa(elemento, 'section') ? [] : entre.filter(ehMenu)
  const correm = entre.filter(parte => !solta(parte))
  // Where scripts do the scrolling, the whole page may lie over nothing.
  const noFluxo = inteira && !correm.length ? entre.filter(parte => !ehMenu(parte)).slice(0, 1) : correm
  const soUma = noFluxo.length === 1
  const divide = soUma || (desce(noFluxo) && proprias(elemento, noFluxo, inteira).length > 1)
  const faixas = divide
    ? noFluxo.flatMap(parte => dividir(parte, inteira && soUma && !ehMarco(parte)))
    : [elemento]
  return menus.length + faixas.length > 1 ? [...menus, ...faixas] : [elemento]
}

export const faixas = (): Element[] => dividir(corpo, true).filter(temLugar)
