/*
 * Walks every style sheet of the document, imported and nested rules included, and tallies what
 * they declare about widths, columns and focus. A sheet hands its rules down one by one, and all
 * readers add to the same counters. Some findings count only when the page has an element that the
 * rule fits. The selectors with auto-fit columns go out beside the tallies, for matching against
 * real grids.
 */
import type { Css } from '../tipos'
import { estilo, presente, rolaDeLado, todos } from './leitura'
import { TETO_MIDIAS } from './tetos'

const FOCAVEIS =
  'a[href], button, summary, select, [tabindex="0"], input[type="checkbox"], input[type="radio"]'
const FOCO = /:focus(?:-visible|-within)?/g

const vezes = (texto: string, trecho: RegExp) => texto.match(trecho)?.length ?? 0

/** The elements that a rule is about, whether they have the focus or not. */
function usos(seletor: string, entre = '*'): Element[] {
  // A focus state is cut out first, as nothing may have the focus now: "a:focus" is looked up as
  // "a", and a bare ":focus" as "*".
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
    // Only the first measure counts, without its unit: "(min-width: 600px) and (max-width: 900px)"
    // gives 600. With no measure this is NaN, which fails the test below.
    const medida = Number(/([\d.]+)(?:px|r?em)/.exec(condicao)?.[1])
    if (medida > 0) css.mediaQueries.push(medida)
  }

  const lerRegra = ({ selectorText, style }: CSSStyleRule) => {
    const texto = style.cssText
    if (/auto-fi[tl]/.test(texto)) autoAjustadas.push(selectorText)
    css.autoFit += vezes(texto, /auto-fi[tl]/g)
    css.clamp += vezes(texto, /clamp\(/g)

    const semContorno = style.outlineStyle === 'none' || /^0/.test(style.outlineWidth)
    const anel = style.boxShadow && style.boxShadow !== 'none'
    // The order matters: a rule lands in one of these counts at most, and one with :focus-visible
    // never reaches the test for a removed outline.
    if (selectorText.includes(':focus-visible')) css.focoVisivel++
    else if (selectorText.includes(':focus') && style.outlineStyle && !semContorno) css.focoVisivel++
    else if (semContorno && !anel && usos(selectorText, FOCAVEIS).length) css.outlineNone++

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
      // The browser throws here for a sheet from another origin that was loaded without CORS.
      regras = folha?.cssRules
    } catch {
      css.ilegiveis++
    }
    if (!folha || !regras) return
    lerCondicao(folha.media.mediaText)
    // Only the top level is counted: a media block with ten rules in it adds one.
    css.regras += regras.length
    lerRegras(regras)
  }

  for (const folha of [...document.styleSheets, ...document.adoptedStyleSheets]) lerFolha(folha)
  return { css, autoAjustadas }
}
