// The look of a section that goes from one site into another: the rules that its classes bring about, with the variables and
// animations that these use. Where the other site has rules of its own for a class, or a value for a variable, they hold there.
import type { AtRule, ChildNode, Root, Rule } from 'postcss'
import { declaracoesDe, emTexto, lerCss } from '../editor/css'
import { type ElementoDaPagina, todosEm } from '../editor/leitura'
import { MARCA } from '../editor/marcas'

/** A class, an id or a mark of the editor. */
const NOME = new RegExp(`[.#](?:\\\\.|[-\\w\\u0080-\\uffff])+|\\[${MARCA}="[^"]*"\\]`, 'g')

/** What an element must not be, and what its other attributes say. */
const ALHEIOS = new RegExp(`:not\\([^()]*\\)|\\[(?!${MARCA})[^\\]]*\\]`, 'g')

/** Those that an element has to have. */
const nomesEm = (seletor: string): string[] =>
  Array.from(seletor.replace(ALHEIOS, '').matchAll(NOME), ([nome]) => nome.replace(/\\(.)/g, '$1'))

const nomesDe = (nos: readonly ElementoDaPagina[]) =>
  new Set(
    nos.flatMap(({ atributos: { id, class: classes = '', [MARCA]: marca } }) => [
      ...classes.split(/\s+/).map(classe => `.${classe}`),
      `#${id}`,
      `[${MARCA}="${marca}"]`,
    ]),
  )

/**
 * Each element that a selector goes through has to be in the section, or to have no name. What is in brackets may be one of
 * several, and a script may add a class to those that are there.
 */
function ehDaSecao(seletor: string, nomes: ReadonlySet<string>): boolean {
  const daqui = (nome: string) => nomes.has(nome)
  const partes = seletor.replace(/\((?:[^()]|\([^()]*\))*\)/g, '').split(/[\s>+~]+/)
  return (
    nomesEm(seletor).some(daqui) && partes.map(nomesEm).every(nomes => !nomes.length || nomes.some(daqui))
  )
}

type Escolha = (seletor: string) => boolean

/** Leaves the rules with a chosen selector, each where it holds: on a small screen, or only in a browser that knows it. */
function podar(dentro: Root | AtRule, escolhido: Escolha): void {
  const ficam = (no: ChildNode): boolean => {
    if (no.type === 'rule') {
      no.selectors = no.selectors.filter(escolhido)
      return no.selector !== ''
    }
    if (no.type !== 'atrule' || !/^(media|supports|container|layer)$/.test(no.name) || !no.nodes) return false
    podar(no, escolhido)
    return no.nodes.length > 0
  }
  for (const no of [...(dentro.nodes ?? [])]) if (!ficam(no)) no.remove()
}

const ehRaiz = ({ selector, parent }: Rule) =>
  /^(:root|html)$/.test(selector) &&
  (parent?.type === 'root' || (parent?.type === 'atrule' && parent.name === 'layer'))

/** `falta` tells of a variable, or an "@animation", whether the section has to bring it along. */
function recolher(folhas: readonly string[], escolhido: Escolha, falta: Escolha): string {
  const raizes = folhas.flatMap(folha => {
    const lida = lerCss('', folha)
    return lida.ok ? [lida.raiz] : []
  })
  const regras = raizes.map(raiz => {
    const podada = raiz.clone()
    podar(podada, escolhido)
    return emTexto(podada).trim()
  })
  let css = regras.filter(Boolean).join('\n')
  if (!css) return ''

  const palavras = new Set(css.match(/[-\w]+/g))
  const variaveis = new Map<string, string>()
  for (const raiz of raizes) {
    raiz.walkAtRules(/keyframes$/, animacao => {
      const { params } = animacao
      if (palavras.has(params) && falta(`@${params}`)) css += `\n${animacao}`
    })
    raiz.walkRules(regra => {
      if (ehRaiz(regra))
        for (const { prop, value } of declaracoesDe([regra]))
          if (prop.startsWith('--') && falta(prop)) variaveis.set(prop, value)
    })
  }
  // One may be made of others.
  const usadas = new Set<string>()
  const procurar = (texto: string) => {
    for (const [nome] of texto.matchAll(/--[-\w]+/g)) {
      const valor = variaveis.get(nome)
      if (valor === undefined || usadas.has(nome)) continue
      usadas.add(nome)
      procurar(valor)
    }
  }
  procurar(css)
  const raiz = Array.from(usadas, nome => `  ${nome}: ${variaveis.get(nome)};\n`).join('')
  return `${raiz && `:root {\n${raiz}}\n`}${css}\n`
}

export function estilosDaSecao(secao: ElementoDaPagina, folhas: readonly string[]): string {
  const nomes = nomesDe(todosEm([secao]))
  return recolher(
    folhas,
    seletor => ehDaSecao(seletor, nomes),
    () => true,
  )
}

/** Of a section's styles, those that a site with these sheets lacks. */
export function estilosQueFaltam(css: string, folhas: readonly string[]): string {
  const conhecidos = new Set<string>()
  for (const folha of folhas) {
    const lida = lerCss('', folha)
    if (!lida.ok) continue
    lida.raiz.walkRules(({ selector }) => {
      for (const nome of nomesEm(selector)) conhecidos.add(nome)
    })
    lida.raiz.walkDecls(/^--/, ({ prop }) => void conhecidos.add(prop))
    lida.raiz.walkAtRules(/keyframes$/, ({ params }) => void conhecidos.add(`@${params}`))
  }
  const falta = (nome: string) => !conhecidos.has(nome)
  return recolher([css], seletor => nomesEm(seletor).some(falta), falta)
}
