// An element's attributes, and how other values get in their place.
import type { ElementoDaPagina } from './leitura'
import type { Troca } from './trocas'

/** The attributes of links and pictures that a person may change. */
export const DE_LINKS_E_IMAGENS: ReadonlySet<string> = new Set([
  ...['href', 'src', 'alt', 'title', 'target', 'rel', 'srcset', 'sizes'],
])

/** All attributes that a person may change. */
export const EDITAVEIS: ReadonlySet<string> = new Set([
  ...DE_LINKS_E_IMAGENS,
  ...['width', 'height', 'loading', 'download', 'id', 'class', 'aria-label'],
  ...['placeholder', 'type', 'name', 'value'],
])

/** Whether the value is an address that would run code. Browsers ignore blanks and control characters in its scheme. */
export const ehProibido = (atributo: string, valor: string): boolean =>
  ['href', 'src'].includes(atributo) &&
  /^(?:javascript|data|vbscript):/i.test(valor.replace(/[\s\0-\x20]/g, ''))

/** The first of "a", "a-2", "a-3" and so on that isn't taken. */
export function livre(nome: string, tomado: (nome: string) => boolean): string {
  let este = nome
  for (let n = 2; tomado(este); n++) este = `${nome}-${n}`
  return este
}

export const emAspas = (valor: string): string =>
  `"${valor.replaceAll('&', '&amp;').replaceAll('"', '&quot;')}"`

/** What has to be replaced in an element's tag for the attribute to have that value, or to go when the value is blank. */
export function trocarAtributo(
  html: string,
  { localName, tag, atributos }: ElementoDaPagina,
  nome: string,
  valor: string,
): Troca | null {
  if (!tag) return null
  const lugar = tag.atributos[nome]
  if (valor.trim()) {
    if (valor === atributos[nome]) return null
    const texto = `${nome}=${emAspas(valor)}`
    if (lugar) return { ...lugar, texto }
    // Behind the last attribute, as a "/" at the end of the tag may belong to its value.
    const fins = Object.values(tag.atributos).map(({ fim }) => fim)
    const fim = Math.max(tag.inicio + 1 + localName.length, ...fins)
    return { inicio: fim, fim, texto: ` ${texto}` }
  }
  if (!lugar) return null
  // It goes with the white space before it, unless what follows needs some: a "/" could join the value before.
  const inicio = html.slice(tag.inicio, lugar.inicio).trimEnd().length + tag.inicio
  return { inicio, fim: lugar.fim, texto: /[\s>]/.test(html[lugar.fim]!) ? '' : ' ' }
}
