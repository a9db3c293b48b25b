// What the map's page shows, by what `pagina/lerMapa.ts` finds in it. Google makes that page, and one day
// will change it. So an area counts as empty only when the page says so itself; what isn't understood is told
// to the person.

export interface CartaoDoMapa {
  /** The link to the business's place on the map. */
  href: string
  texto: string
  /** The card's other links. Only they tell the business's site: its text never does. */
  links: string[]
  /** Whether one of them is called the way to the site. Cards of some trades, such as restaurants, never have it. */
  temBotaoDoSite: boolean
}

/** What the business's own page on the map links to. */
export interface FichaDoMapa {
  /** Empty when the page has no line for a site. */
  site: string
  /** Menus, orders, appointments. */
  outros: string[]
}

export interface PaginaDoMapa {
  url: string
  titulo: string
  /** The beginning of what the page says beside the list. */
  texto: string
  temFeed: boolean
  /** Links to businesses, wherever they are. */
  lugares: number
  /** The cards of the list in which something can be read. */
  cartoes: CartaoDoMapa[]
  /** Whether the list says that it has no more. */
  fim: boolean
}

export type Situacao = 'lista' | 'vazia' | 'uma' | 'barrada' | 'cookies' | 'mudou' | 'ausente'

const MUDOU =
  'a página do Google Maps mudou, e o Mivo não consegue mais ler as empresas nela. Use o modo API por enquanto.'

/** Why a page brought no businesses. */
export const PROBLEMAS: Record<Exclude<Situacao, 'vazia'>, string> = {
  barrada: 'o Google pediu verificação antirrobô. Espere alguns minutos e tente de novo, ou use o modo API.',
  cookies: 'o Google pediu aceite de cookies e a página não avançou.',
  uma: 'o Google Maps abriu uma empresa só em vez da lista, e ela ficou de fora.',
  ausente: 'a lista de resultados não carregou.',
  mudou: MUDOU,
  // There were cards, and nothing on them could be used.
  lista: MUDOU,
}

/** Where Google sends whom it takes for a robot. */
export const foiBarrada = (url: string): boolean => /^https:\/\/[^/]+\/sorry\//.test(url)

const ROBO = /recaptcha|não (é|sou) um rob|not a robot|unusual traffic|tráfego incomum/
const COOKIES = /antes de continuar|before you continue/
const NADA = /google maps (não|can.t) (\S+ )?(encontr|find)|nenhum resultado|no results/
/** "4,6(210)": where there are ratings, there are businesses. */
const NOTA = /\d[.,]\d\s*\(\d/

/**
 * How many letters at the beginning are Google's own words. Names and reviews further down may say anything.
 */
const COMECO = 400

/** A page shows what the first rule that holds says. */
const REGRAS: readonly [Situacao, (pagina: PaginaDoMapa, dito: string) => boolean][] = [
  ['barrada', ({ url }, dito) => foiBarrada(url) || ROBO.test(dito.slice(0, COMECO))],
  ['lista', ({ cartoes }) => cartoes.length > 0],
  ['cookies', ({ url }, dito) => /^https:\/\/consent\./.test(url) || COOKIES.test(dito.slice(0, COMECO))],
  ['uma', ({ url, temFeed }) => !temFeed && url.includes('/maps/place/')],
  ['vazia', ({ lugares }, dito) => !lugares && NADA.test(dito) && !NOTA.test(dito)],
  ['mudou', ({ temFeed, lugares }, dito) => temFeed || lugares > 0 || NOTA.test(dito)],
]

export function situacaoDaPagina(pagina: PaginaDoMapa): Situacao {
  const dito = `${pagina.titulo}\n${pagina.texto}`.toLowerCase()
  return REGRAS.find(([, vale]) => vale(pagina, dito))?.[0] ?? 'ausente'
}
