// A full disk refuses whatever Mivo stores, and each screen only knows what has failed there. So the notice of any failure right
// after such a refusal begins with the reason.

const CHEIO = 'o disco está cheio, libere espaço'
/** The main process tells of the refusal before it answers the request. */
const EXPLICA_MS = 1_000

let recusou = Number.NEGATIVE_INFINITY
let dito = Number.NEGATIVE_INFINITY

export function discoRecusou(): void {
  recusou = performance.now()
}

/** For how long nobody has been told that the disk is full. */
export const semDizer = (): number => performance.now() - dito

export function comMotivo(falha: string): string {
  if (performance.now() - recusou > EXPLICA_MS || falha.includes('disco está cheio')) return falha
  dito = performance.now()
  return `${CHEIO}: ${falha}`
}
