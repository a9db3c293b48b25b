import { setTimeout as pausa } from 'node:timers/promises'

/**
 * The clock of a campaign, which waits for hours: the machine may sleep meanwhile, and its time be changed.
 */
export interface Relogio {
  /** What the machine's clock says. */
  data(): Date
  /** Milliseconds that only ever go on. */
  ms(): number
  /** Ends early when the signal says so. */
  esperar(ms: number, sinal?: AbortSignal): Promise<void>
}

export const RELOGIO: Relogio = {
  data: () => new Date(),
  ms: () => performance.now(),
  esperar: (ms, signal) => pausa(ms, undefined, { signal }).catch(() => {}),
}
