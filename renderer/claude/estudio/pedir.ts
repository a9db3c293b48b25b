import type { Resultado } from '../../../shared/registros/resultado'
import { avisar, SITE_MUDOU } from '../../base/avisos/avisos'

/** Tells the person why something wasn't done, in those words when nobody knows, and answers null then. */
export async function pedir<Certo>(
  pedido: Promise<Resultado<Certo>>,
  senao = 'não deu',
): Promise<Certo | null> {
  try {
    const resposta = await pedido
    if (resposta.ok) return resposta
    if (resposta.motivo !== 'cancelado') avisar(resposta.motivo || senao, 'erro')
  } catch (erro) {
    avisar((erro as Error).message === 'E_NO_PROJECT' ? SITE_MUDOU : senao, 'erro')
  }
  return null
}

/** For what takes something away. Whether it's gone, the list tells. */
export const tirar = (pedido: Promise<unknown>) => pedir(pedido.then(() => ({ ok: true }) as const))
