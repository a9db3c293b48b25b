import type { Envio, Resposta } from '../../shared/contrato'
import { recusa } from '../../shared/registros/resultado'
import type { HandlerDeps } from './deps'

export async function projetoDoLead(
  _deps: HandlerDeps,
  _pedido: Envio<'SCRAPPER_PROJETO'>,
): Promise<Resposta<'SCRAPPER_PROJETO'>> {
  return recusa('este lead não existe mais')
}
