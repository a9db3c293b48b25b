// What the disk has refused, mostly because it was full, is tried again until it takes it.

const PAUSA_MS = 15_000

const recusados = new Map<string, () => Promise<unknown>>()
let relogio: NodeJS.Timeout | undefined

/** Of several steps for the same file only the last one is tried again. */
export function tentarMaisTarde(arquivo: string, passo: () => Promise<unknown>): void {
  recusados.set(arquivo, passo)
  relogio ??= setTimeout(tentarJa, PAUSA_MS).unref()
}

/** Tries what waits. Never fails: what is refused once more waits again. */
export async function tentarJa(): Promise<void> {
  clearTimeout(relogio)
  relogio = undefined
  const passos = [...recusados.values()]
  recusados.clear()
  await Promise.allSettled(passos.map(passo => passo()))
}
