// Google's search for places, asked with the person's own key. An answered question counts in the month's allowance, and so
// does one whose answer was lost on its way here; one that Google refuses doesn't.

import {
  aoMenos,
  emUmaLinha,
  inteiroAparado,
  mapa,
  numeroAparado,
  ou,
  padrao,
  texto,
  uteis,
} from '../../../../shared/leitores'
import { type Resultado, recusa } from '../../../../shared/registros/resultado'
import type { Lead, Pin } from '../../../../shared/registros/scrapper'
import { buscar } from '../../../base/rede/buscar'
import { ENDERECOS } from '../../../base/rede/enderecos'
import { conferirUrl, lerComTeto } from '../../../base/rede/rede'
import { MASCARA } from '../../../base/security/redact'
import { cidadeEUf, comEndereco, novoLead } from '../../leads/lead'
import { dividirArea, MAX_SECAS, type ParteDaArea, POR_PAGINA } from './divisaoDaArea'

const PRAZO_MS = 20_000
const TETO_BYTES = 2 * 1024 * 1024
const MAX_NOME = 200

const CAMPO_DO_SITE = 'websiteUri'
const CAMPOS_BASE = [
  'places.id',
  'places.displayName',
  'places.nationalPhoneNumber',
  'places.rating',
  'places.userRatingCount',
  'places.location',
  'places.formattedAddress',
  'places.primaryTypeDisplayName',
  'places.businessStatus',
]
const camposDaBusca = (comSite: boolean) => [
  ...CAMPOS_BASE,
  ...(comSite ? [`places.${CAMPO_DO_SITE}`] : []),
  'nextPageToken',
]

/** The month's free requests are used up. */
export class CotaEsgotada extends Error {
  override readonly name = 'CotaEsgotada'

  constructor() {
    super('a cota gratuita do mês acabou — a busca para aqui para não gerar cobrança')
  }
}

/** A question without a usable answer. Its message may be shown to the person. */
class SemResposta extends Error {
  constructor(
    motivo: string,
    /** Google may have counted the question all the same. */
    readonly contou: boolean,
    /** Google refuses only the businesses' websites, not the rest of the question. */
    readonly recusaSites = false,
  ) {
    super(motivo)
  }
}

/** What a refusal of Google's means, by the reason that it gives or else by its status. */
const MOTIVOS = new Map([
  ['API_KEY_INVALID', 'esta chave não vale. copie-a inteira no Google Cloud e cole de novo'],
  ['SERVICE_DISABLED', 'falta ativar a Places API (New) no projeto desta chave'],
  ['BILLING_DISABLED', 'o projeto desta chave está sem faturamento'],
  ['PERMISSION_DENIED', 'esta chave não pode buscar lugares'],
  ['RESOURCE_EXHAUSTED', 'o projeto desta chave chegou ao limite dele'],
  ['INTERNAL', 'o Google falhou. tente de novo daqui a pouco'],
  ['UNAVAILABLE', 'o Google falhou. tente de novo daqui a pouco'],
])

const lerMotivos = uteis(detalhe => texto(mapa(detalhe)?.reason))

/** Google's own words are in English: a sentence that anybody can read comes first. */
function mensagemDeErro(erro: Record<string, unknown> | undefined, http: number): string {
  const status = texto(erro?.status) ?? ''
  const mensagem = texto(erro?.message) || status || `HTTP ${http}`
  const motivo = [...(lerMotivos(erro?.details) ?? []), status].find(nome => MOTIVOS.has(nome))
  return `${MOTIVOS.get(motivo ?? '') ?? 'o Google recusou a busca'} — ${mensagem}`
}

/** Errors of a connection that broke while it was in use: Google may have heard the question. */
const CAIU = ['ECONNRESET', 'EPIPE', 'UND_ERR_SOCKET']

function lerCorpo(corpo: Uint8Array): Record<string, unknown> | undefined {
  try {
    return mapa(JSON.parse(new TextDecoder().decode(corpo)))
  } catch {
    return undefined
  }
}

/** Fails with `SemResposta`. */
async function perguntar(chave: string, campos: readonly string[], pedido: object) {
  const signal = AbortSignal.timeout(PRAZO_MS)
  let resposta: Response | undefined
  let corpo: Uint8Array
  try {
    resposta = await buscar(conferirUrl(`${ENDERECOS.googlePlaces}/v1/places:searchText`), {
      method: 'POST',
      headers: {
        'Content-Type': 'application/json',
        'X-Goog-Api-Key': chave,
        'X-Goog-FieldMask': campos.join(),
      },
      body: JSON.stringify({ ...pedido, languageCode: 'pt-BR' }),
      redirect: 'error',
      signal,
    })
    corpo = await lerComTeto(resposta, TETO_BYTES)
  } catch (erro) {
    if (signal.aborted) throw new SemResposta('o Google demorou demais para responder', true)
    const { code } = Object((erro as Error).cause)
    throw new SemResposta(
      'não consegui falar com o Google. confira a sua internet',
      resposta?.ok || CAIU.includes(code),
    )
  }
  const lido = lerCorpo(corpo)
  if (resposta.ok && !lido) throw new SemResposta('a resposta do Google não deu para ler', true)
  if (resposta.ok && !lido?.error) return lido!
  const erro = mapa(lido?.error)
  // Some refusals name the key.
  const motivo = mensagemDeErro(erro, resposta.status).replaceAll(chave, MASCARA)
  throw new SemResposta(motivo, false, JSON.stringify(erro)?.includes(CAMPO_DO_SITE))
}

