export const semAcentos = (texto: string): string => texto.normalize('NFD').replace(/\p{M}/gu, '')

/** A text as somebody types it who is in a hurry: without capitals and accents. */
export const simples = (texto: string): string => semAcentos(texto).toLowerCase()

/** A text as the name of a folder or an address: plain letters and digits, with hyphens for all else. */
export const comHifens = (texto: string): string =>
  simples(texto)
    .replace(/[^a-z\d]+/g, '-')
    .replace(/^-|-$/g, '')

/** A number that only looks like chance (FNV-1a). */
export function espalhar(texto: string): number {
  let soma = 0x811c9dc5
  for (let i = 0; i < texto.length; i++) soma = Math.imul(soma ^ texto.charCodeAt(i), 0x01000193)
  return soma >>> 0
}

/** The beginning of a text, without the half character that a cut may leave at its end. */
export const cortar = (texto: string, maximo: number): string =>
  texto.slice(0, maximo).replace(/[\ud800-\udbff]$/, '')
