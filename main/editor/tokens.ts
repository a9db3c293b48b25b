// What a site that others made has in the place of our tokens: the colour that it's known by, its corners, the letters of
// its titles, and how far its text runs. Read from its own sheets, so that a block looks like the sections beside it.
import { type AtRule, list, type Root } from 'postcss'
import { secoesDe } from '../../shared/secoes'
import { lerCss } from './css'
import { type ElementoDaPagina, todosEm } from './leitura'

interface Regra {
  /** Each in its parts: an element that has them all is meant. */
  seletores: string[][]
  /** The widths of the window for which it holds; empty for all. */
  media: string
  valores: [prop: string, valor: string][]
}

/** A token's value for windows of some widths, or for all. */
type Token = [media: string, nome: string, valor: string]

type Valores = ReadonlyMap<string, string>

/** Further in there are cards, not the box of a whole section. */
const MAX_CAIXAS = 40

/** The rules that the site lacks, to be added to a sheet. */
export function tokensDoSite(folhas: readonly string[], pagina: ElementoDaPagina): string {
  const regras = folhas.flatMap(lerRegras)
  const gerais: Valores = new Map(
    regras
      .filter(({ seletores, media }) => !media && seletores.some(([parte]) => parte?.startsWith(':root')))
      .flatMap(({ valores }) => valores),
  )
  const tokens: Token[] = []
  if (!gerais.has('--marca') && !gerais.has('--cor-marca')) tokens.push(...botaoDe(regras, gerais, pagina))
  if (!gerais.has('--largura')) tokens.push(...caixaDe(regras, gerais, pagina))
  const novas = escrever(tokens) + tituloDe(regras, gerais, pagina)
  return (
    novas &&
    `\n/* O que os blocos acompanham deste site: a cor, o canto, a letra e até onde vai o texto. */\n${novas}`
  )
}

function escrever(tokens: readonly Token[]): string {
  const porMedia = new Map<string, Map<string, string>>()
  for (const [media, nome, valor] of tokens)
    porMedia.set(media, (porMedia.get(media) ?? new Map<string, string>()).set(nome, valor))
  return Array.from(porMedia, ([media, valores]) => {
    const linhas = Array.from(valores, ([nome, valor]) => `  ${nome}: ${valor};\n`)
    const regra = `:root {\n${linhas.join('')}}\n`
    return media ? `@media ${media} {\n${regra.replace(/^(?=.)/gm, '  ')}}\n` : regra
  }).join('')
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
        media,
        valores: nodes.flatMap(no => (no.type === 'decl' ? [[no.prop, no.value.trim()]] : [])),
      })
    })
  return regras
}

function regrasPara({ localName, atributos }: ElementoDaPagina, regras: readonly Regra[]): Regra[] {
  const { id, class: classes = '' } = atributos
  const partes = new Set([localName, `#${id}`, ...classes.split(/\s+/).map(classe => `.${classe}`)])
  return regras.filter(({ seletores }) =>
    seletores.some(seletor => seletor.every(parte => partes.has(parte))),
  )
}

/** Variables may stand for others. */
function resolver(valor: string, valores: Valores): string {
  let lido = valor
  for (let vez = 0; vez < 3; vez++)
    lido = lido.replace(
      /var\((--[\w-]+)(?:,\s*([^()]*))?\)/g,
      (tudo, nome, senao) => valores.get(nome) ?? senao ?? tudo,
    )
  return lido
}

const TOKEN_DE_COR =
  /^--(?:\w+-)?(?:(?:cor|color)-)?(?:primary|primaria|principal|brand|accent|destaque)(?:-color)?$/

