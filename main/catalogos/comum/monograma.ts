import type { Monograma } from '../../../shared/registros/catalogo'

/** Stands in for a logo: two letters of the name, and a hue that follows from it. */
export function monograma(nome: string): Monograma {
  const semNamespace = nome.replace(/^[a-z]+\.[a-z\d.-]+\//i, '')
  const [primeira = '', segunda] = semNamespace
    .replace(/[^a-z\d\s-]/gi, ' ')
    .split(/[\s-]+/)
    .filter(Boolean)
  const letras = segunda ? primeira.charAt(0) + segunda.charAt(0) : primeira.slice(0, 2) || nome.slice(0, 2)
  let matiz = 0
  for (const letra of nome) matiz = (matiz * 31 + letra.charCodeAt(0)) % 360
  return { letras: letras.toUpperCase() || '·', matiz }
}