const grau: (valor: unknown) => number = valor => (Number.isFinite(valor) ? (valor as number) : 0)

const lerLugar = aoMenos({
  id: padrao(/./),
  displayName: ou({}, mapa),
  nationalPhoneNumber: ou('', texto),
  rating: ou(0, numeroAparado(5)),
  userRatingCount: ou(0, inteiroAparado(Number.MAX_SAFE_INTEGER)),
  location: ou({}, mapa),
  formattedAddress: ou('', texto),
  businessStatus: ou('', texto),
  [CAMPO_DO_SITE]: ou('', texto),
})

/** Undefined for a place without an id, and for a business that has closed for good. */
export function lugarParaLead(achado: unknown, nicho: string): Lead | undefined {
  const lugar = lerLugar(achado)
  if (!lugar || lugar.businessStatus === 'CLOSED_PERMANENTLY') return undefined
  return novoLead({
    id: `gm_${lugar.id}`,
    nome: emUmaLinha(lugar.displayName.text, MAX_NOME) || nicho,
    nicho,
    telefone: lugar.nationalPhoneNumber,
    site: lugar.websiteUri,
    avaliacao: lugar.rating,
    numAvaliacoes: lugar.userRatingCount,
    ...cidadeEUf(lugar.formattedAddress),
    lat: grau(lugar.location.latitude),
    lng: grau(lugar.location.longitude),
    mapsUrl: `${ENDERECOS.google}/maps/place/?q=place_id:${lugar.id}`,
    fonte: 'api',
  })
}

export interface BuscaNoGooglePlaces {
  chave: string
  nicho: string
  pin: Pin
  /** How many leads are wanted. */
  alvo: number
  /** How many free requests are left this month. */
  restam: () => number
  /** Counts one request; to be waited for, so that none is forgotten if the application ends. */
  gastou: () => Promise<void>
}

const SEM_SITES = 'esta chave não dá acesso aos sites. analise os leads para saber quem tem um'

/** One niche around one pin. Fails with `CotaEsgotada`, or with the reason why there is nothing at all. */
export async function buscarNoGooglePlaces(
  busca: BuscaNoGooglePlaces,
): Promise<{ leads: Lead[]; erros: string[] }> {
  const { chave, nicho, pin, alvo, restam, gastou } = busca
  if (!restam()) throw new CotaEsgotada()
  const achados = new Map<string, Lead>()
  const erros = new Set<string>()
  let comSite = true

  const pedirPagina = async (pedido: object): Promise<Record<string, unknown>> => {
    try {
      const pagina = await perguntar(chave, camposDaBusca(comSite), pedido)
      await gastou()
      return pagina
    } catch (erro) {
      if (!(erro instanceof SemResposta)) throw erro
      if (erro.contou) await gastou()
      if (!comSite || !erro.recusaSites) throw erro
      comSite = false
      erros.add(SEM_SITES)
      return pedirPagina(pedido)
    }
  }

  const percorrer = async ({ onde, paginas }: ParteDaArea) => {
    let pageToken: unknown
    for (let lidas = 0; lidas < paginas && achados.size < alvo && restam(); lidas++) {
      const textQuery = `${nicho} ${pin.rotulo}`.trim()
      const { places, nextPageToken } = await pedirPagina({
        textQuery,
        pageSize: POR_PAGINA,
        ...onde,
        pageToken,
      })
      for (const lead of uteis(lugar => lugarParaLead(lugar, nicho))(places) ?? [])
        if (!achados.has(lead.id)) achados.set(lead.id, comSite ? lead : comEndereco(lead, undefined))
      if (!nextPageToken) return
      pageToken = nextPageToken
    }
  }

  let secas = 0
  for (const area of dividirArea(pin, alvo)) {
    const antes = achados.size
    try {
      await percorrer(area)
    } catch (erro) {
      // Businesses that were found have been paid for, so they are kept.
      if (!(erro instanceof SemResposta) || !achados.size) throw erro
      erros.add(erro.message)
    }
    secas = achados.size - antes < 2 ? secas + 1 : 0
    if (secas === MAX_SECAS) break
  }
  if (!restam() && achados.size < alvo) erros.add(new CotaEsgotada().message)
  return { leads: [...achados.values()].slice(0, alvo), erros: [...erros] }
}

/** Asks for ids only, which don't count in the month's allowance. */
export async function testarChave(chave: string): Promise<Resultado> {
  try {
    await perguntar(chave, ['places.id'], { textQuery: 'padaria', pageSize: 1 })
    return { ok: true }
  } catch (erro) {
    return recusa((erro as Error).message)
  }
}
