// The kinds of operation that the page's API is made of. Each names its request by key, and takes its parameters'
// types from that request's schema: a wrong, forgotten or surplus field doesn't compile.
import { EMIT, type Evento, INVOKE, type Pedido } from '../../shared/canais'
import type { Carga, Envio, Resposta } from '../../shared/contrato'
import type { Envelope } from '../../shared/registros/envelope'
import type { Parametro } from './parametros'

/** The two ways through which messages cross to the main process and back. */
export interface Ponte {
  invoke(channel: string, payload: unknown): Promise<Envelope<unknown>>
  /** Answers the function that ends this subscription and no other. */
  on(channel: string, callback: (payload: unknown) => void): () => void
}

type Campo<T> = keyof T & string
type Obrigatorio<T> = { [C in Campo<T>]: undefined extends T[C] ? never : C }[Campo<T>]
type Completo<T, C extends string[]> =
  Obrigatorio<T> extends C[number] ? unknown : { falta: Exclude<Obrigatorio<T>, C[number]> }

type Parametros<T, C> = C extends [infer Primeiro extends keyof T & string, ...infer Resto]
  ? [...Parametro<Primeiro, T[Primeiro]>, ...Parametros<T, Resto>]
  : []

export function operacoes({ invoke, on }: Ponte) {
  async function envia<P extends Pedido>(pedido: P, dados: Envio<P>): Promise<Resposta<P>> {
    // Electron's own failures name the channel, which is none of the page's business.
    const falhou = (): Envelope<never> => ({ ok: false, codigo: 'E_INTERNAL' })
    const resposta = await invoke(INVOKE[pedido], dados).catch(falhou)
    if (!resposta.ok) throw new Error(resposta.codigo)
    return resposta.valor as Resposta<P>
  }

  return {
    envia,

    /** Sends each argument under the name in its place; what isn't given stays out. */
    pede:
      <P extends Pedido, C extends Campo<Envio<P>>[]>(pedido: P, ...campos: C & Completo<Envio<P>, C>) =>
      (...valores: Parametros<Envio<P>, C>) => {
        const dados = campos.map((campo, i) => [campo, valores[i]]).filter(([, valor]) => valor !== undefined)
        return envia(pedido, Object.fromEntries(dados) as Envio<P>)
      },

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

/** The page learns when it is done, not what came of it. */
export const semResposta =
  <A extends unknown[]>(operacao: (...valores: A) => Promise<unknown>) =>
  async (...valores: A): Promise<void> => {
    await operacao(...valores)
  }

const vazio = (valor: unknown) => valor === '' || (Array.isArray(valor) && valor.length === 0)

/** An empty text or list counts as not given. */
export const semVazios =
  <A extends unknown[], R>(operacao: (...valores: A) => R) =>
  (...valores: A) =>
    operacao(...(valores.map(valor => (vazio(valor) ? undefined : valor)) as A))

/** Nothing but these fields, whatever else the record holds. */
export const so = <T extends object, C extends keyof T>(registro: T, ...campos: C[]) =>
  Object.fromEntries(campos.map(campo => [campo, registro[campo]])) as Pick<T, C>
