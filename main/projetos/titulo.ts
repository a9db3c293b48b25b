// A page's title as a person reads it. Older pages spell their accents out ("Promo&ccedil;&otilde;es").

const MAX_TITULO = 200

const ACENTOS = new Map([
  ['acute', '\u0301'],
  ['grave', '\u0300'],
  ['circ', '\u0302'],
  ['tilde', '\u0303'],
  ['uml', '\u0308'],
  ['cedil', '\u0327'],
])

const SINAIS = new Map([
  ['amp', '&'],
  ['lt', '<'],
  ['gt', '>'],
  ['quot', '"'],
  ['apos', "'"],
  ['nbsp', ' '],
  ['ndash', '–'],
  ['mdash', '—'],
  ['middot', '·'],
  ['bull', '•'],
  ['hellip', '…'],
  ['laquo', '«'],
  ['raquo', '»'],
  ['lsquo', '‘'],
  ['rsquo', '’'],
  ['ldquo', '“'],
  ['rdquo', '”'],
  ['ordf', 'ª'],
  ['ordm', 'º'],
  ['copy', '©'],
  ['reg', '®'],
  ['trade', '™'],
])

/** The text of one character reference; an unknown one stays as it is written. */
function ler(referencia: string, nome: string): string {
  if (nome.startsWith('#')) {
    const codigo = Number(nome.slice(1).replace(/^x/i, '0x'))
    return codigo <= 0x10ffff ? String.fromCodePoint(codigo) : referencia
  }
  const acento = ACENTOS.get(nome.slice(1))
  return SINAIS.get(nome) ?? (acento ? (nome.charAt(0) + acento).normalize() : referencia)
}

/** The text of the first title; empty when there is none or when it is too long to be one. */
export function tituloDe(html: string): string {
  const [, cru = ''] = /<title(?:\s[^>]*)?>([\s\S]*?)<\/title\s*>/i.exec(html) ?? []
  if (cru.length > MAX_TITULO) return ''
  return cru
    .replace(/&(#\d+|#x[\da-f]+|[a-z]+);/gi, ler)
    .replace(/\s+/g, ' ')
    .trim()
}
