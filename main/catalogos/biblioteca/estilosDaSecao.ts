// The look of a section that goes from one site into another: the rules that apply to it, with the variables
// and animations that these use. Where the other site has a value for a variable, the section takes that one.
// Of what its old site says of all elements of a kind, only sizes and distances come along: in the colours and
// letters of the new site, the section's text can be read there.
import type { AtRule, ChildNode, Declaration, Root, Rule } from 'postcss'
import { declaracoesDe, emTexto, lerCss } from '../../site/editor/css'
import { type ElementoDaPagina, todosEm } from '../../site/editor/leitura'
import { MARCA } from '../../site/editor/marcas'
import { familiaDe, isolarCss } from './isolarCss'
import { ehSoDele, levarSeletor, type Nomes, nomesDe } from './seletoresDaSecao'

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

/** Makes of a rule what the section takes along of it: all that it says of names in there, and of kinds of element the sizes. */
const daSecao =
  (dela: Nomes, emVolta: Nomes) =>
  (regra: Rule): boolean => {
    const levados = regra.selectors.flatMap(seletor => levarSeletor(seletor, dela, emVolta) ?? [])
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

/** Makes of a rule for an element around the section what the section's text takes over from there, if anything. */
const herdadoDe =
  (dele: Nomes) =>
  (regra: Rule): boolean => {
    if (!regra.selectors.some(seletor => ehSoDele(seletor, dele))) return false
    if (!filtrar(regra, ({ prop }) => HERDADAS.test(prop))) return false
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

/** The elements around the section, the outermost in front. */
function emVoltaDe({ parentElement }: ElementoDaPagina): ElementoDaPagina[] {
  return parentElement ? [...emVoltaDe(parentElement), parentElement] : []
}

/** The page's variables that some styles use, as a rule to stand above these. */
function variaveisPara(css: string, raizes: readonly Root[]): string {
  const variaveis = new Map(raizes.flatMap(variaveisDe).map(({ prop, value }) => [prop, value]))
  const usadas = new Set<string>()
  const procurar = (texto: string) => {
    for (const [nome] of texto.matchAll(/--[-\w]+/g)) {
      const valor = variaveis.get(nome)
      if (valor === undefined || usadas.has(nome)) continue
      usadas.add(nome)
      // It may use other variables.
      procurar(valor)
    }
  }
  procurar(css)
  const linhas = Array.from(usadas, nome => `  ${nome}: ${variaveis.get(nome)};\n`).join('')
  return linhas && `:root {\n${linhas}}\n`
}

/** What the site's sheets say of one of its sections, to be kept with it. Sizes in rem are as browsers have them. */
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
  let css =
    SEM_AS_MEDIDAS_DO_SITE + [...fora.flatMap(no => tirar(herdadoDe(nomesDe([no])))), ...regras].join('\n')

  const palavras = new Set(css.match(/[-\w]+/g))
  for (const raiz of raizes)
    raiz.walkAtRules(/keyframes$/, animacao => {
      if (palavras.has(animacao.params)) css += `\n${animacao}`
    })
  for (const raiz of raizes)
    raiz.walkAtRules('font-face', letra => {
      if (css.includes(familiaDe(letra))) css += `\n${letra}`
    })
  return `${variaveisPara(css, raizes)}${css}\n`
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
