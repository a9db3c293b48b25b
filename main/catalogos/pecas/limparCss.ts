// The styles of a stranger's piece, which may end up in a client's site: there they ask no other host for anything, and leave
// nothing open for what follows them. They are gone through as browsers do it, token by token. What stays stays whole, and what
// goes leaves something in its place: so nothing hides in what a browser reads otherwise, or comes about where two ends meet.

const BRANCO = /[ \t\n]*/.source
const COMENTARIO = /\/\*.*?(?:\*\/|$)/.source
const TEXTO = /"(?:\\.|[^"\\\n])*"?|'(?:\\.|[^'\\\n])*'?/.source
const LETRA = /[-\w\u0080-\uffff]|\\(?:[\da-f]{1,6}[ \t\n]?|[^\n\da-f])/.source

const TOKEN = new RegExp(
  [
    COMENTARIO,
    TEXTO,
    // The semicolon may be one in an address: lists of fonts have some.
    `@import(?!${LETRA})(?:${TEXTO}|url\\([^)"']*|[^;{}"'])*;?`,
    `url\\((?:${BRANCO}(?<texto>${TEXTO})${BRANCO}|(?!${BRANCO}["'])(?<nu>(?:\\\\.|[^)\\\\])*))(?<fim>\\)?)`,
    `[#@.]?(?:${LETRA})+\\(?`,
    /[()[\]{}]/.source,
  ].join('|'),
  'gis',
)

/**
 * They run something, or take addresses without `url()`. Nobody honest writes a function's name in numbers; and what only ends
 * in "url" is one in the eyes of some browsers.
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

/** Its scheme is one that no site has: whether "https:a.png" leads elsewhere depends on the page that it stands in. */
const PAGINA = 'ftp://peca.invalid/'

function ehDaPagina(endereco: string): boolean {
  if (!URL.canParse(endereco, PAGINA)) return false
  const { href } = new URL(endereco, PAGINA)
  return href.startsWith(PAGINA) || href.startsWith('data:')
}

export function limparCss(css: string): string {
  /** What is still open, by what will close it. */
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
