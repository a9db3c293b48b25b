// What to do with a page that is to be photographed, decided from what it says of itself.
import { aoMenos, inteiroAparado, logico, ou, texto } from '../../../../shared/leitores'

/** What `pagina/sondar.ts` answers. */
export interface Sonda {
  titulo: string
  texto: string
  /** Whether a large part of the window is a frame. */
  moldura: boolean
  /** The frame's address, empty as long as it has none. */
  dentro: string
  /** Where it begins, from the top of the page. */
  topo: number
  /** GitHub shows a repository's description in the place of a site that it doesn't have. */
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

/** A frame that begins deeper is a map or a video in some section. */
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

/** Letters that a bar above a frame has at the most. A page that says more is one itself, and the frame may ask for consent. */
const TEXTO_DE_BARRA = 150

/** The address whose page is to be photographed: an empty one for the page that is there, null for none. */
export function paraOndeIr(sonda: Sonda): string | null {
  const { moldura, dentro, topo, texto } = sonda
  if (sonda.leiame || ehPaginaDeErro(sonda)) return null
  if (!moldura || topo > ALTURA_DE_MOLDURA || texto.length > TEXTO_DE_BARRA || EMBUTIDO.test(dentro))
    return ''
  return dentro.startsWith('https://') ? dentro : null
}
