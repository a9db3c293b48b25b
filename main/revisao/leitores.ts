// Readers of what a reviewed page sends back. The page is a stranger: each takes one raw value and gives a clean one,
// or nothing when it can't be used. Texts end up in a request to the agent, so nothing that could pass for markup stays.
import type { Alvo, Caixa, Css, Estrutura, Grade, Imagem, Largura, Profundidade, Texto } from './tipos'

/**
 * Only `undefined` means refused. An empty text, 0 and `false` are good values, so callers compare
 * with `undefined` and don't test for truth.
 */
type Leitor<T> = (valor: unknown) => T | undefined

const TETO_TEXTO = 100
const TETO_AMOSTRA = 200

/**
 * `typeof` says 'object' for null and for arrays too, so both are ruled out by hand.
 */
export function objeto(valor: unknown): Record<string, unknown> | undefined {
  return typeof valor === 'object' && valor !== null && !Array.isArray(valor)
    ? (valor as Record<string, unknown>)
    : undefined
}

/**
 * Refuses NaN, infinities, negatives and numbers sent as text, but lowers what is too large to
 * `teto`. Two decimals stay: 4.567 becomes 4.57.
 */
function numeroExato(valor: unknown, teto: number): number | undefined {
  if (typeof valor !== 'number' || !Number.isFinite(valor) || valor < 0) return undefined
  return Math.min(Math.round(valor * 100) / 100, teto)
}

/**
 * The fraction is cut after the rounding to two decimals, so 2.99 gives 2 but 2.999 gives 3.
 */
export function inteiroExato(valor: unknown, teto: number): number | undefined {
  const numero = numeroExato(valor, teto)
  return numero === undefined ? undefined : Math.trunc(numero)
}

const booleanoExato: Leitor<boolean> = valor => (typeof valor === 'boolean' ? valor : undefined)

/**
 * Never refuses: what isn't a text becomes an empty one. Control characters turn into spaces
 * first, so words on two lines don't run together. Spaces are joined after the marks are gone,
 * because 'a * b' leaves two in a row, and the cut comes after the trim so that `tamanho` counts
 * what is kept.
 */
