/** A page with fewer letters counts as empty. */
export const TEXTO_MINIMO = 200

/**
 * What a business's site shows of itself, at the width of a phone. What couldn't be told is missing: only what was seen may be
 * held against anybody.
 */
export interface MedidasDoSite {
  temViewport: boolean
  /** How far to the right there is something to read, if the page can be dragged there. */
  scrollWidth: number
  innerWidth: number
  /** Whether phone numbers can be clicked; missing where none is shown. */
  telClicavel: boolean
  whatsapp: boolean
  /** Whether there is another way to ask for an appointment or an answer. */
  agendamento: boolean
  /** The version of jQuery; empty when the page has none, or doesn't tell. */
  jquery: string
  flash: boolean
  frameset: boolean
  /** How many tables the page is laid out with; 0 where most of its text stands outside of tables. */
  tabelasDeLayout: number
  /** How many letters can be read; missing where a picture may say more. */
  textoVisivel: number
  imagens: { n: number; bytes: number; maior: number }
  titulo: string
  descricao: string
  generator: string
  schemaLocalBusiness: boolean
  ogImage: boolean
  analytics: boolean
  favicon: boolean
  formularios: number
  formEmHttp: boolean
  /** The newest year that the footer claims; 0 without any. */
  anoCopyright: number
  /** How long it took until there was something to see; 0 when that can't be told. */
  msAteVer: number
  /** What stands there in place of a site. */
  estacionado: '' | 'à venda' | 'provisório' | 'barreira'
}

/** How opening the site went. */
export interface AberturaDoSite {
  abriu: boolean
  status: number
  /** Where the site was in the end. */
  url: string
  /** The site answers, though not in a way that a browser calls safe. */
  soHttp: boolean
  /** The site took so long that a visitor would have left. */
  demorou: boolean
}
