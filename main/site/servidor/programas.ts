// Which files of a site decide what runs on this machine. npm, the development server and the build read them when the
// person presses "rodar", some as soon as they are saved: to write one of them is to run a command. What only ends up in a
// page runs in browsers alone.
import { readdir, readFile } from 'node:fs/promises'
import { join, posix } from 'node:path'
import { andar } from '../../base/disco/arvore'
import { dobrar } from '../../base/security/paths'
import { FOLHA_DE_ESTILO, lerJson, mencionados, textosEm } from './mencionados'

/** These count in any folder: a site may keep packages of its own in some, or all its pages in one. */
const DAS_FERRAMENTAS = [
  /(?:^|\/)node_modules\/./,
  // What is installed, from where, and by which scripts.
  /(?:^|\/)(?:package|package-lock|npm-shrinkwrap)\.json$/,
  /(?:^|\/)(?:(?:bun|yarn)\.lock|pnpm-(?:lock|workspace)\.yaml|binding\.gyp|\.npmrc|\.yarnrc\.yml|(?:gnu)?makefile)$/,
  // Node takes options from there, which may name a script to begin with.
  /(?:^|\/)\.env(?:\.[^/]+)?$/,
  /(?:^|\/)(?:babel|postcss|vite|webpack)\.config(?:\.[^/]+)?$/,
  // Such as ".babelrc", which names what it loads. Those left out hold data.
  /(?:^|\/)\.(?!(?:browserslist|htmlhint|jshint|markdownlint|nvm|prettier|stylelint)rc)\w+rc(?:\.\w+)?$/,
  /(?:^|\/)\.\w+\/(?:[^/]+\.)?config\.[^/]+$/,
  // What the editor and git begin by themselves.
  /(?:^|\/)\.(?:husky|vscode)\//,
  // Programs that fill in a generator's pages, and one that a development server looks for.
  /(?:^|\/)_data\/.+\.[cm]?[jt]s$|\.11ty(?:data)?\.[cm]?[jt]s$|(?:^|\/)src\/setupproxy\.[jt]s$/,
]
/**
 * Files that configure tools, such as ".eleventy.js", by the names under which the tools look for them in a package's folder.
 */
const CONFIGURACAO = /^(?:[^/]+\.config|\.[^/]+|gulpfile|gruntfile|gatsby-\w+)\.[cm]?[jt]s$/

const MODULOS_DO_NODE =
  'node:[\\w/]+|child_process|cluster|fs(?:/promises)?|https?|inspector|module|net|os|process|vm|worker_threads'

/**
 * What tells a program by its text, whatever its name. Generators run the code that they find in pages, and a page for
 * browsers has no use for Node.
 */
