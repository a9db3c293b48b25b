// What the operations of the page's API are made of. Each names its request by key, and that request's schema gives the
// type of the payload: a wrong, forgotten or surplus field doesn't compile.
import { EMIT, type Evento, INVOKE, type Pedido } from '../../shared/canais'
import type { Carga, Envio, Resposta } from '../../shared/contrato'
import type { Envelope } from '../../shared/registros/envelope'

/** The two ways through which messages cross to the main process and back. */
export interface Ponte {
  invoke(channel: string, payload: unknown): Promise<Envelope<unknown>>
  /** Answers the function that ends this subscription and no other. */
  on(channel: string, callback: (payload: unknown) => void): () => void
}

export function operacoes({ invoke, on }: Ponte) {
  async function envia<P extends Pedido>(pedido: P, dados: Envio<P>): Promise<Resposta<P>> {
    // Electron's own failures name the channel, which is none of the page's business.
    const falhou = (): Envelope<never> => ({ ok: false, codigo: 'E_INTERNAL' })
    // Fields that the page didn't give stay out.
    const dadas = Object.entries(dados).filter(([, valor]) => valor !== undefined)
    const resposta = await invoke(INVOKE[pedido], Object.fromEntries(dadas)).catch(falhou)
    if (!resposta.ok) throw new Error(resposta.codigo)
    return resposta.valor as Resposta<P>
  }

  return {
    envia,

    /** Sends its one argument as it is. */
    repassa:
      <P extends Pedido>(pedido: P) =>
      (dados: Envio<P>) =>
        envia(pedido, dados),

    /** Each call subscribes anew, even with a callback that already listens. */
    ouve:
      <E extends Evento>(evento: E) =>
      (callback: (carga: Carga<E>) => void) =>
        on(EMIT[evento], carga => callback(carga as Carga<E>)),
  }
}

/** The page learns when the request is done, not what came of it. */
export const semResposta =
  <A extends unknown[]>(operacao: (...valores: A) => Promise<unknown>) =>
  async (...valores: A): Promise<void> => {
    await operacao(...valores)
  }

/** Nothing but these fields, whatever else the record holds. */
export const so = <T extends object, C extends keyof T>(registro: T, ...campos: C[]) =>
  Object.fromEntries(campos.map(campo => [campo, registro[campo]])) as Pick<T, C>
