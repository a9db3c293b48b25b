// What GitHub's search finds under a template's topic: most are templates of whole sites, the rest are lists, tools and parts.
import { emUmaLinha, inteiroAparado, mapa, ou, uteis } from '../../../shared/leitores'
import { SEM_LICENCA } from '../../../shared/licencas'
import type { Motor, TemplateDeSite } from '../../../shared/registros/templates'
import { ENDERECOS } from '../../base/rede/enderecos'
import { LIVRES } from './licencas'
import { nichoDe } from './nichos'
import { ehLugar, idDoRepo } from './repos'

/**
 * The limit itself still passes: 120000 is kept, 120001 isn't.
 */
const MAX_KB = 120_000
/**
 * Asked only of templates whose licence isn't in `LIVRES`.
 */
const ESTRELAS_MINIMAS = 3
const MAX_NOME = 80
const MAX_RESUMO = 200
/**
 * Topics past the eighth are cut before anything is judged, so they can't decide the engine or the
 * trade either.
 */
const MAX_ETIQUETAS = 8

/**
 * Has no `i` flag, as does `GERADOR`, so both rely on being given text in lower case.
 */
const NAO_E_SITE = new RegExp(
  [
    ...['collection of', 'curated list', 'awesome list', '\\bawesome\\b', 'cheat ?sheet', 'code snippets'],
    ...['icon set', 'design system', 'micro-framework', 'framework designed', 'claude code', 'codex skill'],
    ...['-skill\\b', 'browser extension', 'figma plugin', 'npm package', 'cli tool'],
  ].join('|'),
)
/** Words of programs that make sites: they are no templates. */
const GERADOR = new RegExp(
  [
    '\\b(?:generator|scaffolding|boilerplate generator|site builder|website builder)\\b',
    ...['describe your site', 'build it', 'builds it', 'just providing', 'by providing your'],
    'create and publish',
    'build .{0,20}(?:websites?|sites?) in minutes',
    'generate .{0,20}(?:pages?|sites?|portfolio)',
  ].join('|'),
)
const TEMPLATE = /\b(?:templates?|themes?|starter|boilerplate|scaffold)\b/
const PARTE = /ui[ -]kit|component librar|\b(?:components|plugin|library|icons?)\b/

type Descricao = Pick<TemplateDeSite, 'nome' | 'resumo' | 'tags'>

/**
 * Topics can rule a template out but can't vouch for it: results are found by topics such as
 * "html-template", so `TEMPLATE` looks only at the name and summary.
 */
export function ehSiteReal({ nome, resumo, tags }: Descricao): boolean {
  const proprio = `${nome} ${resumo}`.toLowerCase()
  const todo = `${proprio} ${tags.join(' ')}`
  // "generate a beautiful landing page" is caught because exactly 20 characters stand between
  // "generate " and "page", the most that pattern allows.
  if (NAO_E_SITE.test(todo) || GERADOR.test(proprio)) return false
  // Calling itself a template outweighs words for parts: "template with components" stays, "React
  // components for sites" goes.
  return TEMPLATE.test(proprio) || !PARTE.test(todo)
}

const TOPICOS_OUTRO = new Set([
  ...['hugo', 'hugo-theme', 'jekyll', 'jekyll-theme', 'ruby', 'golang', 'php', 'wordpress'],
  ...['wordpress-theme', 'django', 'laravel', 'rails', 'shopify', 'shopify-theme', 'drupal', 'joomla'],
])
const TOPICOS_NODE = new Set([
  ...['astro', 'astro-theme', 'astro-template', 'nextjs', 'next', 'nuxt', 'vite', 'svelte', 'sveltekit'],
  ...['react', 'vue', 'eleventy', '11ty', 'gatsby', 'tailwind', 'tailwindcss', 'tailwind-template'],
  ...['remix', 'solidjs', 'qwik'],
])
const LINGUAGENS_NODE = new Set(['Astro', 'TypeScript', 'Vue', 'Svelte', 'MDX', 'TSX', 'JSX'])
const LINGUAGENS_ESTATICAS = new Set(['HTML', 'CSS', 'SCSS', 'Less', 'JavaScript'])

/** What it takes to run a template: its first telling topic decides, or else its main language. */
export function motorDe(tags: readonly string[], linguagem: string): Motor {
  // The order of the topics matters: "tailwind, hugo" gives `node`, "hugo, tailwind" gives
  // `outro`.
  const decide = tags.find(tag => TOPICOS_OUTRO.has(tag) || TOPICOS_NODE.has(tag))
  if (decide) return TOPICOS_OUTRO.has(decide) ? 'outro' : 'node'
  if (LINGUAGENS_NODE.has(linguagem)) return 'node'
  return LINGUAGENS_ESTATICAS.has(linguagem) ? 'estatico' : 'outro'
}

/**
 * The lookahead wants something after the separator, so a name is never stripped down to nothing.
 */
