// GitHub answers strangers only so many times, and says when it has had enough of them.

const MINUTO_MS = 60_000
const HORA_MS = 60 * MINUTO_MS

/** How long GitHub wants to be left alone; undefined when it had another reason to refuse. */
export function pausaPedida({ status, headers }: Response): number | undefined {
  const espera = headers.get('retry-after')
  const doLimite =
    status === 429 || (status === 403 && (espera || headers.get('x-ratelimit-remaining') === '0'))
  if (!doLimite) return undefined
  const ms = espera ? Number(espera) * 1_000 : Number(headers.get('x-ratelimit-reset')) * 1_000 - Date.now()
  // The clock of this machine may be wrong.
  return Math.min(Math.max(ms || 0, MINUTO_MS), HORA_MS)
}
