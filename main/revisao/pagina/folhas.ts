import type { Css } from '../tipos'
import type { Leitura } from './leitura'

type Contagens = Omit<Css, 'cores' | 'fontes' | 'transitionAll' | 'textoComGradiente'>

/** What the style sheets say. Frameworks bring rules that the page never uses, so what is accused must be in use. */
export function folhas({ folhasDeEstilo, todos, estilo, presente, rolaDeLado }: Leitura, teto: number) {
  const FOCAVEIS =
    'a[href], button, summary, select, [tabindex="0"], input[type="checkbox"], input[type="radio"]'
  const FOCO = /:focus(?:-visible|-within)?/g

  const css: Contagens = {
    regras: 0,
    ilegiveis: 0,
    mediaQueries: [],
    autoFit: 0,
    clamp: 0,
    outlineNone: 0,
    focoVisivel: 0,
    cemVw: 0,
  }
  const autoAjustadas: string[] = []

  const vezes = (texto: string, trecho: RegExp) => texto.match(trecho)?.length ?? 0

  const usos = (seletor: string, entre = '*'): Element[] => {
    try {
      return todos(`:is(${entre}):is(${seletor.replace(FOCO, '') || '*'})`)
    } catch {
      return []
    }
  }

  const empurra = (elemento: Element) => presente(elemento) && estilo(elemento).position !== 'fixed'

  const lerCondicao = (condicao: string) => {
    if (css.mediaQueries.length === teto || !/\b(?:width|inline-size)\b/.test(condicao)) return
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
    if (selectorText.includes(':focus-visible')) css.focoVisivel++
    else if (selectorText.includes(':focus') && style.outlineStyle && !semContorno) css.focoVisivel++
    else if (semContorno && !anel && usos(selectorText, FOCAVEIS).length) css.outlineNone++

    if (
      rolaDeLado &&
      (style.width === '100vw' || style.minWidth === '100vw') &&
      usos(selectorText).some(empurra)
    )
      css.cemVw++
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
      css.ilegiveis++
    }
    if (!folha || !regras) return
    lerCondicao(folha.media.mediaText)
    css.regras += regras.length
    lerRegras(regras)
  }

  for (const folha of folhasDeEstilo) lerFolha(folha)
  return { css, autoAjustadas }
}
