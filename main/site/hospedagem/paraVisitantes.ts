// Finished pages are sent to a host as they are, but not all that lies beside them is for the world: a contract may, a list of
// passwords, or the photographs as they came out of the camera, with the place where they were taken.
import { basename, join } from 'node:path'
import { arquivosEm } from '../../base/disco/arvore'
import { ehLicenca } from '../../base/pacotes/admissao'
import { NAO_PUBLICAR } from '../projetos/pastas'
import { citados, lerNomes } from './citados'

const NUNCA = [...NAO_PUBLICAR, 'node_modules', 'package.json', 'package-lock.json']
const OCULTOS_QUE_VAO = ['.htaccess', '.well-known']

/** What pages are made of, and often find under a name that they put together. All else goes only if something names it. */
const DE_PAGINA = /\.(?:html?|css|m?js|woff2?|ttf|otf|eot|wasm|webmanifest)$/i
/** What hosts, browsers and search engines look for by its name, and may name more. */
const PROCURADOS =
  /^(?:index\.(?:php\d?|phtml|shtml)|favicon\.\w+|apple-touch-icon[\w-]*\.png|(?:sitemap[\w-]*|browserconfig|feed|rss|atom)\.xml)$/
/** The same, for what at most names what nobody is to see. */
const AVISOS = [
  'robots.txt',
  'ads.txt',
  'humans.txt',
  'CNAME',
  '_headers',
  '_redirects',
  'CREDITO.md',
  'CREDITOS.md',
]

/** A script of the person's tools, such as the one that sends the site to its host, runs in no browser. */
const FERRAMENTA =
  /\b(?:require\s*\(|from|import)\s*["'](?:node:[\w/]+|fs|path|os|child_process|gulp|grunt)["']|\bgrunt\.(?:initConfig|registerTask)\b|\bprocess\.argv\b/

const oculto = (rel: string) =>
  rel.split('/').some(parte => parte.startsWith('.') && !OCULTOS_QUE_VAO.includes(parte))

const sempreVai = (rel: string) =>
  AVISOS.includes(basename(rel)) || ehLicenca(basename(rel)) || rel.startsWith('.')

const ehFerramenta = async (arquivo: string) =>
  /\.m?js$/i.test(arquivo) && FERRAMENTA.test(await lerNomes(arquivo))

/** What Next leaves beside the pages that it exports. Their links ask for it by names that they put together. */
const textosDeNext = (arquivos: readonly string[]): ReadonlySet<string> =>
  new Set([
    ...arquivos.filter(rel => /^_.*\.txt$/.test(basename(rel))),
    ...arquivos.filter(rel => rel.endsWith('.html')).map(rel => rel.replace(/html$/, 'txt')),
  ])

export interface Separados {
  /** What visitors may have. */
  vao: string[]
  /** What nothing names. */
  ficam: string[]
  /** What a page's program needs and the host would show to whoever asks for it, with the passwords in it. */
  expostos: string[]
}

/** Tells the files of a site of finished pages apart. */
export async function paraVisitantes(raiz: string): Promise<Separados> {
  const todos = await arquivosEm(raiz, NUNCA)
  const visiveis = todos.filter(rel => !rel.startsWith('deploy/') && !oculto(rel))
  const deNext = visiveis.some(rel => rel.startsWith('_next/')) ? textosDeNext(visiveis) : null
  const paginas: string[] = []
  const outros: string[] = []
  for (const rel of visiveis.filter(rel => !sempreVai(rel))) {
    const deSi = DE_PAGINA.test(rel) || PROCURADOS.test(basename(rel)) || deNext?.has(rel)
    ;(deSi && !(await ehFerramenta(join(raiz, rel))) ? paginas : outros).push(rel)
  }
  const comElas = await citados(raiz, paginas, outros)
  const ficam = new Set(outros.filter(rel => !comElas.has(rel)))
  const expostos: string[] = []
  for (const rel of comElas)
    if (/\.inc$/i.test(rel) && (await lerNomes(join(raiz, rel))).includes('<?')) expostos.push(rel)
  return { vao: visiveis.filter(rel => !ficam.has(rel)), ficam: [...ficam], expostos }
}
