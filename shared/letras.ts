/** As somebody types who is in a hurry: without capitals and accents. */
export const simples = (texto: string): string => texto.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase()

/** As the name of a folder or an address: plain letters and digits, with hyphens for all else. */
export const comHifens = (texto: string): string =>
  simples(texto)
    .replace(/[^a-z\d]+/g, '-')
    .replace(/^-|-$/g, '')
