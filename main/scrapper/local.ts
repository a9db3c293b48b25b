import type { GastoDeTokens, Lead, Pin } from '../../shared/registros/scrapper'
import type { ClaudeDoScrapper } from './claude'
import type { NavegadorDoScrapper } from './navegador'

export interface BuscaNoMapa {
  nicho: string
  pin: Pin
  /** How many leads are wanted. */
  alvo: number
  /** Told of each stage, in words for the person. */
  aoAndar: (etapa: string) => void
}

export interface LidosNoMapa {
  leads: Lead[]
  gasto: GastoDeTokens
  erros: string[]
  /** Google takes us for a robot: nothing more may be asked of it now. */
  barrado: boolean
}

/** One niche around one pin, read from the page that everybody sees. */
export async function buscarNoLocal(
  navegador: NavegadorDoScrapper,
  ia: ClaudeDoScrapper,
  busca: BuscaNoMapa,
): Promise<LidosNoMapa> {
  throw new Error(`por fazer: ${busca.nicho} ${ia.cwd} ${Boolean(navegador)}`)
}
