import type { Resultado } from '../../shared/registros/resultado'
import { avisar, SITE_MUDOU } from '../avisos/avisos'

let ultimo: Promise<unknown> = Promise.resolve()

/** Changes of the site leave one at a time, in the order in which the person made them. */
export function naVez<T>(pedido: () => Promise<T>): Promise<T> {
  const feito = ultimo.then(pedido)
  ultimo = feito.catch(() => undefined)
  return feito
}

const FALHAS = new Map([
  ['E_SCHEMA', 'não coube: o texto é longo demais. encurte e tente de novo'],
  ['E_NO_PROJECT', SITE_MUDOU],
])

/** Sends a change when its turn has come. The person hears of one that wasn't made. Answers whether it was. */
export async function mudar(pedido: () => Promise<Resultado>): Promise<boolean> {
  const resposta = await naVez(pedido).catch((erro: Error) => ({
    ok: false as const,
    motivo: FALHAS.get(erro.message),
  }))
  if (!resposta.ok) avisar(resposta.motivo || 'não deu', 'erro')
  return resposta.ok
}
