// Makes the page look as it does to a visitor who has waited for it, agreed to the cookies and closed whatever asked for
// their attention. Pages bring such things late and anew, so this runs again before each picture.
import { semNomes } from '../../../../shared/semNomes'
import type { Aparencia } from '../aparencia'
import { areaDe, corpo, documento, estilo, todos } from './leitura'
import { type Palavra, palavrasNaJanela } from './palavras'
import { penduricalhos } from './penduricalhos'

const forcar = (elemento: Element, propriedade: string, valor: string) =>
  semNomes(elemento as HTMLElement).style.setProperty(propriedade, valor, 'important')

/** Whatever comes in by an animation is there at once. Those without an end go on. */
function terminarEntradas(): void {
  for (const animacao of documento.getAnimations()) {
    const fim = animacao.effect?.getComputedTiming().endTime
    // What follows the scroll has another timeline.
    if (animacao.timeline !== documento.timeline || !Number.isFinite(fim)) continue
    animacao.currentTime = fim!
  }
}

const CORTINAS = ['preloader', 'loader', 'spinner', 'page-loader', 'loading', 'preload', 'se-pre-con']
  .flatMap(nome => [`.${nome}`, `[id="${nome}"]`])
  .join()

/** Hides loaders that are a part of the page. Those that lie over it are found by `penduricalhos`. */
function abrirCortinas(): void {
  for (const cortina of todos(CORTINAS)) {
    const { width, height } = areaDe(cortina)
    if (width > 0.7 * innerWidth && height > 0.5 * innerHeight) forcar(cortina, 'display', 'none')
  }
}

const ESPERAM_A_ROLAGEM = '[class*="aos"], [data-aos], [class*="wow"], [class*="animate"], [class*="reveal"]'

/**
 * Shows what waits for a scroll that never comes, or for a script that couldn't be had. It isn't moved: carousels use the
 * place of an element.
 */
function revelar(): void {
  for (const evento of ['scroll', 'resize']) dispatchEvent(new Event(evento))
  for (const elemento of todos(ESPERAM_A_ROLAGEM)) {
    const { top, width, height } = areaDe(elemento)
    if (top > innerHeight || width < 80 || height < 20) continue
    const { opacity, visibility } = getComputedStyle(elemento)
    if (Number(opacity) < 0.5) forcar(elemento, 'opacity', '1')
    if (visibility === 'hidden') forcar(elemento, 'visibility', 'visible')
  }
}

function esconderBarras(): void {
  const folha = new CSSStyleSheet()
  folha.replaceSync('* { scrollbar-width: none !important }')
  documento.adoptedStyleSheets.push(folha)
}

/** Whether the page looks like one that says nothing about its looks. */
const semEstilo = (palavras: readonly Palavra[]) =>
  estilo(corpo).marginLeft === '8px' &&
  palavras.length > 0 &&
  palavras.every(({ elemento }) => /^"?Times/.test(estilo(elemento).fontFamily))

function aparencia(palavras: readonly Palavra[]): Aparencia {
  if (semEstilo(palavras)) return 'nua'
  const esperadas = todos('img').filter(imagem => {
    const { top, bottom } = areaDe(imagem)
    return top < innerHeight && bottom > 0
  }) as HTMLImageElement[]
  const chegou = documento.fonts.status === 'loaded' && esperadas.every(({ complete }) => complete)
  return chegou ? 'pronta' : 'chegando'
}

export default function arrumar(): Aparencia {
  esconderBarras()
  terminarEntradas()
  abrirCortinas()
  revelar()
  const palavras = palavrasNaJanela()
  for (const sobra of penduricalhos(palavras)) forcar(sobra, 'display', 'none')
  return aparencia(palavras)
}
