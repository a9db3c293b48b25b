// What the disk has refused, mostly because it was full, is tried again until it takes it.

const PAUSA_MS = 15_000
/** To write a large file that finds no room costs about as much as if it did. */
const MAIOR_PAUSA_MS = 120_000

let pausa = PAUSA_MS
const recusados = new Map<string, () => Promise<unknown>>()
let relogio: NodeJS.Timeout | undefined

/** Of several steps for the same file only the last one is tried again. */
export function tentarMaisTarde(arquivo: string, passo: () => Promise<unknown>): void {
  recusados.set(arquivo, passo)
  relogio ??= setTimeout(tentarJa, pausa).unref()
}

/** Tries what waits. Never fails: what is refused once more waits again. */
export async function tentarJa(): Promise<void> {
  clearTimeout(relogio)
  relogio = undefined
  const passos = [...recusados.values()]
  recusados.clear()
  pausa = Math.min(pausa * 2, MAIOR_PAUSA_MS)
  await Promise.allSettled(passos.map(passo => passo()))
  if (!recusados.size) pausa = PAUSA_MS
}
