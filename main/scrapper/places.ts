import type { Resultado } from '../../shared/registros/resultado'
import type { Lead, Pin } from '../../shared/registros/scrapper'

/** The month's free requests are used up. */
export class CotaEsgotada extends Error {
  override readonly name = 'CotaEsgotada'
}

export interface BuscaNoGoogle {
  chave: string
  nicho: string
  pin: Pin
  /** How many leads are wanted. */
  alvo: number
  /** Free requests left this month. */
  restam: () => number
  /** Books requests; to be waited for, so that none is forgotten if the application ends. */
  gastou: (requisicoes: number) => Promise<void>
}

/** One niche around one pin. Fails with `CotaEsgotada`, or with the reason that Google gives. */
export async function buscarNoGoogle(busca: BuscaNoGoogle): Promise<Lead[]> {
  throw new Error(`por fazer: ${busca.nicho}`)
}

export async function testarChave(chave: string): Promise<Resultado> {
  throw new Error(`por fazer: ${chave.length}`)
}
