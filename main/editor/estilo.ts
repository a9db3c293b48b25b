// A change of the site's own style sheet: of the token that holds the value, or else of the selector's rule.
import type { Resultado } from '../../shared/registros/resultado'
import { recusa } from './arquivo'

interface Mudanca {
  seletor: string
  prop: string
  valor: string
  valorAtual: string | null
}

/** To be called as a step of the site's queue. */
export const editarEstilo = async (
  _realRoot: string,
  _mudanca: Mudanca,
): Promise<Resultado<{ detalhe: string }>> => recusa('ainda não')
