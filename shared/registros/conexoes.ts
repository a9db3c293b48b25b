import type { Faixa, Monograma, Verbete } from './catalogo'

export type GrupoDeConexoes =
  'publicar' | 'dados' | 'design' | 'codigo' | 'qualidade' | 'pagamentos' | 'busca' | 'negocio'

/** A connector of the application's own catalog, as it stands in one site. */
export interface ConexaoDoSite {
  id: string
  name: string
  group: GrupoDeConexoes
  blurb: string
  /** Every call of its tools asks the person. */
  sensitive: boolean
  enabled: boolean
  configured: boolean
  fields: { key: string; label: string; hint?: string }[]
}

/** A connector as this machine can switch it on for every site: one of the catalog, or one the person added. */
export interface ConexaoNoCatalogo {
  id: string
  nome: string
  grupo: GrupoDeConexoes | 'registro'
  grupoNome: string
  resumo: string
  sensivel: boolean
  pedeCredencial: boolean
  oficial: boolean
  autorizaNoNavegador: boolean
  /** What the person has to have with the service before it lets them in. */
  requisito?: string
  campos: CampoDaConexao[]
  /** Nothing that the connector needs is missing. */
  configurado: boolean
  /** What its tools add to each round of the agent; null until they were listed for the first time. */
  tokens: number | null
}

interface CampoDaConexao {
  /** The environment variable in which the connector gets the answer. */
  chave: string
  rotulo: string
  dica?: string
  /** The connector works without an answer. */
  opcional?: boolean
  guardado: boolean
}

/** A server of the public registry. */
export interface ConexaoDoRegistro {
  id: string
  nome: string
  titulo: string
  descricao: string
  versao: string
  onde: 'local' | 'remoto'
  /** The package with its exact version. */
  pacote: string | null
  enderecoRemoto: string | null
  repo: string | null
  site: string | null
  logoUrl: string | null
  monograma: Monograma
  envKeys: string[]
  /** How many of `envKeys` the server can't do without: the first ones. */
  precisaConfigurar: number
  /** Published under a domain of its own. */
  certificado: boolean
  publicador: string | null
  estrelas: number | null
  faixa: Faixa | null
  verbete: Verbete | null
}

/** A server of the public registry that the person added to this machine. */
export interface McpBaixado {
  id: string
  nome: string
  titulo: string
  descricao: string
  onde: 'local' | 'remoto'
  pacote: string | null
  url: string | null
  envKeys: string[]
  /** How many of `envKeys` the server can't do without: the first ones. */
  precisaConfigurar: number
  logoUrl: string | null
  /** The service's page for people. */
  site?: string | null
  baixadoEm: string
}

/** The web page of a connector. */
export interface FerramentaDeConexao {
  id: string
  nome: string
  titulo: string
  url: string
  logoUrl: string | null
  /** The service's dashboard, or the server's own address. */
  fonte: 'painel' | 'servidor'
}
