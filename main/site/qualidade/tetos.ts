// How much of a page is kept: a review reads what is typical of it, not all of it.

/** Grids, and boxes. */
export const TETO_SECOES = 20
/** Pictures, and conditions of the style sheets. */
export const TETO_MIDIAS = 24
export const TETO_TEXTOS = 120
export const TETO_PALETA = 40
/** Characters of a picture's source. */
export const TETO_TRECHO = 60
/** Elements that are named as too wide. */
export const TETO_CULPADOS = 8
export const TETO_ALVOS = 24
