// Styles that come from elsewhere into a site. Their author may have called classes, ids and animations like those of the site,
// or have meant every button of a page: so they get a name of their own, and hold only inside the element of that class.
import type { ChildNode, Root } from 'postcss'

/** From here on, a selector means a part of the element that it has found. */
const PARTE = /(?<!\\):(?::|(?:before|after|first-line|first-letter)(?![-\w\\])).*$|$/

export function isolarCss(raiz: Root, nome: string): void {
  const animacoes = new Set<string>()
  raiz.walkAtRules(/keyframes$/, animacao => {
    animacoes.add(animacao.params)
    animacao.params = `${nome}-${animacao.params}`
  })
  raiz.walkDecls(/^(-webkit-)?animation(-name)?$/, declaracao => {
    declaracao.value = declaracao.value.replace(/[-\w]+/g, palavra =>
      animacoes.has(palavra) ? `${nome}-${palavra}` : palavra,
    )
  })
  raiz.walkRules(regra => {
    for (let em = regra.parent as ChildNode | Root; em.type !== 'root'; em = em.parent as ChildNode | Root)
      if (em.type === 'rule' || (em.type === 'atrule' && /keyframes$/.test(em.name))) return
    regra.selectors = regra.selectors.map(seletor => {
      // An id that the page has already is another one here, such as "busca-2".
      const comIds = seletor.replace(/\[[^\]]*\]|#((?:\\.|[-\w\u0080-\uffff])+)/g, (parte, id?: string) =>
        id ? `:is(${parte}, [id|="${id}"])` : parte,
      )
      return /^:root(?![-\w])/.test(comIds)
        ? comIds.replace(':root', `.${nome}`)
        : comIds.replace(PARTE, parte => `:is(.${nome} *)${parte}`)
    })
  })
}
