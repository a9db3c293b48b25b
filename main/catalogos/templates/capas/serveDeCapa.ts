// Whether a page serves as a template's cover, or the one that it shows in a frame: decided from what
// `pagina/sondar.ts` finds in it.
import { aoMenos, inteiroAparado, logico, ou, texto } from '../../../../shared/leitores'

/** What `pagina/sondar.ts` answers. */
export interface Sonda {
  titulo: string
  texto: string
  /** Whether a large part of the window is a frame. */
  moldura: boolean
  /** The frame's address, empty as long as it has none. */
  dentro: string
  /** How far below the top of the page the frame begins, in pixels. */
  topo: number
  /** Whether it's a repository's README, which GitHub shows in place of a site that isn't there. */
  leiame: boolean
}

export const lerSonda = aoMenos<Sonda>({
  titulo: texto,
  texto,
  moldura: logico,
  dentro: texto,
  topo: ou(0, inteiroAparado(1_000_000)),
  leiame: logico,
})

const NUMERO_DE_ERRO = /(?<!\d)(?:404|403|500|502|503)(?!\d)/
const PALAVRAS_DE_ERRO = new RegExp(
  [
    'site not found',
    'page not found',
    'not found ·',
    'p[áa]gina n[ãa]o encontrada',
    'this domain (?:is for sale|has expired)',
    'domain for sale',
    'buy this domain',
    'parked (?:free )?courtesy',
    'account suspended',
    'coming soon.*godaddy',
  ].join('|'),
)

const ehPaginaDeErro = ({ titulo, texto }: Pick<Sonda, 'titulo' | 'texto'>): boolean =>
  NUMERO_DE_ERRO.test(titulo) || PALAVRAS_DE_ERRO.test(`${titulo} ${texto}`.toLowerCase())

/** A frame that begins further down is a map or a video in some section. */
const ALTURA_DE_MOLDURA = 900

/** Maps, videos, music and calendars: parts of a page, however large. */
const EMBUTIDO = new RegExp(
  `^https://(?:www\\.)?(?:${[
    'google\\.[a-z.]+/maps',
    'maps\\.google\\.',
    'youtube(?:-nocookie)?\\.com',
    'youtu\\.be',
    'player\\.vimeo\\.com',
    'open\\.spotify\\.com',
    'w\\.soundcloud\\.com',
    'calendly\\.com',
  ].join('|')})`,
)

/**
 * The bar above a shop's frame has no more letters than this. A page with more text is the site itself, and
 * its frame may be a consent banner.
 */
const TEXTO_DE_BARRA = 150

/** The address to photograph in place of this page: empty when the page itself serves, null when neither does. */
export function paraOndeIr(sonda: Sonda): string | null {
  const { moldura, dentro, topo, texto } = sonda
  if (sonda.leiame || ehPaginaDeErro(sonda)) return null
  if (!moldura || topo > ALTURA_DE_MOLDURA || texto.length > TEXTO_DE_BARRA || EMBUTIDO.test(dentro))
    return ''
  return dentro.startsWith('https://') ? dentro : null
}
