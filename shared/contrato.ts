// What a request may carry and what it answers, for all three sides at once: the gate and the handlers of the
// main process, the page bridge, and through the bridge's type every screen. A wrong payload or answer doesn't
// compile on either side.
import type { Evento, Pedido } from './canais'
import type { ESQUEMAS } from './esquemas/esquemas'
import type { Valor } from './leitores'
import type { Eventos } from './registros/eventos'
import type { Respostas } from './registros/respostas'

/** The kind under which a window or view is known to the request gate. */
export type SenderKind = 'app' | 'preview' | 'ferramenta'

/**
 * A request's payload, as the page sends it and as the handler gets it: schemas judge, they don't convert.
 */
export type Envio<P extends Pedido> = Valor<(typeof ESQUEMAS)[P]>
export type Resposta<P extends Pedido> = Respostas[P]
/** What an event carries to the page. */
export type Carga<E extends Evento> = Eventos[E]

export type Atendente<P extends Pedido> = (
  dados: Envio<P>,
  kind: SenderKind,
) => Resposta<P> | Promise<Resposta<P>>
/** A handler for each request kind; a module of handlers answers some of them. */
export type Atendentes = { [P in Pedido]: Atendente<P> }
