// Keeps styles that come from elsewhere to their own element in a site. Their author may have used the same
// names for classes, ids and animations as the site, or have styled every button of a page: so each selector
// is limited to the element with the class `nome`, and animations and letters get that name before their own.
import type { AtRule, ChildNode, Root } from 'postcss'

/** The end of a selector, with the pseudo-element that may stand there. */
const PARTE = /(?<!\\):(?::|(?:before|after|first-line|first-letter)(?![-\w\\])).*$|$/

/** The name that a `@font-face` gives to its letters. */
export function familiaDe(letra: AtRule): string {
  let familia = ''
  letra.walkDecls('font-family', ({ value }) => {
    familia = value.replace(/["']/g, '')
  })
  return familia
}

/** `onde` says which elements the styles are for; as a rule, those inside of the one with the class. */
export function isolarCss(raiz: Root, nome: string, onde = `.${nome} *`): void {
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
  const familias = new Set<string>()
  raiz.walkAtRules('font-face', letra => void familias.add(familiaDe(letra)))
  raiz.walkDecls(/^(font|--)/, declaracao => {
    for (const familia of familias) {
      const escrita = new RegExp(`(?<=^|[\\s"',])${familia.replace(/[^\w\s-]/g, '\\$&')}(?=["',]|$)`, 'g')
      declaracao.value = declaracao.value.replace(escrita, `${nome}-$&`)
    }
  })
  raiz.walkRules(regra => {
    for (let em = regra.parent as ChildNode | Root; em.type !== 'root'; em = em.parent as ChildNode | Root)
      if (em.type === 'rule' || (em.type === 'atrule' && /keyframes$/.test(em.name))) return
    regra.selectors = regra.selectors.map(seletor => {
      // When the page had the id already, the markup was given one with a number, such as "busca-2".
      const comIds = seletor.replace(/\[[^\]]*\]|#((?:\\.|[-\w\u0080-\uffff])+)/g, (parte, id?: string) =>
        id ? `:is(${parte}, [id|="${id}"])` : parte,
      )
      return /^:root(?![-\w])/.test(comIds)
        ? comIds.replace(':root', `.${nome}`)
        : comIds.replace(PARTE, parte => `:is(${onde})${parte}`)
    })
  })
}
