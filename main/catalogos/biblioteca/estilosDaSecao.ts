// The look of a section that goes from one site into another: the rules that apply to it, with the variables
// and animations that these use. Where the other site has a value for a variable, the section takes that one.
import type { AtRule, ChildNode, Declaration, Root } from 'postcss'
import { declaracoesDe, emTexto, lerCss } from '../../site/editor/css'
import { type ElementoDaPagina, todosEm } from '../../site/editor/leitura'
import { MARCA } from '../../site/editor/marcas'
import { isolarCss } from './isolarCss'

/** A class, an id or a mark of the editor. */
const NOME = new RegExp(`[.#](?:\\\\.|[-\\w\\u0080-\\uffff])+|\\[${MARCA}="[^"]*"\\]`, 'g')

/**
 * Parts of a selector that name nothing in the section: what stands in `:not()`, and attributes other than
 * the editor's mark.
 */
const ALHEIOS = new RegExp(`:not\\([^()]*\\)|\\[(?!${MARCA})[^\\]]*\\]`, 'g')

/** The classes, ids and marks that a selector asks for. */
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
 * Whether a selector is about the section: each element that it goes through has a name from there, or none
 * at all. One such name is enough, as a script may add further classes; what stands in brackets may be one of
 * several choices, and doesn't count.
 */
function ehDaSecao(seletor: string, nomes: ReadonlySet<string>): boolean {
  const daqui = (nome: string) => nomes.has(nome)
  const partes = seletor.replace(/\((?:[^()]|\([^()]*\))*\)/g, '').split(/[\s>+~]+/)
  return (
    nomesEm(seletor).some(daqui) && partes.map(nomesEm).every(nomes => !nomes.length || nomes.some(daqui))
  )
}

/**
 * Removes the rules without a chosen selector. The others keep the `@media`, `@supports`, `@container` or
 * `@layer` around them.
 */
function podar(dentro: Root | AtRule, escolhido: (seletor: string) => boolean): void {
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

const lerFolhas = (folhas: readonly string[]): Root[] =>
  folhas.flatMap(folha => {
    const lida = lerCss('', folha)
    return lida.ok ? [lida.raiz] : []
  })

/** The variables that a sheet sets for the whole page. */
function variaveisDe(raiz: Root): Declaration[] {
  const variaveis: Declaration[] = []
  raiz.walkRules(regra => {
    const { parent, selectors } = regra
    const sempre = parent?.type === 'root' || (parent?.type === 'atrule' && parent.name === 'layer')
    if (sempre && selectors.some(seletor => /^(:root|html|body)$/.test(seletor)))
      variaveis.push(...declaracoesDe([regra]).filter(({ prop }) => prop.startsWith('--')))
  })
  return variaveis
}

export function estilosDaSecao(secao: ElementoDaPagina, folhas: readonly string[]): string {
  const nomes = nomesDe(todosEm([secao]))
  const raizes = lerFolhas(folhas)
  const regras = raizes.map(raiz => {
    const podada = raiz.clone()
    podar(podada, seletor => ehDaSecao(seletor, nomes))
    return emTexto(podada).trim()
  })
  let css = regras.filter(Boolean).join('\n')
  if (!css) return ''

  const palavras = new Set(css.match(/[-\w]+/g))
  for (const raiz of raizes)
    raiz.walkAtRules(/keyframes$/, animacao => {
      if (palavras.has(animacao.params)) css += `\n${animacao}`
    })
  const variaveis = new Map(raizes.flatMap(variaveisDe).map(({ prop, value }) => [prop, value]))
  // The value of a variable may use other variables.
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

/**
 * The styles of a saved section, limited to the element of the class `nome`. Variables that the site's own
 * sheets set are left to the site.
 */
export function estilosEm(nome: string, css: string, folhas: readonly string[]): string {
  const [raiz] = lerFolhas([css])
  if (!raiz) return ''
  const conhecidas = new Set(lerFolhas(folhas).flatMap(folha => variaveisDe(folha).map(({ prop }) => prop)))
  for (const variavel of variaveisDe(raiz)) if (conhecidas.has(variavel.prop)) variavel.remove()
  raiz.walkRules(regra => void (regra.nodes.length || regra.remove()))
  // The editor finds its own rules by their selectors, so these stay as they are. Their marks occur nowhere
  // else in the site.
  const doEditor = raiz.nodes.filter(no => no.type === 'rule' && no.selector.startsWith(`[${MARCA}=`))
  for (const regra of doEditor) regra.remove()
  isolarCss(raiz, nome)
  return emTexto(raiz.append(doEditor))
}
