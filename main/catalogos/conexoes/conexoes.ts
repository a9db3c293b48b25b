// The public registry of MCP servers, asked for what people search there.
import type { Envio, Resposta } from '../../../shared/contrato'
import type { ConexaoDoRegistro } from '../../../shared/registros/conexoes'
import { recusa } from '../../../shared/registros/resultado'
import { ENDERECOS } from '../../base/rede/enderecos'
import { baixarJson } from '../../base/rede/rede'
import { cartaoDaConexao } from './cartaoDaConexao'
import { lerPagina, type McpIndexado } from './indexar'
import { dadosDeVarios } from './reposDoGithub'

const TETO = 4 * 1024 * 1024
const POR_BUSCA = 60
const VALIDADE_MS = 30_000
const MAX_CACHE = 60

type Criterios = Envio<'CATALOGO_CONEXOES'>

interface Guardada {
  quando: number
  pagina: Promise<McpIndexado[]>
}

/** Answers by the address that was asked, the oldest first. */
const cache = new Map<string, Guardada>()

function urlDeBusca(texto: string): string {
  const busca = new URLSearchParams({ version: 'latest', limit: String(POR_BUSCA) })
  // The registry searches in names, which have hyphens where people type spaces.
  const search = texto.trim().replace(/\s+/g, '-')
  if (search) busca.set('search', search)
  return `${ENDERECOS.registroMcp}/v0.1/servers?${busca}`
}

async function trazer(url: string): Promise<McpIndexado[]> {
  const pagina = lerPagina(await baixarJson(url, { tetoBytes: TETO }))
  if (!pagina) throw new Error('resposta sem servidores')
  return pagina
}

/**
 * Asks the registry. The same search within half a minute gets the same answer, also while that is still on
 * its way.
 */
function buscarMcps(texto: string): Promise<McpIndexado[]> {
  const url = urlDeBusca(texto)
  const guardada = cache.get(url)
  if (guardada && Date.now() - guardada.quando < VALIDADE_MS) return guardada.pagina
  const pagina = trazer(url)
  cache.delete(url)
  if (cache.size === MAX_CACHE) cache.delete(cache.keys().next().value!)
  cache.set(url, { quando: Date.now(), pagina })
  pagina.catch(() => cache.delete(url))
  return pagina
}

/** Whether a server may be among the answers. */
function filtroDe(criterios: Criterios) {
  const { soLocais, soCertificados, origem, semCredencial, estrelasMin, estrelasMax } = criterios
  const publicador = criterios.publicador?.trim().toLowerCase()
  return ({ onde, faixa, certificado, ...servidor }: ConexaoDoRegistro): boolean =>
    (!soLocais || onde === 'local') &&
    (!estrelasMin || (faixa !== null && faixa >= estrelasMin)) &&
    (!estrelasMax || (faixa !== null && faixa <= estrelasMax)) &&
    (!soCertificados || certificado) &&
    (origem !== 'dominio' || certificado) &&
    (origem !== 'github' || (servidor.publicador !== null && !certificado)) &&
    (!publicador || servidor.publicador?.toLowerCase() === publicador) &&
    (!semCredencial || servidor.precisaConfigurar === 0)
}

export async function buscarConexoes(criterios: Criterios): Promise<Resposta<'CATALOGO_CONEXOES'>> {
  const servidores = await buscarMcps(criterios.texto ?? '').catch(() => null)
  if (!servidores) return { ...recusa('não consegui falar com o registro de MCP'), itens: [] }
  const repos = await dadosDeVarios(servidores.flatMap(({ repo }) => repo ?? []))
  const itens = servidores.map(servidor => cartaoDaConexao(servidor, repos.get(servidor.repo ?? '')))
  return { ok: true, itens: itens.filter(filtroDe(criterios)) }
}
