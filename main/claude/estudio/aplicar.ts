import { readFile } from 'node:fs/promises'
import { extname } from 'node:path'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { textoDaPagina } from '../../base/disco/codificacao'
import { containPath } from '../../base/security/paths'
import { gravar } from '../../site/editor/arquivoDaPagina'
import { comTitulo, tituloDe } from '../../site/projetos/titulo'

/** Writes a study over a page of the site, or as a new one. To be called in a change by hand. */
export async function aplicar(
  realRoot: string,
  html: string,
  pagina: string,
): Promise<Resultado<{ pagina: string }>> {
  if (!/^\.html?$/i.test(extname(pagina))) return recusa('página do site termina em .html')
  const lugar = await containPath({ realRoot, candidate: pagina, intent: 'write' })
  if (!lugar.ok) return recusa(`contenção negou: ${lugar.reason}`)
  // A study's title names its idea. The page keeps its own, by which browsers and search engines know it.
  const titulo = lugar.existed ? tituloDe(textoDaPagina(await readFile(lugar.canonical))) : ''
  await gravar(realRoot, pagina, titulo ? comTitulo(html, titulo) : html)
  return { ok: true, pagina: lugar.relative }
}
