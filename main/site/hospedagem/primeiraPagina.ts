// Hosts show the page "index.html" to who asks for a site by its address alone. Without one, visitors would get an error, or a
// list of the site's files.
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { escapeUTF8 } from 'entities'
import { textoDaPagina } from '../../base/disco/codificacao'
import { mover } from '../../base/disco/disco'
import { tituloDe } from '../projetos/titulo'
import { PRIMEIRA_PAGINA } from './partes'

/** What hosts show as well, before or after an "index.html": that would hide it, or be hidden. */
const DO_HOST = /^index\.(?:html|php\d?|phtml|shtml|xhtml|aspx?|jsp|cgi|pl)$/

/** A page that leads to another one, in that one's language. Its own addresses would be wrong anywhere but in its folder. */
function caminhoAte(rel: string, html: string): string {
  const [, lingua = 'pt-BR'] = /<html\b[^>]*?\slang\s*=\s*["']?([\w-]+)/i.exec(html) ?? []
  const endereco = rel.split('/').map(encodeURIComponent).join('/')
  const titulo = escapeUTF8(tituloDe(html) || rel)
  return `<!doctype html>
<html lang="${lingua}">
<meta charset="utf-8">
<title>${titulo}</title>
<link rel="canonical" href="${endereco}">
<meta http-equiv="refresh" content="0; url=${endereco}">
<a href="${endereco}">${titulo}</a>
`
}

/**
 * Gives the site in `dir` a first page that hosts find, unless it has one: the first of `entradas` that it has, or else the
 * one that the preview shows. Answers all of the site's files.
 */
export async function comPrimeiraPagina(
  dir: string,
  arquivos: readonly string[],
  entradas: readonly (string | undefined)[],
): Promise<readonly string[]> {
  if (arquivos.some(rel => DO_HOST.test(rel))) return arquivos
  const soltas = arquivos.filter(rel => /^[^/]+\.html?$/i.test(rel)).sort()
  const pagina = [...entradas, ...soltas].find(rel => rel && arquivos.includes(rel))
  if (!pagina) return arquivos
  const bytes = await readFile(join(dir, pagina))
  const primeira = join(dir, PRIMEIRA_PAGINA)
  if (pagina.includes('/')) {
    await writeFile(primeira, caminhoAte(pagina, textoDaPagina(bytes)))
  } else {
    // Moved and written again, as on some disks "Index.html" would stay the name of both.
    await mover(join(dir, pagina), primeira)
    await writeFile(join(dir, pagina), bytes)
  }
  return [...arquivos, PRIMEIRA_PAGINA]
}
