// The look of a section that goes from one site into another: the rules that apply to it, with the variables
// and animations that these use. Where the other site has a value for a variable, the section takes that one.
// Of what its old site says of all elements of a kind, only sizes and distances come along: in the colours and
// letters of the new site, the section's text can be read there.
import type { AtRule, ChildNode, Declaration, Root, Rule } from 'postcss'
import { declaracoesDe, emTexto, lerCss } from '../../site/editor/css'
import { type ElementoDaPagina, todosEm } from '../../site/editor/leitura'
import { MARCA } from '../../site/editor/marcas'
import { familiaDe, isolarCss } from './isolarCss'

/** A class, an id or a mark of the editor. */
const NOME = new RegExp(`[.#](?:\\\\.|[-\\w\\u0080-\\uffff])+|\\[${MARCA}="[^"]*"\\]`, 'g')

/**
 * Parts of a selector that name nothing in the section: what stands in `:not()`, and attributes other than
 * the editor's mark.
 */
const ALHEIOS = new RegExp(`:not\\([^()]*\\)|\\[(?!${MARCA})[^\\]]*\\]`, 'g')

/** What stands in brackets may be one of several choices. */
const ESCOLHAS = /\((?:[^()]|\([^()]*\))*\)/g

/** The elements that a selector goes through, and what stands between each two. */
const PASSOS = /(?:\((?:[^()]|\([^()]*\))*\)|\[[^\]]*\]|\\.|[^\s>+~([\\])+|[\s>+~]+/g

/** The classes, ids and marks that a selector asks for. */
const nomesEm = (seletor: string): string[] =>
  Array.from(seletor.replace(ALHEIOS, '').matchAll(NOME), ([nome]) => nome.replace(/\\(.)/g, '$1'))

/** The kinds of element that a selector's step is for; "*" is any. */
function tagsEm(passo: string): string[] {
  const [, lista, uma = ''] = /^(?::(?:is|where)\(([\w\s,]+)\)|([\w-]+))/.exec(passo) ?? []
  if (lista ?? uma) return (lista ?? uma).toLowerCase().split(/[\s,]+/)
  return /^(?:\*|::?(?:before|after)$)/.test(passo) ? ['*'] : []
}

/** What selectors can call some elements by. */
interface Nomes {
  nomes: ReadonlySet<string>
  tags: ReadonlySet<string>
}

const nomesDe = (nos: readonly ElementoDaPagina[]): Nomes => ({
  nomes: new Set(
    nos.flatMap(({ atributos: { id, class: classes = '', [MARCA]: marca } }) => [
      ...classes.split(/\s+/).map(classe => `.${classe}`),
      `#${id}`,
      `[${MARCA}="${marca}"]`,
    ]),
  ),
  tags: new Set(['*', ...nos.map(({ localName }) => localName)]),
})

function emVoltaDe(secao: ElementoDaPagina): ElementoDaPagina[] {
  const { parentElement } = secao
  return parentElement ? [...emVoltaDe(parentElement), parentElement] : []
}

/** Whether a step of a selector may mean one of these elements. One of its names is enough, as a script may add others. */
function eUmDeles(passo: string, { nomes, tags }: Nomes): boolean {
  const seus = nomesEm(passo.replace(ESCOLHAS, ''))
  return seus.length ? seus.some(nome => nomes.has(nome)) : tagsEm(passo).some(tag => tags.has(tag))
}

/**
 * A selector as it finds the same elements of the section in another site, or null if it isn't about any. What stood around
 * the section is missing there, so any element will do in its place. `porNome` is false where only kinds of element are
 * asked for.
 */
function levar(seletor: string, dela: Nomes, emVolta: Nomes): { seletor: string; porNome: boolean } | null {
  const passos = seletor.match(PASSOS) ?? []
  const ultimo = passos.length - 1
  let daqui = 0
  while (daqui < ultimo && !eUmDeles(passos[daqui]!, dela) && eUmDeles(passos[daqui]!, emVolta)) daqui += 2
  const seus = passos.slice(daqui).filter((_, i) => i % 2 === 0)
  const porNome = seus.flatMap(nomesEm).some(nome => dela.nomes.has(nome))
  const vale = (passo: string) =>
    eUmDeles(passo, dela) || (porNome && !nomesEm(passo.replace(ESCOLHAS, '')).length)
  if (!seus.every(vale)) return null
  const fora = passos
    .slice(0, daqui)
    .map((passo, i) => (i % 2 || passo === 'body' ? passo : `:is(${passo}, *)`))
  return { seletor: [...fora, ...passos.slice(daqui)].join(''), porNome }
}

/** Colours and letters. */
const IDENTIDADE = /color|background|shadow|outline|^(?:font|font-family|fill|stroke|--.*)$/

/**
 * Removes the rules that `fica` refuses. The others, which it may change, keep the `@media`, `@supports`, `@container` or
 * `@layer` around them.
 */
function podar(dentro: Root | AtRule, fica: (regra: Rule) => boolean): void {
  const ficam = (no: ChildNode): boolean => {
    if (no.type === 'rule') return fica(no)
    if (no.type !== 'atrule' || !/^(media|supports|container|layer)$/.test(no.name) || !no.nodes) return false
    podar(no, fica)
    return no.nodes.length > 0
  }
  for (const no of [...(dentro.nodes ?? [])]) if (!ficam(no)) no.remove()
}

/** Leaves the declarations that `fica` accepts, and answers whether there are any. */
function filtrar(regra: Rule, fica: (declaracao: Declaration) => boolean): boolean {
  for (const declaracao of declaracoesDe([regra])) if (!fica(declaracao)) declaracao.remove()
  return regra.nodes.length > 0
}

const daSecao =
  (dela: Nomes, emVolta: Nomes) =>
  (regra: Rule): boolean => {
    const levados = regra.selectors.flatMap(seletor => levar(seletor, dela, emVolta) ?? [])
    const quais = (porNome: boolean) =>
      levados.filter(levado => levado.porNome === porNome).map(({ seletor }) => seletor)
    const porTag = quais(false)
    if (porTag.length) {
      const medidas = regra.cloneBefore({ selectors: porTag })
      if (!filtrar(medidas, ({ prop, value }) => !IDENTIDADE.test(prop) || value === 'inherit'))
        medidas.remove()
    }
    regra.selectors = quais(true)
    return regra.selector !== ''
  }

const lerFolhas = (folhas: readonly string[]): Root[] =>
  folhas.flatMap(folha => {
    const lida = lerCss('', folha)
    return lida.ok ? [lida.raiz] : []
  })

/** What a sheet always declares for the elements that `ehEla` finds by a selector. */
function declaradoPara(raiz: Root, ehEla: (seletor: string) => boolean): Declaration[] {
  const declaracoes: Declaration[] = []
  raiz.walkRules(regra => {
    const { parent, selectors } = regra
    const sempre = parent?.type === 'root' || (parent?.type === 'atrule' && parent.name === 'layer')
    if (sempre && selectors.some(ehEla)) declaracoes.push(...declaracoesDe([regra]))
  })
  return declaracoes
}

/** The variables that a sheet sets for the whole page. */
const variaveisDe = (raiz: Root): Declaration[] =>
  declaradoPara(raiz, seletor => /^(:root|html|body)$/.test(seletor)).filter(({ prop }) =>
    prop.startsWith('--'),
  )

/** How many px a site's rem has. */
function pxPorRem(raizes: readonly Root[]): number {
  const tamanhos = raizes.flatMap(raiz => declaradoPara(raiz, seletor => /^(:root|html)$/.test(seletor)))
  const { value = '' } = tamanhos.findLast(({ prop }) => prop === 'font-size') ?? {}
  const [, numero, unidade] = /^([\d.]+)(px|%)$/.exec(value) ?? []
  return Number(numero) * (unidade === '%' ? 0.16 : 1) || 16
}

function escalarRem(raiz: Root, vezes: number): void {
  if (vezes === 1) return
  raiz.walkDecls(declaracao => {
    declaracao.value = declaracao.value.replace(
      /(?<![-\w.])(\d*\.?\d+)rem\b/g,
      (_, rem) => `${Number((rem * vezes).toFixed(4))}rem`,
    )
  })
}

/** What text takes over from the elements around it, but for colour and letters. */
const HERDADAS = /^(?:font(?:-size|-weight|-style)?|line-height|letter-spacing|text-(?:align|transform))$/

/** How text is set in an element around the section. */
const herdadoDe =
  (no: ElementoDaPagina) =>
  (regra: Rule): boolean => {
    const { nomes, tags } = nomesDe([no])
    const ehEle = (seletor: string) =>
      !/[\s>+~:*[]/.test(seletor) &&
      nomesEm(seletor).every(nome => nomes.has(nome)) &&
      tagsEm(seletor).every(tag => tags.has(tag))
    if (!regra.selectors.some(ehEle) || !filtrar(regra, ({ prop }) => HERDADAS.test(prop))) return false
    regra.selectors = [':root']
    if (declaracoesDe([regra]).some(({ prop }) => prop === 'font'))
      regra.append({ prop: 'font-family', value: 'inherit' })
    return true
  }

/** What the new site says of all its sections, titles or paragraphs isn't meant for these. */
const SEM_AS_MEDIDAS_DO_SITE = `:root * {
  margin: revert;
  padding: revert;
  min-height: revert;
  max-width: revert;
  font-size: revert;
  font-weight: revert;
  line-height: revert;
  letter-spacing: revert;
  text-align: revert;
  text-transform: revert;
}
:root {
  all: revert;
  font: initial;
  font-family: inherit;
  letter-spacing: initial;
  text-align: initial;
  text-transform: initial;
}
`

export function estilosDaSecao(secao: ElementoDaPagina, folhas: readonly string[]): string {
  const fora = emVoltaDe(secao)
  const raizes = lerFolhas(folhas)
  const px = pxPorRem(raizes)
  for (const raiz of raizes) escalarRem(raiz, px / 16)
  const tirar = (fica: (regra: Rule) => boolean) =>
    raizes.flatMap(raiz => {
      const podada = raiz.clone()
      podar(podada, fica)
      return emTexto(podada).trim() || []
    })
  const regras = tirar(daSecao(nomesDe(todosEm([secao])), nomesDe(fora)))
  if (!regras.length) return ''
  let css = SEM_AS_MEDIDAS_DO_SITE + [...fora.flatMap(no => tirar(herdadoDe(no))), ...regras].join('\n')

  const palavras = new Set(css.match(/[-\w]+/g))
  for (const raiz of raizes)
    raiz.walkAtRules(/keyframes$/, animacao => {
      if (palavras.has(animacao.params)) css += `\n${animacao}`
    })
  for (const raiz of raizes)
    raiz.walkAtRules('font-face', letra => {
      if (css.includes(familiaDe(letra))) css += `\n${letra}`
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
 * The styles of a saved section, limited to it by the class `nome`, which it gets. Variables that the site's own
 * sheets set are left to the site.
 */
export function estilosEm(nome: string, css: string, folhas: readonly string[]): string {
  const [raiz] = lerFolhas([css])
  if (!raiz) return ''
  const doSite = lerFolhas(folhas)
  escalarRem(raiz, 16 / pxPorRem(doSite))
  const conhecidas = new Set(doSite.flatMap(variaveisDe).map(({ prop }) => prop))
  for (const variavel of variaveisDe(raiz)) if (conhecidas.has(variavel.prop)) variavel.remove()
  raiz.walkRules(regra => void (regra.nodes.length || regra.remove()))
  // The editor finds its own rules by their selectors, so these stay as they are. Their marks occur nowhere
  // else in the site.
  const doEditor = raiz.nodes.filter(no => no.type === 'rule' && no.selector.startsWith(`[${MARCA}=`))
  for (const regra of doEditor) regra.remove()
  isolarCss(raiz, nome, `.${nome}, .${nome} *`)
  return emTexto(raiz.append(doEditor))
}
