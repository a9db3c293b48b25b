import { setTimeout as pausa } from 'node:timers/promises'

/** Time, as those need it who wait for long: the machine may sleep, and its clock be changed. */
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
