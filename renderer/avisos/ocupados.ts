// What there is in the window that a notice would hide.
import { type Caixa, caixaEm, type Janela } from './lugar'

/**
 * How much it matters: the bare ground of a dialog, text, controls, and what may never be hidden. That is the control which
 * has the keyboard, and native views, over which nobody would see a notice.
 */
export type Ocupado = Caixa & { peso: 0 | 1 | 2 | 3 }

/** What is pressed. A question of the agent counts as a whole; the veils of dialogs and panels are buttons that nobody sees. */
const CONTROLE = 'a, button:not([aria-hidden]), input, select, textarea, label, hr, [data-dica], .aprovacao'
/** Of the window, at whose edges notices line up. */
const PARTE = 'main, aside, [role="dialog"]'

const cortar = (caixa: Caixa, corte: Caixa): Caixa => ({
  left: Math.max(caixa.left, corte.left),
  top: Math.max(caixa.top, corte.top),
  right: Math.min(caixa.right, corte.right),
  bottom: Math.min(caixa.bottom, corte.bottom),
})

const ehVazia = ({ left, top, right, bottom }: Caixa) => right - left < 2 || bottom - top < 2

const temTexto = ({ childNodes }: Element) =>
  [...childNodes].some(no => no instanceof Text && no.data.trim() !== '')

const rola = (elemento: Element) =>
  elemento.scrollHeight > elemento.clientHeight && getComputedStyle(elemento).overflowY !== 'visible'

/** Looks into nothing that is out of sight: a long conversation would be laid out for it. */
export function olharJanela(avisos: Element): { janela: Janela; ocupados: Ocupado[] } {
  const tamanho = { largura: innerWidth, altura: innerHeight }
  const inteira = caixaEm(0, 0, tamanho)
  const bordas: number[] = []
  const ocupados: Ocupado[] = []
  const trecho = document.createRange()

  function ver(elemento: Element, caixa: Caixa, peso: Ocupado['peso']): void {
    if (!ehVazia(caixa) && elemento.checkVisibility({ visibilityProperty: true }))
      ocupados.push({ ...caixa, peso })
  }

  function olhar(elemento: Element, corte: Caixa): void {
    // What a dialog has put out of reach is neither read nor pressed.
    if (!(elemento instanceof HTMLElement) || elemento.inert || elemento === avisos) return
    const propria = elemento.getBoundingClientRect()
    const caixa = cortar(propria, corte)
    if (ehVazia(caixa) && !ehVazia(propria)) return
    if (elemento.matches(CONTROLE)) {
      ver(elemento, caixa, elemento === document.activeElement ? 3 : 2)
      return
    }
    if (temTexto(elemento)) {
      // A paragraph is as wide as its column; its words may not be.
      trecho.selectNodeContents(elemento)
      ver(elemento, cortar(trecho.getBoundingClientRect(), caixa), 1)
    }
    if (elemento.ariaModal) ver(elemento, caixa, 0)
    else if (elemento.matches(PARTE)) bordas.unshift(caixa.right)
    const dentro = rola(elemento) ? caixa : corte
    for (const filho of elemento.children) olhar(filho, dentro)
  }

  olhar(document.body, inteira)
  for (const vista of document.querySelectorAll('[data-vista]'))
    ver(vista, cortar(vista.getBoundingClientRect(), inteira), 3)
  return { janela: { ...tamanho, bordas }, ocupados }
}
