// Which files of a site run on this machine. npm, the development server and the build read them when the person presses
// "rodar", some as soon as they are saved: to write one of them is to run a command. What only ends up in a page runs in
// browsers alone.
//
// A file is a program when tools look for it by its name, or when another program names it. In some sites the pages run, too.
import { readdir, readFile } from 'node:fs/promises'
import { join, posix } from 'node:path'
import { andar } from '../../base/disco/arvore'
import { dobrar } from '../../base/security/paths'
import { rodaComoPagina } from './geradores'
import {
  CONTINUA,
  carregamentos,
  ehScript,
  FOLHA_DE_ESTILO,
  lerJson,
  mencionados,
  semExtensao,
} from './mencionados'

/** What is installed, and from where. */
const INSTALADOS =
  /(?:^|\/)(?:node_modules\/.+|(?:package-lock|npm-shrinkwrap)\.json|(?:bun|yarn)\.lock|pnpm-.+\.yaml|binding\.gyp)$/
/** Commands of npm, make, git and the editor, and the options that Node takes. */
const COMANDOS = /(?:^|\/)(?:package\.json|(?:gnu)?makefile|\.(?:husky|vscode)\/.+|\.env(?:\..+)?)$/
/** Settings that tools look for in any folder, such as ".babelrc". Those left out hold data. */
const AJUSTES =
  /(?:^|\/)(?:(?:babel|postcss|vite|webpack)\.config(?:\.[^/]+)?|\.(?!(?:browserslist|htmlhint|jshint|markdownlint|nvm|prettier|stylelint)rc)\w+rc(?:\.\w+)?)$/
/** Those that they look for in a package's folder alone, such as ".eleventy.js". */
const AJUSTES_DO_PACOTE = /^(?:[^/]+\.config|\.[^/]+|gulpfile|gruntfile|gatsby-\w+)\.[cm]?[jt]s$/

const ehProcurado = (nome: string) =>
  [INSTALADOS, COMANDOS, AJUSTES, AJUSTES_DO_PACOTE].some(forma => forma.test(nome))

/** All names are as `dobrar` has them. */
interface Site {
  nomes: string[]
  /** By their folders. */
  pacotes: Map<string, Record<string, unknown>>
  ler: (nome: string) => Promise<string>
}

/** `alvo` needn't exist yet. */
async function lerSite(realRoot: string, alvo: string): Promise<Site> {
  const arquivos = new Map([[alvo, alvo]])
  for await (const { rel, tipo } of andar(realRoot, { pular: new Set(['node_modules', '.git']) }))
    if (tipo === 'arquivo') arquivos.set(dobrar(rel), rel)
  const nomes = [...arquivos.keys()]
  const ler = (nome: string) => readFile(join(realRoot, arquivos.get(nome)!), 'utf8').catch(() => '')
  const pacotes: Site['pacotes'] = new Map()
  for (const nome of nomes)
    if (posix.basename(nome) === 'package.json') pacotes.set(posix.dirname(nome), lerJson(await ler(nome)))
  return { nomes, pacotes, ler }
}

/** Finds the scripts that programs mean by a path, which may lack the ending, or by the name of a package of the site's. */
function procurar({ nomes, pacotes }: Site): (nome: string) => string[] {
  const scripts = nomes.filter(ehScript)
  const comecamPor = (inicio: string) => scripts.filter(script => script.startsWith(inicio))
  const porNome = new Map<string, string[]>()
  for (const script of scripts)
    for (const nome of new Set([semExtensao(script), semExtensao(script).replace(/\/index$/, '')]))
      porNome.set(nome, [...(porNome.get(nome) ?? []), script])
  for (const [pasta, { name }] of pacotes)
    porNome.set(dobrar(`node_modules/${name}`), comecamPor(`${pasta}/`))
  return nome =>
    nome.endsWith(CONTINUA) ? comecamPor(nome.slice(0, -1)) : (porNome.get(semExtensao(nome)) ?? [])
}

/** Whether tools begin with a script, or come to it from there. */
async function ferramentasLevamA(alvo: string, site: Site): Promise<boolean> {
  const ehComeco = (nome: string) =>
    [COMANDOS, AJUSTES, FOLHA_DE_ESTILO].some(forma => forma.test(nome)) ||
    (site.pacotes.has(posix.dirname(nome)) && AJUSTES_DO_PACOTE.test(posix.basename(nome)))
  const achar = procurar(site)
  const programas = new Set(site.nomes.filter(ehComeco))
  for (const programa of programas) {
    if (programa === alvo) return true
    for (const mencao of mencionados(programa, await site.ler(programa)))
      for (const pasta of [posix.dirname(programa), '.'])
        for (const script of achar(dobrar(posix.join(pasta, mencao)))) programas.add(script)
  }
  return false
}

/** Whether a folder has anything in it with which tools would begin, should somebody run them there. */
export const trazProgramas = async (pasta: string): Promise<boolean> =>
  (await readdir(pasta)).map(dobrar).some(ehProcurado)

/**
 * How a file would run on this machine: as a program of the site's, or as a part of its pages. Null for what only browsers
 * run. `rel` is relative to the site's folder, with "/" on every system; `texto` is what the file is to have in it.
 */
export async function comoRoda(
  realRoot: string,
  rel: string,
  texto: string,
): Promise<'programa' | 'pagina' | null> {
  const alvo = dobrar(rel)
  if (ehProcurado(alvo)) return 'programa'
  const site = await lerSite(realRoot, alvo)
  // Finished pages have no tools.
  if (!site.pacotes.size) return null
  const antes = carregamentos(alvo, await site.ler(alvo))
  if (carregamentos(alvo, texto).some(novo => !antes.includes(novo))) return 'programa'
  if (rodaComoPagina([...site.pacotes.values()], alvo, texto)) return 'pagina'
  return ehScript(alvo) && (await ferramentasLevamA(alvo, site)) ? 'programa' : null
}
