// Cleans the styles of a stranger's piece, which may end up in a client's site: they may ask no other host
// for anything, and leave nothing open for what follows them. They are gone through token by token, as
// browsers do it. Each token stays whole or is replaced by a harmless one, so that the ends around a gap
// never join to something new.

const BRANCO = /[ \t\n]*/.source
const COMENTARIO = /\/\*.*?(?:\*\/|$)/.source
const TEXTO = /"(?:\\.|[^"\\\n])*"?|'(?:\\.|[^'\\\n])*'?/.source
const LETRA = /[-\w\u0080-\uffff]|\\(?:[\da-f]{1,6}[ \t\n]?|[^\n\da-f])/.source

const TOKEN = new RegExp(
  [
    COMENTARIO,
    TEXTO,
    // A semicolon may also stand inside the address, as in those of fonts.
    `@import(?!${LETRA})(?:${TEXTO}|url\\([^)"']*|[^;{}"'])*;?`,
    `url\\((?:${BRANCO}(?<texto>${TEXTO})${BRANCO}|(?!${BRANCO}["'])(?<nu>(?:\\\\.|[^)\\\\])*))(?<fim>\\)?)`,
    `[#@.]?(?:${LETRA})+\\(?`,
    /[()[\]{}]/.source,
  ].join('|'),
  'gis',
)

/**
 * Functions that run something, or take addresses without `url()`. A backslash counts as well: nobody honest
 * writes a function's name in escapes. So does any name that ends in "url", which some browsers read as
 * `url()`.
 */
const FUNCAO_FORA = /\\|url\($|^(?:expression|image|src|(?:-\w+-)?image-set)\($/i

const NOMES = new Map([
  ['behavior', 'x-behavior'],
  ['-moz-binding', 'x-binding'],
])

const PARES = new Map([
  ['(', ')'],
  ['[', ']'],
  ['{', '}'],
])

const semEscapes = (css: string) =>
  css.replace(/\\(?:([\da-f]{1,6})[ \t\n]?|(.))/gis, (_, numero: string | undefined, letra: string) =>
    numero ? String.fromCodePoint(Math.min(Number.parseInt(numero, 16), 0x10ffff)) : letra,
  )

/**
 * Stands for the page of the site, to see whether an address leads away from it. No site has this scheme:
 * with that of the page, "https:a.png" would count as a file beside it.
 */
const PAGINA = 'ftp://peca.invalid/'

function ehDaPagina(endereco: string): boolean {
  if (!URL.canParse(endereco, PAGINA)) return false
  const { href } = new URL(endereco, PAGINA)
  return href.startsWith(PAGINA) || href.startsWith('data:')
}

export function limparCss(css: string): string {
  /** The closing brackets that are still missing, the innermost last. */
  const fechos: string[] = []

  function limpar(token: string, ...partes: unknown[]): string {
    const { texto, nu, fim } = partes.at(-1) as { texto?: string; nu?: string; fim?: string }
    if (fim !== undefined) {
      const endereco = texto?.slice(1, -1) ?? nu!
      return fim && ehDaPagina(semEscapes(endereco)) ? token : 'none'
    }
    if (/^["']/.test(token)) return token
    if (token.startsWith('/*')) return /^\/\*.*\*\/$/s.test(token) ? token : ' '
    if (/^@import|^@.*\\/is.test(token)) return ' '
    if (token.length > 1 && token.endsWith('(')) {
      fechos.push(')')
      return FUNCAO_FORA.test(token) ? 'nada(' : token
    }
    const par = PARES.get(token)
    if (par) fechos.push(par)
    else if (token === fechos.at(-1)) fechos.pop()
    else if (/^[)\]}]$/.test(token) && !fechos.length) return ' '
    return NOMES.get(token.toLowerCase()) ?? token
  }

  const limpo = css
    .replace(/\r\n?|\f/g, '\n')
    .replaceAll('\0', '')
    .replace(TOKEN, limpar)
    .trim()
  const fim = fechos.length ? `\n${fechos.reverse().join('')}` : ''
  return (limpo + fim).replace(/<(?=\/?style)/gi, '<\\')
}
