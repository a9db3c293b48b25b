import type { Resultado } from '../../../shared/registros/resultado'
import { avisar, SITE_MUDOU } from '../../base/avisos/avisos'

/** Tells the person how a request ended, and answers whether it succeeded. */
export async function avisarFim(pedido: Promise<Resultado>, feito: string): Promise<boolean> {
  try {
    const fim = await pedido
    if (fim.ok) avisar(feito)
    else avisar(`não deu: ${fim.motivo}`, 'erro')
    return fim.ok
  } catch (erro) {
    const mudou = (erro as Error).message === 'E_NO_PROJECT'
    avisar(`não deu: ${mudou ? SITE_MUDOU : 'tente de novo'}`, 'erro')
    return false
  }
}
