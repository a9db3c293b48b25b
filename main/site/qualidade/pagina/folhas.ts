import { documento, estilo, presente, rolaDeLado, todos } from '../../../aplicativo/vistas/pagina/leitura'
import { TETO_MIDIAS } from '../tetos'
import type { Css } from '../tipos'

/** Elements that show nothing but an outline when the keyboard reaches them. */
const FOCAVEIS = 'a[href], button, summary, [tabindex="0"]'
const FOCO = /:focus(?:-visible|-within)?/g
/** What a rule may draw around or behind the element that has the focus. */
const MARCA =
  /\b(?:outline|box-shadow|border|border-bottom|border-color|background|background-color|text-decoration): (?!none|transparent|0(?:px)?(?: !important)?;)/

/** Whether a sheet only brings letters or icons, and so leaves the layout and the focus alone. */
export const soLetras = (endereco: string) => /font/i.test(endereco)

const vezes = (texto: string, trecho: RegExp) => texto.match(trecho)?.length ?? 0

/** The elements that a rule is about, whether they have the focus or not. */
function usos(seletor: string, entre = '*'): Element[] {
  try {
    return todos(`:is(${entre}):is(${seletor.replace(FOCO, '') || '*'})`)
  } catch {
    return []
  }
}

const empurra = (elemento: Element) => presente(elemento) && estilo(elemento).position !== 'fixed'

/** What the style sheets say. Frameworks bring rules that the page never uses, so what is accused must be in use. */
export function folhas() {
  const css = {
    regras: 0,
    ilegiveis: 0,
    mediaQueries: [] as number[],
    autoFit: 0,
    clamp: 0,
    outlineNone: 0,
    focoVisivel: 0,
    cemVw: 0,
  } satisfies Partial<Css>
  /** The selectors whose rules leave the number of columns to the browser. */
  const autoAjustadas: string[] = []

  const lerCondicao = (condicao: string) => {
    if (css.mediaQueries.length === TETO_MIDIAS || !/\b(?:width|inline-size)\b/.test(condicao)) return
    const medida = Number(/([\d.]+)(?:px|r?em)/.exec(condicao)?.[1])
    if (medida > 0) css.mediaQueries.push(medida)
  }

  const lerRegra = ({ selectorText, style }: CSSStyleRule) => {
    const texto = style.cssText
    if (/auto-fi[tl]/.test(texto)) autoAjustadas.push(selectorText)
    css.autoFit += vezes(texto, /auto-fi[tl]/g)
    // Only in a layout: letters and margins that grow leave three columns on a phone as they were.
    css.clamp += vezes(texto, /(?:grid|template|columns|width|flex|basis):[^;]*clamp\(/g)

    const semContorno = style.outlineStyle === 'none' || /^0/.test(style.outlineWidth)
    const marca = selectorText.includes(':focus') && MARCA.test(texto)
    if ((marca || semContorno) && usos(selectorText, FOCAVEIS).length)
      css[marca ? 'focoVisivel' : 'outlineNone']++

    const daJanela = style.width === '100vw' || style.minWidth === '100vw'
    if (rolaDeLado && daJanela && usos(selectorText).some(empurra)) css.cemVw++
  }

  const lerRegras = (regras: CSSRuleList) => {
    for (const regra of regras) {
      if ('conditionText' in regra) lerCondicao(String(regra.conditionText))
      if (regra instanceof CSSStyleRule) lerRegra(regra)
      if (regra instanceof CSSImportRule) lerFolha(regra.styleSheet)
      else if ('cssRules' in regra) lerRegras(regra.cssRules as CSSRuleList)
    }
  }

  const lerFolha = (folha: CSSStyleSheet | null) => {
    let regras: CSSRuleList | undefined
    try {
      regras = folha?.cssRules
    } catch {
      if (!soLetras(folha?.href ?? '')) css.ilegiveis++
    }
    if (!folha || !regras) return
    lerCondicao(folha.media.mediaText)
    css.regras += regras.length
    lerRegras(regras)
  }

  for (const folha of [...documento.styleSheets, ...documento.adoptedStyleSheets]) lerFolha(folha)
  return { css, autoAjustadas }
}
