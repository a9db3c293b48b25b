/** With less of it a page has said nothing yet. */
export const TEXTO_MINIMO = 200

/**
 * What a business's site shows of itself, at the width of a phone. What couldn't be told is missing: only what was seen may be
 * held against anybody.
 */
export interface MedidasDoSite {
  temViewport: boolean
  /** How far the page reaches that can be dragged to the side, as long as there is something to read. */
  scrollWidth: number
  innerWidth: number
  /** Missing where no phone number is shown that could be clicked. */
  telClicavel: boolean
  whatsapp: boolean
  /** Another way of asking for an appointment or an answer. */
  agendamento: boolean
  /** Its version; empty without one that can be read. */
  jquery: string
  flash: boolean
  frameset: boolean
  /** None where most of the text stands outside of them. */
  tabelasDeLayout: number
  /** How long it is; missing where a picture may say more. */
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
  msAteLoad: number
  /** What stands there in place of a site. */
  estacionado: '' | 'à venda' | 'provisório' | 'barreira'
}

/** How the load went. */
export interface AberturaDoSite {
  abriu: boolean
  status: number
  /** Where the site was in the end. */
  url: string
  /** It answers, though not in a way that a browser calls safe. */
  soHttp: boolean
  /** It took so long that a visitor would have left. */
  demorou: boolean
}
