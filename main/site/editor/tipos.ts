// Which kind of element each tag is to the person, for the editor's two lists of them.
import type { NoDoArquivo } from '../../../shared/registros/editor'
import { tipoDe } from '../../../shared/secoes'

/** They hold other elements, and mostly say nothing themselves. */
export const GRUPOS: ReadonlySet<string> = new Set([
  ...['div', 'section', 'article', 'aside', 'header', 'footer', 'nav', 'form'],
])

/** Parts of a larger whole, as of a list or a table. */
export const PARTES: ReadonlyMap<string, NoDoArquivo['tipo']> = new Map([
  ...['li', 'td', 'th'].map(tag => [tag, 'texto'] as const),
  ...['main', 'label', 'fieldset', 'table', 'tbody', 'tr'].map(tag => [tag, 'container'] as const),
])

const TEXTOS = new Set(['blockquote', 'small', 'strong', 'em'])

export function tipoDoNo(tag: string): NoDoArquivo['tipo'] {
  const tipo = tipoDe(tag)
  if (tipo !== 'outro') return tipo
  if (TEXTOS.has(tag)) return 'texto'
  if (tag === 'dl') return 'lista'
  return GRUPOS.has(tag) ? 'container' : (PARTES.get(tag) ?? 'outro')
}
