import type { Resultado } from '../../../shared/registros/resultado'
import { avisar, SITE_MUDOU } from '../../base/avisos/avisos'

/** Says what was done last in the Studio, in place of what was done before. */
export const contar = (feito: string): void => avisar(feito, 'ok', 'estúdio')

/** Answers what was asked for, or null after telling the person why it wasn't done; `senao` is said when nobody knows why. */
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

/** For requests that remove something. Whether it is gone, the list shows. */
export const tirar = (pedido: Promise<unknown>) => pedir(pedido.then(() => ({ ok: true }) as const))
