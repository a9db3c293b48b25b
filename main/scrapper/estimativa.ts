/*
 * Declares the signature that turns a search request into its estimate; a call throws.
 */
import type { Envio } from '../../shared/contrato'
import type { EstimativaDaBusca } from '../../shared/registros/scrapper'

export function estimarCusto(pedido: Envio<'SCRAPPER_ESTIMAR'>): EstimativaDaBusca {
  throw new Error(`por fazer: ${pedido.alvo}`)
}