const NO_TEXTO: readonly (readonly [nome: RegExp, texto: RegExp])[] = [
  [/./, RegExp(`\\b(?:from|import|require)\\s*(?:\\(\\s*)?["'\`](?:${MODULOS_DO_NODE})["'\`]`)],
  [
    /./,
    /\bprocess\s*\??\.\s*(?:binding|getBuiltinModule|mainModule)\b|\.constructor\s*\(\s*["'`]|^---\s*js\b/,
  ],
  // Pages hold style sheets as well, and these take in any file.
  [/./, /@(?:config|plugin)[\s(]/],
  [/\.styl(?:us)?$/, /\buse\s*\(/],
  [/\.less$/, /^[ \t]*[@\w-]+[ \t]*:[^/\n]*`/m],
  [/\.(?:json[5c]?|toml|ya?ml)$|rc$/, /\b(?:plugins|presets)["']?\s*[:=]/],
]

const EXTENSAO = /\.(?:[cm]?[jt]sx?|sh|bat|cmd|ps1|py|rb|pl)$/
const semExtensao = (nome: string) => nome.replace(EXTENSAO, '')
/** Programs may also have names without an ending. */
const ehScript = (nome: string) => EXTENSAO.test(nome) || !posix.basename(nome).includes('.')

const ehDasFerramentas = (alvo: string) => DAS_FERRAMENTAS.some(nome => nome.test(alvo))

/** By their names as `dobrar` has them, the files in which tools begin to look for what they run. */
const ehComeco = (alvo: string) =>
  (ehDasFerramentas(alvo) && !/lock|shrinkwrap/.test(alvo)) || FOLHA_DE_ESTILO.test(alvo)

/** Whether a script is among those that the site's tools begin with, or that these lead to. It needn't exist yet. */
async function rodaComOSite(realRoot: string, alvo: string): Promise<boolean> {
  const arquivos = new Map([[alvo, alvo]])
  for await (const { rel, tipo } of andar(realRoot, { pular: new Set(['node_modules', '.git']) }))
    if (tipo === 'arquivo') arquivos.set(dobrar(rel), rel)
  const manifestos = [...arquivos.keys()].filter(nome => /(?:^|\/)package\.json$/.test(nome))
  // Finished pages have no tools.
  if (!manifestos.length) return false
  const ler = (nome: string) => readFile(join(realRoot, arquivos.get(nome)!), 'utf8').catch(() => '')

  // What a program may call each script. Packages of the site's own are found by their names and by their folders.
  const porNome = new Map<string, string[]>()
  const programas = new Set([...arquivos.keys()].filter(ehComeco))
  const chamar = (nome: string, script: string) => porNome.set(nome, [...(porNome.get(nome) ?? []), script])
  const scripts = [...arquivos.keys()].filter(ehScript)
  for (const script of scripts) chamar(semExtensao(script), script)
  for (const manifesto of manifestos) {
    const pasta = posix.join(posix.dirname(manifesto), '/').replace(/^\.\//, '')
    const { name, main = 'index', module, exports, bin } = lerJson(await ler(manifesto))
    const entradas = textosEm([main, module, exports, bin]).map(nome => semExtensao(dobrar(posix.join(nome))))
    for (const script of scripts.filter(script => script.startsWith(pasta))) {
      const dentro = semExtensao(script.slice(pasta.length))
      if (CONFIGURACAO.test(script.slice(pasta.length))) programas.add(script)
      chamar(`node_modules/${name}/${dentro}`, script)
      if (!entradas.includes(dentro) && !entradas.includes(dentro.replace(/\/index$/, ''))) continue
      for (const pacote of [`node_modules/${name}`, posix.join(pasta, '.')]) chamar(dobrar(pacote), script)
    }
  }

  for (const programa of programas) {
    if (programa === alvo) return true
    for (const mencao of new Set(mencionados(programa, await ler(programa))))
      for (const pasta of [posix.dirname(programa), '.', 'node_modules']) {
        const nome = dobrar(posix.join(pasta, mencao))
        const achados = nome.endsWith('*')
          ? scripts.filter(script => script.startsWith(nome.slice(0, -1)))
          : porNome.get(semExtensao(nome))
        for (const achado of achados ?? []) programas.add(achado)
      }
  }
  return false
}

/** Whether a folder has anything in it with which tools would begin, should somebody run them there. */
export const trazProgramas = async (pasta: string): Promise<boolean> =>
  (await readdir(pasta)).map(dobrar).some(nome => ehDasFerramentas(nome) || CONFIGURACAO.test(nome))

/** `rel` is relative to the site's folder, with "/" on every system; `texto` is what the file is to have in it. */
export async function ehPrograma(realRoot: string, rel: string, texto: string): Promise<boolean> {
  const alvo = dobrar(rel)
  return (
    ehDasFerramentas(alvo) ||
    CONFIGURACAO.test(alvo) ||
    NO_TEXTO.some(([nome, conteudo]) => nome.test(alvo) && conteudo.test(texto)) ||
    (ehScript(alvo) && rodaComOSite(realRoot, alvo))
  )
}
