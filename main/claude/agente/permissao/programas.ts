// Which files of a site decide what runs on this machine. npm, the development server and the build read them when the
// person presses "rodar", some as soon as they are saved: to write one of them is to run a command.
import { readdir, readFile } from 'node:fs/promises'
import { join, posix } from 'node:path'
import { dobrar } from '../../../base/security/paths'

/** These count in any folder: a site may keep packages of its own in some, or all its pages in one. */
const DAS_FERRAMENTAS = [
  /(?:^|\/)node_modules\/./,
  // What is installed, from where, and by which scripts.
  /(?:^|\/)(?:package|package-lock|npm-shrinkwrap)\.json$/,
  /(?:^|\/)(?:yarn\.lock|binding\.gyp|\.npmrc)$/,
  // Node takes options from there, which may name a script to begin with.
  /(?:^|\/)\.env(?:\.[^/]+)?$/,
  /(?:^|\/)(?:\.postcssrc[^/]*|(?:vite|postcss)\.config\.[^/]+)$/,
]
/**
 * Files that configure tools, such as ".eleventy.js", by the names under which the tools look for them in the site's folder.
 */
const CONFIGURACAO =
  /^(?:(?:[^/]+\.config|\.[^/]+|gulpfile|gruntfile|gatsby-\w+)\.[cm]?[jt]s|\.postcssrc\..+)$/i

const SCRIPT = /\.(?:[cm]?[jt]s|sh|bat|cmd|ps1)$/i
const FINAIS = ['', '/index'].flatMap(nome =>
  ['js', 'mjs', 'cjs', 'ts', 'mts', 'cts', 'sh', 'bat', 'cmd', 'ps1'].map(ext => `${nome}.${ext}`),
)

const IMPORTADO = /(?:\bfrom|\bimport|\brequire)\s*(?:\(\s*)?["'`](\.[^"'`\n]+)["'`]/g
/** What a command gives to a program that runs scripts, and what the system runs by itself. */
const RODADOS = [/\b(?:node|tsx|bash|sh)\s+([^"';&|]+)/g, /[\s"';&|]([^\s"';&|]+\.(?:sh|bat|cmd|ps1))\b/gi]

/** What a script asks for from beside it, and what the commands in "package.json" start. */
function pedidosDe(nome: string, texto: string): string[] {
  const achar = (padrao: RegExp) => Array.from(texto.matchAll(padrao), ([, pedido = '']) => pedido)
  if (nome !== 'package.json') return achar(IMPORTADO)
  return RODADOS.flatMap(achar).flatMap(palavras => palavras.replaceAll('\\\\', '/').split(/[\s=]+/))
}

/** Whether a script is among those that the site's tools begin with, or that these lead to. It needn't exist yet. */
async function rodaComOSite(realRoot: string, alvo: string): Promise<boolean> {
  const nomes = await readdir(realRoot).catch(() => [])
  const vistos = new Set(['package.json', ...nomes.filter(nome => CONFIGURACAO.test(nome))])
  for (const nome of vistos) {
    if (dobrar(nome) === alvo) return true
    const texto = await readFile(join(realRoot, nome), 'utf8').catch(() => '')
    for (const pedido of pedidosDe(nome, texto)) {
      const base = posix.join(posix.dirname(nome), pedido).replace(SCRIPT, '')
      if (!base.startsWith('..')) for (const final of FINAIS) vistos.add(base + final)
    }
  }
  return false
}

/** `rel` is relative to the site's folder, with "/" on every system. */
export async function ehPrograma(realRoot: string, rel: string): Promise<boolean> {
  const alvo = dobrar(rel)
  if (DAS_FERRAMENTAS.some(nome => nome.test(alvo)) || CONFIGURACAO.test(alvo)) return true
  return SCRIPT.test(alvo) && rodaComOSite(realRoot, alvo)
}
