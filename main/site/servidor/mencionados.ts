// What a program of a site loads, as its own text names it. Any text is read as a row of commands: each line is one, and so
// is whatever stands in quotes. A command names the program that it begins with, and those that it has others run.
import { basename } from 'node:path/posix'
import { mapa } from '../../../shared/leitores'

const EXTENSAO = /\.(?:[cm]?[jt]sx?|sh|bat|cmd|ps1|py|rb|pl)$/
export const semExtensao = (nome: string): string => nome.replace(EXTENSAO, '')
/** Programs may also have names without an ending. */
export const ehScript = (nome: string): boolean => EXTENSAO.test(nome) || !basename(nome).includes('.')
export const FOLHA_DE_ESTILO = /\.(?:p?css|less|s[ac]ss|styl(?:us)?)$/

export function lerJson(texto: string): Record<string, unknown> {
  try {
    return mapa(JSON.parse(texto.replace(/^\ufeff/, ''))) ?? {}
  } catch {
    return {}
  }
}

/** Every text in a value, with the names of its fields: those name plugins as well. */
export function textosEm(valor: unknown): string[] {
  if (typeof valor === 'string') return [valor]
  if (Array.isArray(valor)) return valor.flatMap(textosEm)
  return Object.entries(mapa(valor) ?? {}).flatMap(([nome, dentro]) => [nome, ...textosEm(dentro)])
}

/** How files that are no scripts have tools load one: style sheets, which any page may hold, and settings for others. */
const CARREGAMENTOS: readonly (readonly [nome: RegExp, texto: RegExp])[] = [
  [/./, /@(?:config|plugin)[\s(][^;{}]{1,999}/g],
  [/\.styl(?:us)?$/, /\buse\s*\([^;{}]{1,999}/g],
  [/\.(?:json[5c]?|toml|ya?ml)$/, /\b(?:plugins|presets)["']?\s*[:=][^\]}]{1,999}/g],
]
export const carregamentos = (nome: string, texto: string): string[] =>
  CARREGAMENTOS.flatMap(([deQuem, forma]) => (deQuem.test(nome) ? (texto.match(forma) ?? []) : []))

/** What a package says to tools. The rest tells what it is, and where its pages begin. */
function noPacote({ scripts, babel, browserify, husky, postcss, main = 'index' }: Record<string, unknown>) {
  const ditos = textosEm([scripts, babel, browserify, husky, postcss]).join('\n')
  // Quotes around a single word are the shell's. To Node, a dot is the package's main file.
  return ditos.replace(/(["'])([^\s"']+)\1/g, '$2').replace(/ \.(?!\S)/g, () => ` ${main}`)
}

/** They run the scripts that they are given. Others make pages of them, unless an option says otherwise. */
const INTERPRETE = /\b(?:bash|bun|deno|node|nodemon|perl|php|python3?|ruby|sh|tsx)\s/
const OPCAO_QUE_RODA = /^--?(?:c|config|exec|gulpfile|import|plugin|preset|r|require|use)$/

/** Where a script loads another, or has it run. Other names in it are those of files that it works on. */
const CARREGA = RegExp(
  `(?:\\b(?:exec\\w*|fork|from|import|require|spawn\\w*|Worker)\\s*[("'\`]|["'\`]${INTERPRETE.source}).*`,
  'g',
)
/** Settings may name a program anywhere, but here they name what becomes pages or is copied to them. */
const DAS_PAGINAS =
  /\b(?:alias|content|entry|entryPoints|from|include|input|output|src|template)\b["']?\s*[:=(]\s*(?:[\w.]{0,99}\([^)]{0,999}\)|\[[^\]]{0,999}\]|\{[^}]{0,999}\}|[^,\n]{0,999})/g

function oQueCarrega(nome: string, texto: string): string {
  if (basename(nome) === 'package.json') return noPacote(lerJson(texto))
  if (FOLHA_DE_ESTILO.test(nome)) return carregamentos(nome, texto).join('\n')
  const configura = /config|^\./.test(basename(nome)) || !/\.[cm]?[jt]sx?$/.test(nome)
  return configura ? texto.replace(DAS_PAGINAS, '') : (texto.match(CARREGA) ?? []).join('\n')
}

function noComando(comando: string): string[] {
  const palavras = comando.split(/[\s=]+/).filter(palavra => /\w/.test(palavra))
  if (INTERPRETE.test(comando)) return palavras
  return palavras
    .filter((_, i) => i === 0 || OPCAO_QUE_RODA.test(palavras[i - 1]!))
    .map(palavra => (/^[^@][^/]*[./]/.test(palavra) ? palavra : `node_modules/${palavra}`))
}

/** In a call, the name may go on after the text that begins it, or be that of a whole folder. */
const CHAMADA = /\b(?:import|require\w*)\s*\(\s*["'`]\.[^"'`$\n]+/g
export const CONTINUA = '…'

/** Relative to the program's folder or to the site's. Packages are in "node_modules", as Node has it. */
export const mencionados = (nome: string, texto: string): Set<string> =>
  new Set(
    oQueCarrega(nome, texto)
      .replace(CHAMADA, `$&${CONTINUA}`)
      .split(/\\*[\n;&|"'`()[\]{},:$]+/)
      .flatMap(comando => noComando(comando.replaceAll('\\', '/'))),
  )
