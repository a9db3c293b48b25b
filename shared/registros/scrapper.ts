import type { Envio } from '../contrato'

/** A field of a lead that Claude can research. */
export type CampoDeIa = Envio<'SCRAPPER_ESTIMAR'>['campos'][number]

export type PedidoDeBusca = Envio<'SCRAPPER_BUSCAR'>
/** An area of the map. */
export type Pin = PedidoDeBusca['pins'][number]
/** What a lead must have to be kept. */
export type Requisito = PedidoDeBusca['obriga'][number]

/** What a look at a lead's site found; a defect is an argument for a new one. */
export interface Analise {
  quando: string
  url: string
  abriu: boolean
  status: number
  achados: { id: string; texto: string; ruim: boolean }[]
  nota: number
  temHeroCelular: boolean
}

/** A local business found on the map. Texts are empty until somebody finds them. */
export interface Lead {
  id: string
  nome: string
  nicho: string
  telefone: string
  /** The address of the business's own site. */
  site: string
  /** A page on somebody's service, such as Linktree or iFood, that the map gives in place of a site. */
  perfil: string
  instagram: string
  /** Also true as long as nobody knows: then there is no address in `site`. */
  temSite: boolean
  temInstagram: boolean
  siteScan: number | null
  analise: Analise | null
  avaliacao: number
  numAvaliacoes: number
  temWhatsapp: boolean
  cidade: string
  estado: string
  lat: number
  lng: number
  mapsUrl: string
  fonte: 'api' | 'local'
  email: string
  facebook: string
  responsavel: string
  resumo: string
  /** Fields already researched, whether found or not. */
  enriquecido: CampoDeIa[]
  /**
   * The message for this lead on WhatsApp, as the person has left it. Campaigns send it. Older versions kept those for other
   * channels here too.
   */
  abordagem: string
  abordagemPorEmail?: string
  abordagemNoInstagram?: string
  /** The larger it is, the better the opportunity. */
  score: number
  categoria: 'sem_presenca' | 'sem_site' | 'site_ruim' | 'site_medio' | 'ativo'
  criadoEm: string
}

/** What the page knows of each lead: with tens of thousands of them, every field counts. */
export type LeadNaTela = Omit<
  Lead,
  | 'perfil'
  | 'siteScan'
  | 'avaliacao'
  | 'numAvaliacoes'
  | 'estado'
  | 'lat'
  | 'lng'
  | 'mapsUrl'
  | 'fonte'
  | 'resumo'
  | 'enriquecido'
  | 'criadoEm'
>

/** The month's free requests to Google's search for businesses. */
export interface CotaDoMes {
  mes: string
  usadas: number
  limite: number
}

export interface EstadoDoScrapper {
  temChave: boolean
  chaveHint: string
  /** Where the person gets a key. */
  googleCloud: string
  cota: CotaDoMes
  leads: number
  totalDeNichos: number
  /** Address of the map's tiles, empty when their server didn't start. */
  mapa: string
  temIa: boolean
}

export interface GrupoDeNichos {
  nome: string
  icone: string
  nichos: string[]
}

export interface Limites {
  min: number
  max: number
}

export interface EstimativaDaBusca {
  requisicoes: Limites
  tokens: Limites
  leads: Limites
  usaIa: boolean
}

export interface EstimativaNaTela extends EstimativaDaBusca {
  /** Requests left this month. */
  restam: number
  texto: { tokens: string; leads: string }
}

export interface GastoDeTokens {
  entrada: number
  saida: number
}

export interface ResultadoDaBusca {
  ok: boolean
  novos: number
  repetidos: number
  filtrados: number
  requisicoes: number
  tokens: GastoDeTokens
  erros: string[]
  resumo: string
}

export interface ProgressoDaBusca {
  fase: 'buscando' | 'lendo' | 'pesquisando' | 'guardando' | 'pronto'
  /** Which area is being searched, by its place in the request; the last one when the search is over. */
  pin: number
  /** The areas that were searched, by their places in the request. */
  prontas: number[]
  nicho: string
  feitos: number
  total: number
  achados: number
  detalhe: string
}

export interface ProgressoDoLote {
  feitos: number
  total: number
  /** The name of the lead in hand; empty at the end. */
  atual: string
  /** The lead that was done before `atual`, as it is now. */
  pronto?: Lead
}

export interface PrintDoSite {
  /** A data URL. */
  imagem: string
  deCache: boolean
}

/** The message template, with its variations. */
export type Molde = Envio<'SCRAPPER_MOLDE_GRAVAR'>

/**
 * Why a campaign doesn't write to a lead any more. "talvez" was sent and never seen to arrive; "ja-escrito" had got messages
 * before, from wherever the person writes.
 */
export type Desfecho = 'enviado' | 'talvez' | 'ja-escrito' | 'sem-whatsapp'

export interface ResumoDaCampanha {
  situacao: 'rodando' | 'parada' | 'terminada'
  /** Why the campaign has stopped. */
  motivo: string
  /** WhatsApp has restricted the account: nobody is to be talked into going on. */
  restrita: boolean
  total: number
  enviados: number
  jaEscritos: number
  semWhatsapp: number
  /** How many were sent and never seen to arrive. */
  naoConfirmados: number
  falharam: number
  restam: number
  enviadosHoje: number
  tetoDeHoje: number
  /** The lead being written to, empty between two messages. */
  agora: string
  /** How many ms there are until the next step. */
  emMs: number
  /**
   * Why the next step isn't a message, and when that comes: "fora do horário de envio (9h às 19h) — continua
   * amanhã às 9h".
   */
  espera: string
  /** Leads that no campaign writes to again, the oldest first. None leaves this list unless the person puts it back. */
  feitos: { id: string; desfecho: Desfecho }[]
  /**
   * Ids of the campaign's leads that have got nothing yet, in the order in which a new start would write to
   * them.
   */
  faltam: string[]
  /**
   * Ids of leads that a new start writes to after all others: this one has failed with them, or the person has put
   * them back.
   */
  porUltimo: string[]
  /** Seconds between two messages. */
  intervalo: Limites
}
