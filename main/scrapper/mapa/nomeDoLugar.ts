// What the place under a pin is called. A public service answers, kept up by volunteers for everybody: it wants one question a
// second at the most and none twice, so each answer is kept.
import { setTimeout as pausa } from 'node:timers/promises'
import { emUmaLinha, mapa, texto } from '../../../shared/leitores'
import { emDados } from '../../base/disco/dados'
import { Arquivo, json } from '../../base/disco/disco'
import { vagas } from '../../base/processos/vagas'
import { ENDERECOS } from '../../base/rede/enderecos'
import { baixarJson } from '../../base/rede/rede'
import { lerUrl } from '../../base/security/windows/enderecos'

const INTERVALO_MS = 1_000
const PRAZO_MS = 10_000
const CABECALHOS = {
  accept: 'application/json',
  'user-agent': 'Mivo-Scrapper/1.0 (aplicativo local de prospecção)',
}
/** The longest name that a search accepts for an area. */
const MAX_NOME = 120

/** Fields of an answer that may hold the name, the best first. */
const LUGARES = ['city', 'town', 'village', 'suburb', 'municipality']

/**
 * The name in an answer: undefined when that makes no sense, empty where there is no place, as in the sea.
 */
export function lerNome(resposta: unknown): string | undefined {
  const { address, display_name, error } = mapa(resposta) ?? {}
  if (error === 'Unable to geocode') return ''
  const nomes = [...LUGARES.map(campo => mapa(address)?.[campo]), texto(display_name)?.split(',', 1)[0]]
  return nomes.map(nome => emUmaLinha(nome, MAX_NOME)).find(Boolean)
}

async function perguntar(lat: number, lng: number): Promise<string | undefined> {
  // Should the service turn us away, people can name another one without a new version of Mivo.
  const servico = process.env.MIVO_NOMINATIM || ENDERECOS.nominatim
  // At this zoom the answer is a town and no street.
  const parametros = new URLSearchParams({
    lat: `${lat}`,
    lon: `${lng}`,
    format: 'json',
    zoom: '10',
    'accept-language': 'pt-BR',
  })
  const url = `${servico.replace(/\/$/, '')}/reverse?${parametros}`
  const opcoes = { hosts: [lerUrl(servico)?.hostname ?? ''], cabecalhos: CABECALHOS, timeoutMs: PRAZO_MS }
  return baixarJson(url, opcoes).then(lerNome, () => undefined)
}

const umaPorVez = vagas(1)
let ultima = Number.NEGATIVE_INFINITY

/** The name of the place; empty when it has none or the service doesn't answer. */
export const nomeDoLugar = (lat: number, lng: number): Promise<string> =>
  umaPorVez(async () => {
    const nomes = new Arquivo(
      emDados('lugaresDoMapa'),
      json(lido => mapa(lido) ?? {}),
    )
    // A kilometre or so: pins that lie closer are in the same town.
    const aqui = `${lat.toFixed(2)},${lng.toFixed(2)}`
    const guardado = texto((await nomes.ler())[aqui])
    if (guardado !== undefined) return guardado
    await pausa(Math.max(0, ultima + INTERVALO_MS - performance.now()))
    const nome = await perguntar(lat, lng)
    ultima = performance.now()
    if (nome === undefined) return ''
    await nomes.mudar(atuais => ({ ...atuais, [aqui]: nome })).catch(() => {})
    return nome
  })
