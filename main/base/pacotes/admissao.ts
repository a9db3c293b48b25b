// What may come out of a stranger's archive: the files that a site is made of. Packages, caches and what its author has written
// for coding agents stay inside, as they would reach the agent that works on the site. Names are judged as any system may read
// them: for some, "Claude.md." is "CLAUDE.md".

import type { Resultado } from '../../../shared/registros/resultado'
import type { RecusaDeEntrada } from '../../../shared/registros/templates'
import { dobrar } from '../security/paths'

/** The largest archive that is downloaded, in bytes. */
export const TETO_PACOTE = 40 * 1024 ** 2

export interface Limites {
  /** In bytes, unpacked: of a single file, and of all together. */
  arquivo: number
  total: number
  /** Whether a file of this name, in small letters, may come out at all. */
  serve: (nome: string) => boolean
}
export const MAX_ARQUIVOS = 4_000
const MAX_PROFUNDIDADE = 12
const MAX_NOME = 200

const EXTENSOES_DE_SITE: ReadonlySet<string> = new Set([
  ...['.html', '.htm', '.css', '.scss', '.sass', '.less'],
  ...['.js', '.mjs', '.cjs', '.jsx', '.ts', '.tsx'],
  ...['.json', '.map', '.yml', '.yaml', '.toml', '.xml', '.csv', '.env.example'],
  ...['.astro', '.vue', '.svelte', '.njk', '.hbs', '.ejs', '.pug', '.liquid', '.md', '.mdx'],
  ...['.svg', '.png', '.jpg', '.jpeg', '.gif', '.webp', '.avif', '.ico', '.bmp'],
  ...['.woff', '.woff2', '.ttf', '.otf', '.eot'],
  ...['.mp4', '.webm', '.ogg', '.mp3', '.wav'],
  ...['.glb', '.gltf', '.bin', '.hdr', '.exr'],
  ...['.txt', '.webmanifest'],
])

/** Whether a file is a licence, as people name it: "LICENSE", "LICENSE.txt", "MIT-LICENSE", "UNLICENSE". */
export const ehLicenca = (nome: string): boolean =>
  /^(?:(?:[a-z\d]+-|un)?licen[cs]e(?:[-.](?:md|txt|mit|apache|bsd|isc|gpl|mpl|cc0|cc-by)[\d.-]*)?|copying(?:\.txt)?)$/i.test(
    nome,
  )

/** Many hosts run a file as soon as such an ending stands anywhere in its name, as in "cor.php.png". */
export const rodaNoHost = (nome: string): boolean =>
  /\.(?:ph(?:p\d*|ar|ps|t|tml)|shtml|f?cgi)(?:\.|$)/i.test(nome)

const NOMES_SOLTOS = new Set([
  ...['notice', 'readme', 'authors', 'credits', '.gitignore', '.editorconfig', '.nvmrc'],
  // Some sites can't be built without these.
  ...['.babelrc', '.browserslistrc', '.postcssrc', '.eslintrc', '.eleventyignore'],
])

/** "dist" and "build" aren't among them: many sites have the style sheets of their pages there, or the pages themselves. */
export const DE_SITE: Limites = {
  arquivo: 12 * 1024 ** 2,
  total: 150 * 1024 ** 2,
  serve: nome => EXTENSOES_DE_SITE.has(extensaoDe(nome)) || NOMES_SOLTOS.has(nome) || ehLicenca(nome),
}

const PASTAS_PULADAS = new Set([
  ...['node_modules', '.git', '.github', '.gitlab', '.vscode', '.idea', '.husky', '.devcontainer'],
  ...['.next', '.nuxt', '.astro', '.cache', '.turbo', 'coverage', '__macosx', '.ds_store'],
  ...['.claude', '.cursor', '.aider', '.windsurf', '.continue'],
])

const ARQUIVOS_DE_AGENTE = new Set([
  ...['claude.md', 'claude.local.md', 'agents.md', 'agent.md', 'gemini.md', 'cursor.md', 'llms.txt'],
  ...['.cursorrules', '.windsurfrules', '.clinerules', '.aider.conf.yml', 'copilot-instructions.md'],
])

export interface EntradaDoZip {
  /** As the archive has it, with "/" between folders. */
  nome: string
  /** The size that the archive tells, in bytes. */
  bytes: number
}

/** `rel` is where it goes, below the destination. */
export type DecisaoDeEntrada = Resultado<{ rel: string }, { motivo: RecusaDeEntrada }>

/** The folder that all files lie in, as in the archive of a branch; empty when there is none. */
export function raizComum(nomes: readonly string[]): string {
  const ehPasta = (nome: string) => nome.endsWith('/')
  const primeiro = nomes.find(nome => !ehPasta(nome)) ?? ''
  const topo = primeiro.slice(0, primeiro.indexOf('/') + 1)
  return nomes.every(nome => nome.startsWith(topo) || ehPasta(nome)) ? topo.slice(0, -1) : ''
}

const recusa = (motivo: RecusaDeEntrada) => ({ ok: false, motivo }) as const

function extensaoDe(nome: string): string {
  if (nome.endsWith('.env.example')) return '.env.example'
  const ponto = nome.lastIndexOf('.')
  return ponto > 0 ? nome.slice(ponto) : ''
}

export function decidirEntrada(
  { nome, bytes }: EntradaDoZip,
  raiz = '',
  limites = DE_SITE,
): DecisaoDeEntrada {
  if (!nome) return recusa('nome-vazio')
  if (/[\u0000-\u001f\u007f\\]/.test(nome)) return recusa('caractere-proibido')
  if (/^(\/|[a-z]:)/i.test(nome)) return recusa('absoluto')
  if (nome.length > MAX_NOME) return recusa('nome-longo')

  const rel = raiz && nome.startsWith(`${raiz}/`) ? nome.slice(raiz.length + 1) : nome
  if (!rel) return recusa('nome-vazio')
  const partes = rel.split('/')
  if (partes.length > MAX_PROFUNDIDADE) return recusa('fundo-demais')
  for (const parte of partes) {
    if (['', '.', '..'].includes(parte)) return recusa('travessia')
    if (PASTAS_PULADAS.has(dobrar(parte))) return recusa('pasta-pulada')
  }
  // One of these names may also be that of a folder full of instructions.
  if (partes.some(parte => ARQUIVOS_DE_AGENTE.has(dobrar(parte)))) return recusa('instrucao-de-agente')

  const arquivo = partes.at(-1)!.toLowerCase()
  if (!limites.serve(arquivo) || rodaNoHost(arquivo)) return recusa('extensao')
  if (bytes > limites.arquivo) return recusa('grande-demais')
  return { ok: true, rel }
}