export function limpar(valor: unknown, tamanho = TETO_TEXTO): string {
  if (typeof valor !== 'string') return ''
  return (
    valor
      .replace(/[\u0000-\u001f\u007f-\u009f]+/g, ' ')
      .replace(/[`#*~<>[\]]/g, '')
      .replace(/\s+/g, ' ')
      .trim()
      .slice(0, tamanho)
      // The cut may have gone through a character of two units.
      .replace(/[\ud800-\udbff]$/, '')
  )
}

/**
 * Takes six hex digits and nothing else: ' #FFAA00 ' gives '#ffaa00', while '#fff' gives an empty
 * text, which doesn't refuse the record.
 */
function cor(valor: unknown): string {
  const texto = typeof valor === 'string' ? valor.trim().toLowerCase() : ''
  return /^#[\da-f]{6}$/.test(texto) ? texto : ''
}

/**
 * Cut before reading, so a huge array costs no more than `teto` reads. An entry that its reader
 * refuses is dropped alone; only a value that isn't an array refuses the whole list.
 */
export function lista<T>(valor: unknown, teto: number, leitor: Leitor<T>): T[] | undefined {
  if (!Array.isArray(valor)) return undefined
  return valor
    .slice(0, teto)
    .map(entrada => leitor(entrada))
    .filter(lida => lida !== undefined)
}

/**
 * Keeps the order of first appearance and passes a refused list on as refused.
 */
const semRepetir = (valores: readonly string[] | undefined) =>
  valores && [...new Set(valores.filter(valor => valor !== ''))]

const textos = (valor: unknown, teto: number, tamanho = TETO_TEXTO) =>
  semRepetir(lista(valor, teto, entrada => limpar(entrada, tamanho)))

/** Each field by its reader; the record is refused when one of them refuses. */
function registro<T extends object>(valor: unknown, campos: { [K in keyof T]: Leitor<T[K]> }): T | undefined {
  // The result is built from the names in `campos`, so whatever else the page sent is left behind.
  const cru = objeto(valor)
  if (!cru) return undefined
  const lido: Record<string, unknown> = {}
  for (const [nome, leitor] of Object.entries<Leitor<unknown>>(campos)) {
    lido[nome] = leitor(cru[nome])
    if (lido[nome] === undefined) return undefined
  }
  return lido as T
}

const numero = (teto: number) => (valor: unknown) => numeroExato(valor, teto)
const inteiro = (teto: number) => (valor: unknown) => inteiroExato(valor, teto)
const texto = (tamanho?: number) => (valor: unknown) => limpar(valor, tamanho)
/**
 * Turns a refusal into 0, so that a missing number doesn't cost the whole record.
 */
const ouZero =
  (leitor: Leitor<number>): Leitor<number> =>
  valor =>
    leitor(valor) ?? 0

/** The width of a window that exists. */
export const lerLarguraJanela: Leitor<number> = valor => numeroExato(valor, 10_000) || undefined

export const lerEstrutura: Leitor<Estrutura> = valor =>
  registro<Estrutura>(valor, {
    header: inteiro(50),
    nav: inteiro(50),
    main: inteiro(50),
    footer: inteiro(50),
    h1: inteiro(200),
    secoes: inteiro(200),
    niveisPulados: inteiro(200),
    viewport: booleanoExato,
    lang: texto(12),
  })

export const lerGrade: Leitor<Grade> = valor =>
  registro<Grade>(valor, {
    seletor: texto(),
    colunas: inteiro(60),
    itens: inteiro(2_000),
    spansExtras: inteiro(2_000),
    fioDeCabelo: booleanoExato,
    // Anything but `true` counts as false, so a grid without this field is still accepted, unlike
    // one without `fioDeCabelo`.
    autoAjuste: entrada => entrada === true,
  })

export const lerCaixa: Leitor<Caixa> = valor =>
  registro<Caixa>(valor, {
    seletor: texto(),
    largura: numero(20_000),
    altura: numero(20_000),
    fundo: cor,
    filhosVisiveis: inteiro(2_000),
    caracteres: inteiro(100_000),
    temSujeito: booleanoExato,
    maiorTexto: ouZero(numero(400)),
    alturaOcupada: ouZero(numero(20_000)),
  })

export const lerImagem: Leitor<Imagem> = valor =>
  registro<Imagem>(valor, {
    seletor: texto(),
    src: texto(120),
    temAlt: booleanoExato,
    carregou: booleanoExato,
  })

/**
 * 21 is the contrast of black on white, the highest there is.
 */
export const lerTexto: Leitor<Texto> = valor =>
  registro<Texto>(valor, {
    seletor: texto(),
    razao: numero(21),
    tamanho: numero(400),
    negrito: booleanoExato,
  })

const lerAlvo: Leitor<Alvo> = valor =>
  registro<Alvo>(valor, {
    seletor: texto(),
    largura: numero(10_000),
    altura: numero(10_000),
    noMeioDoTexto: booleanoExato,
  })

export const lerCss: Leitor<Css> = valor =>
  registro<Css>(valor, {
    regras: inteiro(100_000),
    ilegiveis: ouZero(inteiro(1_000)),
    // A width of 0 is dropped like an unreadable one, because `||` turns it into `undefined`.
    mediaQueries: entrada => lista(entrada, 40, medida => numeroExato(medida, 10_000) || undefined),
    autoFit: inteiro(10_000),
    clamp: inteiro(10_000),
    transitionAll: inteiro(10_000),
    outlineNone: inteiro(10_000),
    focoVisivel: inteiro(10_000),
    cemVw: inteiro(10_000),
    textoComGradiente: inteiro(10_000),
    // `cor` gives an empty text for what it can't read, and `semRepetir` takes those out. The
    // limit of 40 applies before that, so fewer may remain.
    cores: entrada => semRepetir(lista(entrada, 40, cor)),
    // Lower case can make two names equal, such as 'Inter' and 'inter', so repeats are removed
    // once more.
    fontes: entrada => semRepetir(textos(entrada, 12, 40)?.map(fonte => fonte.toLowerCase())),
  })

export const lerMovel: Leitor<Largura> = valor =>
  registro<Largura>(valor, {
    larguraJanela: lerLarguraJanela,
    scrollWidth: numero(1_000_000),
    vazamentos: entrada => textos(entrada, 20),
    // A target that can't be read is left out without refusing the phone's record.
    alvos: entrada => lista(entrada, TETO_AMOSTRA, lerAlvo),
  })

/**
 * Never refuses, unlike the readers built on `registro`: a value that isn't an object gives four
 * zeros, and a bad field gives 0 without touching the others.
 */
export const lerProfundidade = (valor: unknown): Profundidade => {
  const { sombras, blur, camadasZ, fotos } = objeto(valor) ?? {}
  return {
    sombras: inteiroExato(sombras, 5_000) ?? 0,
    blur: inteiroExato(blur, 5_000) ?? 0,
    camadasZ: inteiroExato(camadasZ, 200) ?? 0,
    fotos: inteiroExato(fotos, 5_000) ?? 0,
  }
}
