// The marks by which the editor's sheet finds single elements. What is copied, be it an element or a whole page, takes its
// marks along and so looks the same, until one of the twins gets another look: that one needs a mark of its own.
import { readFile, stat } from 'node:fs/promises'
import { join } from 'node:path'
import type { EnderecoDoNo } from '../../../shared/registros/editor'
import { acharHtml } from '../projetos/paginas'
import type { Retrato } from './arquivoDaPagina'
import { livre } from './atributos'
import type { ElementoDaPagina } from './leitura'

export const MARCA = 'data-mivo'

/** The marks in a text. What only looks like one is taken for one, too: it costs nothing but a number. */
const marcasEm = (texto: string): string[] =>
  Array.from(texto.matchAll(/data-mivo=["']?([^"'\s\]>]+)/g), ([, marca]) => marca!)

/** The mark that an element has, if no other one has it as well, or a new one. `folha` is the text of the editor's sheet. */
export async function marcaPara(
  realRoot: string,
  { pagina, html }: Retrato,
  { secao, caminho }: EnderecoDoNo,
  { tag, atributos: { [MARCA]: atual = '' } }: ElementoDaPagina,
  folha: string,
): Promise<string> {
  const usadas = new Set(marcasEm(html.slice(0, tag?.inicio) + html.slice(tag?.fim)))
  for (const marca of await marcasDeOutras(realRoot, pagina)) usadas.add(marca)
  if (/^[\w-]+$/.test(atual) && !usadas.has(atual)) return atual

  for (const marca of marcasEm(folha)) usadas.add(marca)
  return livre(`s${secao}-${caminho.join('-')}`, marca => usadas.has(marca))
}

/**
 * The marks in each page of the site, by its path. A site may have hundreds of pages, and each movement of a slider asks
 * for their marks: only pages that have changed are read again.
 */
let lidas = new Map<string, { versao: string; marcas: string[] }>()

async function marcasDeOutras(realRoot: string, pagina: string): Promise<string[]> {
  const agora: typeof lidas = new Map()
  for (const rel of await acharHtml(realRoot, Number.POSITIVE_INFINITY)) {
    const lugar = join(realRoot, rel)
    const info = rel === pagina ? null : await stat(lugar).catch(() => null)
    if (!info) continue
    const versao = `${info.size}-${info.mtimeMs}`
    const lida = lidas.get(lugar)
    if (lida?.versao === versao) agora.set(lugar, lida)
    else agora.set(lugar, { versao, marcas: marcasEm(await readFile(lugar, 'latin1')) })
  }
  lidas = agora
  return Array.from(agora.values(), ({ marcas }) => marcas).flat()
}
