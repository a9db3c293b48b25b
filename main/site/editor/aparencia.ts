// What a site that others made has in the place of our tokens: the colour that it's known by, its corners, the letters of
// its titles, and how far its text runs. Read from its own sheets, so that a block looks like the sections beside it.
import { type AtRule, list, type Root } from 'postcss'
import { filhosDe, secoesDe } from '../../../shared/secoes'
import { lerCss } from './css'
import { type ElementoDaPagina, todosEm } from './leitura'

/** `media` tells for which widths of the window it holds; it's empty for all. */
type Valor = [prop: string, valor: string, media: string]

interface Regra {
  /** Each selector in its parts, such as `.btn` and `.cheio`: it means elements that have them all. */
  seletores: string[][]
  valores: Valor[]
}

/**
 * All that the site's sheets declare for an element, the site's variables first. The last declaration of a property counts.
 */
type Estilos = (no: ElementoDaPagina) => Valor[]

const ler = (valores: readonly Valor[], prop: string) =>
  valores.findLast(([nome]) => nome === prop)?.[1] ?? ''

/**
 * Rules with the tokens that the site lacks, to be added to a sheet. `titulos` is the selector of the blocks' titles, whose
 * font isn't set by a token.
 */
export function tokensDoSite(folhas: readonly string[], pagina: ElementoDaPagina, titulos = ''): string {
  const estilos = lerEstilos(folhas)
  const daPagina = estilos(pagina)
  const tem = (...nomes: string[]) => nomes.some(nome => ler(daPagina, nome))
  const novas =
    escrever(':root', [
      ...(tem('--marca', '--cor-marca') ? [] : marcaDe(estilos, pagina)),
      ...papelDe(estilos, pagina).filter(([token]) => !tem(token, token === '--papel' ? '--fundo' : token)),
      ...(tem('--largura') ? [] : caixaDe(estilos, pagina)),
    ]) + (titulos && escrever(titulos, tituloDe(estilos, pagina)))
  return (
    novas &&
    `\n/* O que os blocos acompanham deste site: a cor, o canto, a letra e até onde vai o texto. */\n${novas}`
  )
}

function escrever(seletor: string, valores: readonly Valor[]): string {
  const linhas = new Map<string, string>()
  for (const [prop, valor, media] of valores)
    if (valor)
      linhas.set(prop + media, media ? `@media ${media} { ${prop}: ${valor}; }` : `${prop}: ${valor};`)
  return linhas.size
    ? `${seletor} {\n${Array.from(linhas.values(), linha => `  ${linha}\n`).join('')}}\n`
    : ''
}

