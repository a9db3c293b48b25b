/** The only failures that a request can return to the page. */
export type CodigoPublico =
  | 'E_SENDER'
  | 'E_FRAME_GONE'
  | 'E_SUBFRAME'
  | 'E_ORIGIN'
  | 'E_SCHEMA'
  | 'E_NO_PROJECT'
  | 'E_CONTAINMENT'
  | 'E_SEM_CLAUDE'
  | 'E_PROGRAMAS'
  | 'E_FEATURE'
  | 'E_INTERNAL'

/**
 * How an answer travels from the gate to the bridge. Electron words a handler's exception as a sentence that
 * names the channel; so the gate never throws, and the bridge turns a refusal back into a rejection whose
 * message is the bare code.
 */
export type Envelope<T> = { ok: true; valor: T } | { ok: false; codigo: CodigoPublico }