/** The colour is named as such, or else the one that the page's buttons are filled with, or its links written in. */
function botaoDe(regras: readonly Regra[], gerais: Valores, pagina: ElementoDaPagina): Token[] {
  const links = todosEm([pagina])
    .filter(({ localName }) => /^(a|button)$/.test(localName))
    .map(link => {
      const valores = new Map([...gerais, ...regrasPara(link, regras).flatMap(({ valores }) => valores)])
      const ler = (prop: string) => resolver(valores.get(prop) ?? '', valores)
      return {
        fundo: ler('background-color') || ler('background'),
        letra: ler('color'),
        canto: ler('border-radius'),
      }
    })
  const botoes = links.filter(({ fundo }) => extremos(fundo))
  const cores = [
    ...[...gerais.keys()].filter(nome => TOKEN_DE_COR.test(nome)).map(nome => `var(${nome})`),
    ...botoes.map(({ fundo }) => fundo),
    ...links.map(({ letra }) => letra),
  ].flatMap(cor => {
    const [maior, menor] = extremos(resolver(cor, gerais)) ?? []
    return maior === undefined || menor === undefined ? [] : [{ cor, maior, menor }]
  })
  // A site without any colour is known by its black.
  const achada =
    cores.find(({ maior, menor }) => maior - menor > 0.14) ?? cores.find(({ maior }) => maior < 0.4)
  const tokens: Token[] = achada ? [['', '--cor-marca', achada.cor]] : []
  const canto = botoes[0] && (botoes[0].canto || '0px')
  if (canto && /^(0|[\d.]+px|0?\.\d+rem)$/.test(canto))
    tokens.push(['', '--raio', canto === '0' ? '0px' : canto])
  return tokens
}

/** The strongest and the weakest of a colour's red, green and blue, from 0 to 1: the further apart, the more colour. */
function extremos(cor: string): [number, number] | undefined {
  const [, hex] = /^#([\da-f]{3}|[\da-f]{6})$/i.exec(cor) ?? []
  const canais = hex
    ?.match(hex.length === 3 ? /./g : /../g)
    ?.map(canal => Number.parseInt(canal.padStart(2, canal), 16))
  const [, tipo, partes = ''] = /^(rgb|hsl)a?\((.+)\)$/.exec(cor) ?? []
  const [um, dois, tres, opaca = 1] = canais ?? partes.match(/[\d.]+/g)?.map(Number) ?? []
  if (um === undefined || dois === undefined || tres === undefined || opaca < 1) return undefined
  if (tipo !== 'hsl') return [Math.max(um, dois, tres) / 255, Math.min(um, dois, tres) / 255]
  const luz = tres / 100
  const desvio = (dois / 100) * Math.min(luz, 1 - luz)
  return [luz + desvio, luz - desvio]
}

/** The box that holds the text of the site's sections in the middle of a wide window. */
function caixaDe(regras: readonly Regra[], gerais: Valores, pagina: ElementoDaPagina): Token[] {
  const secoes = secoesDe(pagina).filter(({ localName }) => !/^(header|nav|footer)$/.test(localName))
  for (const no of todosEm(secoes).slice(0, MAX_CAIXAS)) {
    const dele = regrasPara(no, regras)
    const valores = dele.flatMap(({ valores }) => valores)
    if (!valores.some(([prop, valor]) => prop.startsWith('margin') && /\bauto\b/.test(valor))) continue
    const locais = new Map([...gerais, ...valores])
    const tokens = dele.flatMap(({ media, valores }) =>
      valores.flatMap(([prop, valor]): Token[] => {
        const [cima = '', lado = cima, , outroLado = lado] = list.space(resolver(valor, locais))
        if (prop === 'max-width') return /^[\d.]+(px|rem)$/.test(cima) ? [[media, '--largura', cima]] : []
        if (prop === 'padding') return [[media, '--recuo', outroLado]]
        return /^padding-(left|inline(-start)?)$/.test(prop) ? [[media, '--recuo', cima]] : []
      }),
    )
    if (tokens.some(([, nome]) => nome === '--largura')) return [['', '--recuo', '0px'], ...tokens]
  }
  return []
}

/** Where classes give each title its letters, those of the blocks would have none. */
function tituloDe(regras: readonly Regra[], gerais: Valores, pagina: ElementoDaPagina): string {
  const titulo = todosEm([pagina]).find(({ localName, atributos }) => localName === 'h2' && atributos.class)
  const dasClasses = titulo ? regrasPara({ ...titulo, localName: '' }, regras) : []
  const valores = new Map([...gerais, ...dasClasses.flatMap(({ valores }) => valores)])
  const linhas = ['font-family', 'font-weight'].flatMap(prop => {
    const valor = valores.get(prop)
    return valor ? [`  ${prop}: ${resolver(valor, valores)};\n`] : []
  })
  return linhas.length ? `[class*="bloco-"] > :is(h1, h2) {\n${linhas.join('')}}\n` : ''
}
