const RESPIRO_MS = 400

/**
 * To be called when a list is about to change. The second click of a double one is meant for what was there, not for what has
 * just slid under the pointer.
 */
export const respirar = (lista: Element | null): void =>
  void lista?.animate([{ pointerEvents: 'none' }, { pointerEvents: 'none' }], RESPIRO_MS)
