// Finished pages are sent to a host as they are, but not all that lies beside them is for the world: a contract may, or a
// list of passwords.
import { readFile } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { arquivosEm } from '../../base/disco/arvore'
import { ehLicenca } from '../../base/pacotes/admissao'
import { NAO_PUBLICAR } from '../projetos/pastas'

const NUNCA = [...NAO_PUBLICAR, 'node_modules', 'package.json', 'package-lock.json']
const OCULTOS_QUE_VAO = ['.htaccess', '.well-known']

/** What pages are made of. */
const DE_PAGINA =
  /\.(?:html?|css|m?js|svg|png|jpe?g|gif|webp|avif|ico|woff2?|ttf|otf|eot|mp4|webm|ogg|mp3|wasm|webmanifest|xml)$/i
/** What hosts, browsers and search engines look for by its name. */
const CONHECIDOS = ['robots.txt', 'ads.txt', 'humans.txt', 'CNAME', '_headers', '_redirects', 'CREDITOS.md']
/** What may name other files. */
const LEVA_A_OUTROS = /\.(?:html?|css|m?js)$/i

const oculto = (rel: string) =>
  rel.split('/').some(parte => parte.startsWith('.') && !OCULTOS_QUE_VAO.includes(parte))

/** Which other files go along: those that a page, a style sheet or a script names, such as a menu to print. */
async function citados(
  raiz: string,
  arquivos: readonly string[],
  resto: readonly string[],
): Promise<string[]> {
  const faltam = new Set(resto)
  for (const rel of arquivos.filter(rel => LEVA_A_OUTROS.test(rel))) {
    if (!faltam.size) break
    const texto = await readFile(join(raiz, rel), 'utf8')
    for (const outro of faltam) {
      const nome = basename(outro)
      if (texto.includes(nome) || texto.includes(encodeURI(nome))) faltam.delete(outro)
    }
  }
  return resto.filter(rel => !faltam.has(rel))
}

const sempreVai = (rel: string) => {
  const nome = basename(rel)
  return DE_PAGINA.test(nome) || CONHECIDOS.includes(nome) || ehLicenca(nome) || rel.startsWith('.')
}

/** The files of a site of finished pages that visitors may have. */
export async function paraVisitantes(raiz: string): Promise<string[]> {
  const todos = await arquivosEm(raiz, NUNCA)
  const visiveis = todos.filter(rel => !rel.startsWith('deploy/') && !oculto(rel))
  const certos = visiveis.filter(sempreVai)
  const outros = visiveis.filter(rel => !sempreVai(rel))
  return [...certos, ...(await citados(raiz, certos, outros))]
}
