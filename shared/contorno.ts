const MAX_TEXTO = 60

/** What an element is known by beside its names: how its own text begins, or the picture that it shows. */
export const comecoDoTexto = (textos: readonly string[], src: string | null | undefined): string =>
  (textos.join('').trim() || src || '').replace(/\s+/g, ' ').slice(0, MAX_TEXTO)
