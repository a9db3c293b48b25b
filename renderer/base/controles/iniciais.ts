/** Letters that are one character each, accents included. */
const SO_LETRAS = /^[ -\u02ff]*$/

/**
 * What a person takes for one character, a flag say, may be several for the machine. Who can tell them apart is slow to make,
 * and the first screen seldom needs it.
 */
const separar = (texto: string): string[] =>
  SO_LETRAS.test(texto)
    ? [...texto]
    : Array.from(new Intl.Segmenter('pt-BR').segment(texto), letra => letra.segment)

/** The first characters of a name, as on the door of a site without a logo. */
export const iniciais = (nome: string, quantas = 2) =>
  separar(nome.trim()).slice(0, quantas).join('').toUpperCase()
