// Which selectors of a site's sheets are about a section, and how they find the same elements of it in another site.
import type { ElementoDaPagina } from '../../site/editor/leitura'
import { MARCA } from '../../site/editor/marcas'

/** A class, an id or a mark of the editor. */
const NOME = new RegExp(`[.#](?:\\\\.|[-\\w\\u0080-\\uffff])+|\\[${MARCA}="[^"]*"\\]`, 'g')

/**
 * Parts of a selector that name nothing in the section: what stands in `:not()`, and attributes other than
 * the editor's mark.
 */
const ALHEIOS = new RegExp(`:not\\([^()]*\\)|\\[(?!${MARCA})[^\\]]*\\]`, 'g')

/** What stands in brackets may be one of several choices. */
const ESCOLHAS = /\((?:[^()]|\([^()]*\))*\)/g

/** The elements that a selector goes through, and what stands between each two. */
const PASSOS = /(?:\((?:[^()]|\([^()]*\))*\)|\[[^\]]*\]|\\.|[^\s>+~([\\])+|[\s>+~]+/g

/** The classes, ids and marks that a selector asks for. */
const nomesEm = (seletor: string): string[] =>
  Array.from(seletor.replace(ALHEIOS, '').matchAll(NOME), ([nome]) => nome.replace(/\\(.)/g, '$1'))

/** The kinds of element that a selector's step is for; "*" is any. */
function tagsEm(passo: string): string[] {
  const [, lista, uma = ''] = /^(?::(?:is|where)\(([\w\s,]+)\)|([\w-]+))/.exec(passo) ?? []
  if (lista ?? uma) return (lista ?? uma).toLowerCase().split(/[\s,]+/)
  return /^(?:\*|::?(?:before|after)$)/.test(passo) ? ['*'] : []
}

/** What selectors can call some elements by. */
export interface Nomes {
  nomes: ReadonlySet<string>
  tags: ReadonlySet<string>
}

export const nomesDe = (nos: readonly ElementoDaPagina[]): Nomes => ({
  nomes: new Set(
    nos.flatMap(({ classes, atributos: { id, [MARCA]: marca } }) => [
      ...classes.map(classe => `.${classe}`),
      `#${id}`,
      `[${MARCA}="${marca}"]`,
    ]),
  ),
  tags: new Set(['*', ...nos.map(({ localName }) => localName)]),
})

/** Whether a step of a selector may mean one of these elements. One of its names is enough, as a script may add others. */
function ehUmDeles(passo: string, { nomes, tags }: Nomes): boolean {
  const seus = nomesEm(passo.replace(ESCOLHAS, ''))
  return seus.length ? seus.some(nome => nomes.has(nome)) : tagsEm(passo).some(tag => tags.has(tag))
}

/**
 * A selector as it finds the same elements of the section in another site, or null if it isn't about any. What stood around
 * the section is missing there, so any element will do in its place. `porNome` is false where only kinds of element are
 * asked for.
 */
export function levarSeletor(
  seletor: string,
  dela: Nomes,
  emVolta: Nomes,
): { seletor: string; porNome: boolean } | null {
  const passos = seletor.match(PASSOS) ?? []
  const ultimo = passos.length - 1
  let daqui = 0
  while (daqui < ultimo && !ehUmDeles(passos[daqui]!, dela) && ehUmDeles(passos[daqui]!, emVolta)) daqui += 2
  const seus = passos.slice(daqui).filter((_, i) => i % 2 === 0)
  const porNome = seus.flatMap(nomesEm).some(nome => dela.nomes.has(nome))
  const vale = (passo: string) =>
    ehUmDeles(passo, dela) || (porNome && !nomesEm(passo.replace(ESCOLHAS, '')).length)
  if (!seus.every(vale)) return null
  const fora = passos
    .slice(0, daqui)
    .map((passo, i) => (i % 2 || passo === 'body' ? passo : `:is(${passo}, *)`))
  return { seletor: [...fora, ...passos.slice(daqui)].join(''), porNome }
}

/** Whether a selector finds the element that these names are of, wherever that stands. */
export const ehSoDele = (seletor: string, { nomes, tags }: Nomes): boolean =>
  !/[\s>+~:*[]/.test(seletor) &&
  nomesEm(seletor).every(nome => nomes.has(nome)) &&
  tagsEm(seletor).every(tag => tags.has(tag))
