// What a program of a site may load, as its own text names it: other scripts, plugins, what a command starts. Names are
// relative to the program's folder or to the site's, and may lack their ending. One that ends in "*" is a beginning.
import { basename } from 'node:path/posix'
import { mapa } from '../../../shared/leitores'

/** Of each match, the first group that holds a text. */
const achar = (padrao: RegExp, texto: string): string[] =>
  Array.from(texto.matchAll(padrao)).flatMap(([, ...grupos]) => grupos.find(Boolean) ?? [])

/** Every text in a value, with the names of its fields: those name plugins as well. */
export function textosEm(valor: unknown): string[] {
  if (typeof valor === 'string') return [valor]
  if (Array.isArray(valor)) return valor.flatMap(textosEm)
  return Object.entries(mapa(valor) ?? {}).flatMap(([nome, dentro]) => [nome, ...textosEm(dentro)])
}

/** They make pages of the files that they are given, or only look at these. What they run is told them by an option. */
const NAO_RODAM = new Set(
  (
    'babel biome browser-sync browserify cat cleancss copyfiles cp cpx cpy echo esbuild eslint http-server lessc ' +
    'live-server mkdir mv ncp node-sass npm npm-run-all parcel pnpm postcss prettier rimraf rm rollup run-p run-s sass ' +
    'serve stylelint swc tailwindcss terser tsc uglifyjs vite webpack yarn'
  ).split(' '),
)
const OPCAO_QUE_RODA = /^--?(?:[cfpr]|config|gulpfile|import|loader|plugin|preset|require|use)\b/
/** What may stand before the program's name. */
const ANTES_DO_PROGRAMA = /^(?:-.*|\w+=.*|call|cross-env|dotenv|env|exec|npx|shx|start)$/

function noComando(comando: string): string[] {
  const partes = achar(/"([^"]*)"|'([^']*)'|([^\s"']+)/g, comando)
  const palavras = partes.flatMap(parte => (parte.startsWith('-') ? parte.split('=') : parte))
  const programa = palavras.find(palavra => !ANTES_DO_PROGRAMA.test(palavra)) ?? ''
  const rodadas = NAO_RODAM.has(basename(programa))
    ? palavras.filter((_, i) => OPCAO_QUE_RODA.test(palavras[i - 1] ?? ''))
    : palavras
  // To Node, a dot is the package that lies there, and to all others a folder.
  const pacote = /^(?:bun|node|nodemon|tsx)$/.test(programa)
  // Some are given whole commands to run.
  return [
    ...rodadas.filter(palavra => palavra && (pacote || palavra !== '.')),
    ...partes.filter(parte => parte.includes(' ')).flatMap(noShell),
  ]
}

const noShell = (texto: string): string[] =>
  texto
    .replace(/\\+"/g, '"')
    .replaceAll('\\', '/')
    .split(/[\n;&|]+/)
    .flatMap(noComando)

/** What is said there about the package itself, and where the sources of its pages lie. The rest are settings of tools. */
const DO_PACOTE = new Set(
  (
    'alias author browser browserslist bugs bundlewatch contributors dependencies description devDependencies engines ' +
    'exports files funding homepage jsdelivr keywords license main module name optionalDependencies peerDependencies ' +
    'repository sass scripts sideEffects size-limit source style targets types typings unpkg version workspaces'
  ).split(' '),
)

function noPacote(texto: string): string[] {
  const pacote = lerJson(texto)
  const ajustes = Object.entries(pacote).flatMap(([nome, ajuste]) =>
    DO_PACOTE.has(nome) ? [] : textosEm(ajuste),
  )
  return [...ajustes, ...[...textosEm(pacote.scripts), ...ajustes].flatMap(noShell)]
}

export function lerJson(texto: string): Record<string, unknown> {
  try {
    return mapa(JSON.parse(texto.replace(/^\ufeff/, ''))) ?? {}
  } catch {
    return {}
  }
}

/** What is loaded from a folder is its "index". */
const ouPasta = (nome: string) => [nome, `${nome}/index`]

const IMPORTADO = /\b(?:from|import|require)\s*["'`]([^"'`\n]+)/g
/** The name may go on after the text that ends there. */
const CARREGADO =
  /\b(?:import|require(?:\.resolve)?|fork|Worker)\s*\(\s*(?:"([^"\n]*)"|'([^'\n]*)'|`([^`$\n]*)(?:`|\$))\s*([,)])?/g
const COMANDO = /["'`]((?:bash|node|npx|sh|tsx)\s[^"'`\n]+)/g
const LITERAL = /"((?:\\.|[^"\\\n])*)"|'((?:\\.|[^'\\\n])*)'|`((?:\\.|[^`\\\n])*)`/g

/** It loads something whose name stands elsewhere in its text, or has somebody load it. */
const CARREGA_OUTROS =
  /\b(?:import|require|fork|execFile\w*|spawn\w*)\s*\(\s*[^\s"'`)]|\b(?:loader|plugins|presets|transform)\b["']?\s*:/
/** In such a text, what becomes pages or is copied to them. */
const DAS_PAGINAS =
  /\b(?:alias|content|entries|entry|entryPoints|exclude|files?|from|include|input|open|src|template|to|watch\w*)\b["']?\s*[:=]\s*(?:\[[^\]]{0,999}\]|\{[^}]{0,999}\}|[^,\n]{0,999})|\b(?:addPassthroughCopy|addWatchTarget|copy\w*|src|watch)\([^)]{0,999}\)/g
/** A folder from which all is loaded. */
const PASTA_CARREGADA = /\brequireDir\s*\(\s*["'`]([^"'`\n]+)/g

function noScript(nome: string, texto: string): string[] {
  const carregados = Array.from(
    texto.matchAll(CARREGADO),
    ([, a, b, c, fim]) => `${a ?? b ?? c}${fim ? '' : '*'}`,
  )
  const configura = /config|^\./i.test(basename(nome)) || CARREGA_OUTROS.test(texto)
  const literais = configura ? achar(LITERAL, texto.replace(DAS_PAGINAS, '')) : []
  return [
    ...[...achar(IMPORTADO, texto), ...carregados.filter(carregado => /\w/.test(carregado))].flatMap(ouPasta),
    ...achar(COMANDO, texto).flatMap(noShell),
    ...achar(PASTA_CARREGADA, texto).map(pasta => `${pasta}/*`),
    // A folder named there holds pages more often than programs.
    ...literais.filter(literal => /\w/.test(literal) && /^[^*]*[./][^*]*$/.test(literal)),
  ]
}

export function mencionados(nome: string, texto: string): string[] {
  if (/\.[cm]?[jt]sx?$/i.test(nome)) return noScript(nome, texto)
  if (FOLHA_DE_ESTILO.test(nome))
    return achar(PLUGIN_DE_ESTILO, texto).flatMap(nomes => nomes.match(/[^"'()\n]*\w[^"'()\n]*/g) ?? [])
  const outros = /package\.json$/i.test(nome) ? noPacote(texto) : noShell(texto)
  return outros.filter(outro => outro && !outro.includes('*')).flatMap(ouPasta)
}

export const FOLHA_DE_ESTILO = /\.(?:p?css|postcss|less|s[ac]ss|sss|styl(?:us)?)$/i
/** Style sheets name programs that change them, with quotes or without. */
const PLUGIN_DE_ESTILO = /(?:@(?:config|plugin)[\s(]|\buse\s*\()([^;{}]{1,999})/g