function lerRegras(css: string): Regra[] {
  const regras: Regra[] = []
  const lido = lerCss('', css)
  if (lido.ok)
    lido.raiz.walkRules(({ parent, selectors, nodes }) => {
      let em = parent as AtRule | Root | undefined
      while (em?.type === 'atrule' && em.name === 'layer') em = em.parent as AtRule | Root | undefined
      const media = em?.type === 'atrule' && em.name === 'media' ? em.params : ''
      // What holds only in print, in the dark or in an animation says nothing of the site as it's mostly seen.
      if (em?.type !== 'root' && !/width/.test(media)) return
      regras.push({
        seletores: selectors.map(seletor => seletor.replace(/\\|:not\([^)]*\)/g, '').split(/(?=[.#])/)),
        valores: nodes.flatMap(no => (no.type === 'decl' ? [[no.prop, no.value.trim(), media]] : [])),
      })
    })
  return regras
}

function lerEstilos(folhas: readonly string[]): Estilos {
  const regras = folhas.flatMap(lerRegras)
  const para = (...partes: string[]) =>
    regras
      .filter(({ seletores }) => seletores.some(seletor => seletor.every(parte => partes.includes(parte))))
      .flatMap(({ valores }) => valores)
  const variaveis = para(':root').filter(([prop, , media]) => prop.startsWith('--') && !media)
  return ({ localName, atributos: { id, class: classes = '' } }) => {
    const valores = para(localName, `#${id}`, ...classes.split(/\s+/).map(classe => `.${classe}`))
    const todos = [...variaveis, ...valores]
    const atuais = new Map(todos.map(([prop, valor]) => [prop, valor]))
    const resolver = (valor: string) =>
      valor.replace(
        /var\((--[\w-]+)(?:,\s*([^()]*))?\)/g,
        (tudo, nome, senao) => atuais.get(nome) ?? senao ?? tudo,
      )
    // The value of a variable may name another variable.
    return todos.map(([prop, valor, media]) => [prop, resolver(resolver(resolver(valor))), media])
  }
}

const TOKEN_DE_COR =
  /^--(?:\w+-)?(?:(?:cor|color)-)?(?:primary|primaria|principal|brand|accent|destaque)(?:-color)?$/

/**
 * The colour that the site is known by: what fills a button, or a variable that is named for it, or the colour of links, or
 * else that of all text.
 */
function marcaDe(estilos: Estilos, pagina: ElementoDaPagina): Valor[] {
  const daPagina = estilos(pagina)
  const nomeadas = daPagina.filter(([prop]) => TOKEN_DE_COR.test(prop))
  const links = todosEm([pagina])
    .filter(({ localName }) => /^(a|button)$/.test(localName))
    .map(estilos)
  const fundoDe = (valores: Valor[]) => ler(valores, 'background-color') || ler(valores, 'background')
  const botao = links.find(valores => ehViva(fundoDe(valores)))
  const cor =
    (botao && fundoDe(botao)) ??
    [...nomeadas.map(([, valor]) => valor), ...links.map(valores => ler(valores, 'color'))].find(ehViva) ??
    ler(daPagina, 'color')
  // Given by the name of its variable, the colour goes on following the site.
  const [nome] = nomeadas.find(([, valor]) => valor === cor) ?? []
  const comCanto = botao ?? links.find(valores => ler(valores, 'border-radius'))
  const canto = comCanto && (ler(comCanto, 'border-radius') || '0px')
  return [
    ['--cor-marca', nome ? `var(${nome})` : cor, ''],
    ['--raio', canto && ehDeCartao(canto) ? canto : '', ''],
  ]
}

/** Whether a button's corner suits a card as well: only a button may be fully round. */
const ehDeCartao = (canto: string) => /^([\d.]+px|0?\.\d+rem)$/.test(canto) && Number.parseFloat(canto) <= 24

/** A colour's kind and numbers, if it covers what is behind it. */
function lerCor(cor: string): [tipo: string, um: number, dois: number, tres: number] | null {
  const [, hex] = /^#([\da-f]{3}|[\da-f]{6})$/i.exec(PRETO_E_BRANCO[cor] ?? cor) ?? []
  const [, tipo = 'rgb', dentro = ''] = /^(rgb|hsl|oklch)a?\((.+)\)$/.exec(cor) ?? []
  const [um, dois = 0, tres = 0, opaca = 1] = hex
    ? hex.match(hex.length === 3 ? /./g : /../g)!.map(canal => Number.parseInt(canal.padStart(2, canal), 16))
    : (dentro.match(/[\d.]+/g)?.map(Number) ?? [])
  return um === undefined || opaca < 1 ? null : [tipo, um, dois, tres]
}

const PRETO_E_BRANCO: Readonly<Record<string, string>> = { black: '#000', white: '#fff' }

/** Whether a colour is more than a grey. */
function ehViva(cor: string): boolean {
  const [tipo, um, dois, tres] = lerCor(cor) ?? ['rgb', 0, 0, 0]
  if (tipo === 'hsl') return dois > 20
  if (tipo === 'oklch') return dois > 0.05
  return Math.max(um, dois, tres) - Math.min(um, dois, tres) > 36
}

/** How light a colour is, from 0 to 1. */
function luzDe(cor: string): number {
  const [tipo, um, dois, tres] = lerCor(cor) ?? ['', 0, 0, 0]
  if (tipo === 'hsl') return tres / 100
  if (tipo === 'oklch') return um > 1 ? um / 100 : um
  return tipo ? (0.3 * um + 0.6 * dois + 0.1 * tres) / 255 : Number.NaN
}

/** What the site is written on, and in. Where its text couldn't be read on that, it stands on something else. */
function papelDe(estilos: Estilos, pagina: ElementoDaPagina): Valor[] {
  const valores = [...estilos({ ...pagina, localName: 'html', atributos: {} }), ...estilos(pagina)]
  const papel =
    ler(valores, '--fundo') ||
    ler(valores, '--papel') ||
    ler(valores, 'background-color') ||
    ler(valores, 'background')
  const tinta = ler(valores, '--tinta') || ler(valores, 'color')
  return Math.abs(luzDe(papel) - luzDe(tinta)) > 0.4
    ? [
        ['--papel', papel, ''],
        ['--tinta', tinta, ''],
      ]
    : []
}

/** The box that holds the text of the site's sections in the middle of a wide window. */
function caixaDe(estilos: Estilos, pagina: ElementoDaPagina): Valor[] {
  const secoes = secoesDe(pagina).filter(
    secao => !/^(header|nav|footer)$/.test(secao.localName) && ler(estilos(secao), 'display') !== 'none',
  )
  const dentro = secoes.flatMap(filhosDe)
  // No deeper than this, as the boxes further in are cards.
  for (const no of [...secoes, ...dentro, ...dentro.flatMap(filhosDe)]) {
    const valores = estilos(no)
    if (!valores.some(([prop, valor]) => prop.startsWith('margin') && /\bauto\b/.test(valor))) continue
    const tokens = medidasDe(valores)
    if (!ler(tokens, '--largura')) continue
    const emVolta =
      no.parentElement && !secoes.includes(no) ? ler(medidasDe(estilos(no.parentElement)), '--recuo') : ''
    if (ler(tokens, '--recuo') || !/[1-9]/.test(emVolta)) return [['--recuo', '0px', ''], ...tokens]
    // The space at the sides is around this box, not in it.
    return [
      ['--recuo', emVolta, ''],
      ...tokens.map(([token, valor, media]): Valor => [token, `calc(${valor} + 2 * ${emVolta})`, media]),
    ]
  }
  return []
}

const medidasDe = (valores: readonly Valor[]): Valor[] =>
  valores.flatMap(([prop, valor, media]): Valor[] => {
    const [cima = '', lado = cima, , outroLado = lado] = list.space(valor)
    if (prop === 'max-width') return /^[\d.]+(px|rem)$/.test(cima) ? [['--largura', cima, media]] : []
    if (prop === 'padding') return [['--recuo', outroLado, media]]
    return /^padding-(left|inline(-start)?)$/.test(prop) ? [['--recuo', cima, media]] : []
  })

/** The font of the site's titles where classes give it to them: the blocks' titles don't have these classes. */
function tituloDe(estilos: Estilos, pagina: ElementoDaPagina): Valor[] {
  // The last one, as the first may be a subtitle below the page's main title.
  const titulo = todosEm([pagina]).findLast(
    ({ localName, atributos }) => localName === 'h2' && atributos.class,
  )
  const dasClasses = titulo ? estilos({ ...titulo, localName: '' }) : []
  return ['font-family', 'font-weight'].map(prop => [prop, ler(dasClasses, prop), ''])
}
