// A step of a search is one niche around one pin, taken with Google's service or by reading the map's page.
// Both answer alike, and neither throws: what went wrong is told beside what was found.
import type { GastoDeTokens, Lead } from '../../../shared/registros/scrapper'
import { type ClaudeDoScrapper, SEM_GASTO } from '../claude/perguntar'
import { type BuscaNoGoogleMaps, buscarNoGoogleMaps } from './googleMaps/googleMaps'
import type { VistaDoMapa } from './googleMaps/vista'
import { gastar, lerCota } from './googlePlaces/cota'
import { buscarNoGooglePlaces, CotaEsgotada } from './googlePlaces/googlePlaces'

export interface Passo {
  leads: readonly Lead[]
  /** Ids of businesses that were found and are known already. */
  conhecidos: readonly string[]
  erros: readonly string[]
  /** Why the step failed, if the next one would fail for the same reason; else empty. */
  falha: string
  requisicoes: number
  gasto: GastoDeTokens
  /** After this no further step makes sense. */
  acabou: boolean
}

const NADA: Passo = {
  leads: [],
  conhecidos: [],
  erros: [],
  falha: '',
  requisicoes: 0,
  gasto: SEM_GASTO,
  acabou: false,
}

function falhou(onde: string, erro: unknown): Passo {
  const falha = `${onde}: ${(erro as Error).message}`
  return { ...NADA, falha, erros: [falha] }
}

export async function passoNoGooglePlaces(
  chave: string,
  { nicho, pin, alvo }: Pick<BuscaNoGoogleMaps, 'nicho' | 'pin' | 'alvo'>,
): Promise<Passo> {
  let requisicoes = 0
  let cota = await lerCota()
  const restam = () => Math.max(0, cota.limite - cota.usadas)
  const gastou = async () => {
    requisicoes += 1
    cota = await gastar()
  }
  try {
    const { leads, erros } = await buscarNoGooglePlaces({ chave, nicho, pin, alvo, restam, gastou })
    return { ...NADA, leads, requisicoes, erros: erros.map(erro => `Google: ${erro}`) }
  } catch (erro) {
    return { ...falhou('Google', erro), requisicoes, acabou: erro instanceof CotaEsgotada }
  }
}

export async function passoNoGoogleMaps(
  ia: ClaudeDoScrapper | null,
  vista: VistaDoMapa | null,
  busca: BuscaNoGoogleMaps,
): Promise<Passo> {
  if (!ia || !vista) return { ...NADA, erros: ['o navegador do modo local não subiu'], acabou: true }
  try {
    const { barrado, ...lidos } = await buscarNoGoogleMaps(vista, ia, busca)
    return { ...NADA, ...lidos, acabou: barrado }
  } catch (erro) {
    return falhou('modo local', erro)
  }
}
