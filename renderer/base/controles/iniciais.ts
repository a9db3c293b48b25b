// What a person takes for one character, an accented letter or a flag say, may be several for the machine.
const letras = new Intl.Segmenter('pt-BR')

/** The first characters of a name, as on the door of a site without a logo. */
export const iniciais = (nome: string, quantas = 2) =>
  Array.from(letras.segment(nome.trim()), letra => letra.segment)
    .slice(0, quantas)
    .join('')
    .toUpperCase()
