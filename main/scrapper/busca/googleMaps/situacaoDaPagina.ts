// What the map's page shows, by what `pagina/ler.ts` finds in it. Others make that page, and one day it will change. So an area
// counts as empty only when Google says so itself; what isn't understood is told to the person.

export interface CartaoDoMapa {
  /** Its place on the map. */
  href: string
  texto: string
  /** Where else it leads. The site is among them, and never in the text. */
  links: string[]
}

export interface PaginaDoMapa {
  url: string
  titulo: string
  /** The beginning of what is said beside the list. */
  texto: string
  temFeed: boolean
  /** Links to businesses, wherever they are. */
  lugares: number
  /** Those of the list in which something can be read. */
  cartoes: CartaoDoMapa[]
  /** The list says that it has no more. */
  fim: boolean
}

export type Situacao = 'lista' | 'vazia' | 'uma' | 'barrada' | 'cookies' | 'mudou' | 'ausente'

const MUDOU =
  'a página do Google Maps mudou, e o Mivo não consegue mais ler as empresas nela. Use o modo API por enquanto.'

/** Why nothing came of a page. */
export const PROBLEMAS: Record<Exclude<Situacao, 'vazia'>, string> = {
  barrada: 'o Google pediu verificação antirrobô. Espere alguns minutos e tente de novo, ou use o modo API.',
  cookies: 'o Google pediu aceite de cookies e a página não avançou.',
  uma: 'o Google Maps abriu uma empresa só em vez da lista, e ela ficou de fora.',
  ausente: 'a lista de resultados não carregou.',
  mudou: MUDOU,
  // Of which nothing could be used.
  lista: MUDOU,
}

const ROBO = /recaptcha|não (é|sou) um rob|not a robot|unusual traffic|tráfego incomum/
const COOKIES = /antes de continuar|before you continue/
const NADA = /google maps (não|can.t) (\S+ )?(encontr|find)|nenhum resultado|no results/
/** "4,6(210)": where there are ratings, there are businesses. */
const NOTA = /\d[.,]\d\s*\(\d/

/** What comes before the names and reviews of businesses, which may say anything. */
const COMECO = 400

/** The first that holds. */
const REGRAS: readonly [Situacao, (pagina: PaginaDoMapa, dito: string) => boolean][] = [
  ['barrada', ({ url }, dito) => /^https:\/\/[^/]+\/sorry\//.test(url) || ROBO.test(dito.slice(0, COMECO))],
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