const PREFIXOS_DE_RUIDO = new RegExp(
  `^(?:${[
    ...['astro', 'hugo', 'jekyll', 'next', 'nuxt', 'vue', 'react', 'svelte', 'tailwind', 'bootstrap'],
    ...['html', 'html5', 'css', 'theme', 'template', 'starter', 'site', 'web', 'startbootstrap'],
  ].join('|')})[-_](?=.)`,
  'i',
)
const SUFIXOS_DE_RUIDO =
  /(?<=.)[-_](?:template|theme|starter|boilerplate|landing|website|site|page|kit|blog|portfolio)$/i

const comEspacos = (nome: string) => nome.replace(/[-_.]+/g, ' ').trim()

/** A readable name: "Cactus" for "ana/theme-template-cactus". */
function nomeDoRepo(repo: string): string {
  const inteiro = repo.slice(repo.indexOf('/') + 1)
  let nome = inteiro
  // Prefixes may be stacked, so up to three go: "astro-theme-cactus" becomes "theme-cactus", then
  // "cactus".
  for (let i = 0; i < 3; i++) nome = nome.replace(PREFIXOS_DE_RUIDO, '')
  // Just one suffix goes. If only separators remain, the whole repository name is used instead.
  nome = comEspacos(nome.replace(SUFIXOS_DE_RUIDO, '')) || comEspacos(inteiro)
  // Only letters that begin a word are raised: "my site" becomes "My Site". The lookbehind counts
  // accented letters as part of a word, which `\b` wouldn't.
  return nome.replace(/(?<![\p{L}\p{N}_])[a-z]/gu, letra => letra.toUpperCase()).slice(0, MAX_NOME)
}

function lerFoto(avatar: unknown): string {
  const url = emUmaLinha(avatar, 300)
  // The closing slash belongs to the comparison: without it, a longer host name that merely begins
  // the same would pass.
  const base = `${ENDERECOS.githubAvatares}/`
  return url.startsWith(base) && /^[\w/?=&.-]{1,200}$/.test(url.slice(base.length)) ? url : ''
}

const contagem = ou(0, inteiroAparado(Number.MAX_SAFE_INTEGER))

/**
 * Reads one result of GitHub's repository search. Undefined when it isn't the template of a site, or can't be
 * downloaded.
 */
export function indexar(achado: unknown): TemplateDeSite | undefined {
  const cru = mapa(achado) ?? {}
  const repo = emUmaLinha(cru.full_name, 140)
  const ramo = emUmaLinha(cru.default_branch, 100)
  // Comes first because the name, the id and the fallback for the author all take `repo` to be an
  // owner and a name with a slash between.
  if (!ehLugar(repo, ramo) || cru.archived === true) return undefined

  // Lower case is needed here, as the sets of topics and `NAO_E_SITE` know no other.
  const tags = ou(
    [],
    uteis(tag => emUmaLinha(tag, 40).toLowerCase() || undefined),
  )(cru.topics)
  const descricao = {
    nome: nomeDoRepo(repo),
    resumo: emUmaLinha(cru.description, MAX_RESUMO),
    tags: tags.slice(0, MAX_ETIQUETAS),
  }
  if (!ehSiteReal(descricao)) return undefined

  // GitHub answers NOASSERTION for a licence it can't identify, which is treated below like having
  // none.
  const spdx = emUmaLinha(mapa(cru.license)?.spdx_id, 40)
  const linguagem = emUmaLinha(cru.language, 40)
  const dono = mapa(cru.owner)
  const pagina = emUmaLinha(cru.homepage, 200)
  return {
    id: idDoRepo(repo),
    repo,
    autor: emUmaLinha(dono?.login, 39) || repo.split('/', 1)[0]!,
    foto: lerFoto(dono?.avatar_url),
    nome: descricao.nome,
    resumo: descricao.resumo,
    estrelas: contagem(cru.stargazers_count),
    linguagem,
    licenca: spdx && spdx !== 'NOASSERTION' ? spdx : SEM_LICENCA,
    livre: LIVRES.has(spdx),
    ramo,
    demo: /^https:\/\/[^\s"'<>]+$/i.test(pagina) ? pagina : '',
    motor: motorDe(descricao.tags, linguagem),
    nicho: nichoDe([descricao.nome, descricao.resumo, ...descricao.tags].join(' ')),
    tags: descricao.tags,
    kb: contagem(cru.size),
    atualizadoEm: emUmaLinha(cru.pushed_at, 40),
  }
}

/**
 * Whether a template is worth keeping: small enough to download, and either free to deliver or liked by
 * somebody.
 */
export const vale = ({ kb, livre, estrelas }: TemplateDeSite): boolean =>
  kb <= MAX_KB && (livre || estrelas >= ESTRELAS_MINIMAS)

/**
 * Decides the order of the stored index, highest first. A free static template with 12 stars gets
 * 12 + 200 + 100 = 312, and so stands before one with 311 stars that is neither.
 */
export const pontuar = ({ estrelas, livre, motor }: TemplateDeSite): number =>
  estrelas + (livre ? 200 : 0) + (motor === 'estatico' ? 100 : 0)
