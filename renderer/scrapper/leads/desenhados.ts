type Vista = {
  /** The first line that shows, and how many lines do. */
  primeira: number
  linhas: number
  porLinha: number
}

/** Lines ready on each side of what shows, for a fast wheel. */
const RESERVA = 8

/**
 * The places of the cards that a column of `total` draws, in order: a column may hold 50,000. Both ends and the neighbours of
 * the last one that had the focus are among them wherever the column is scrolled to, so that Tab always finds the next.
 */
export function desenhados(total: number, { primeira, linhas, porLinha }: Vista, comFoco: number): number[] {
  const lugares = new Set([0, comFoco - 1, comFoco, comFoco + 1, total - 1])
  const fim = (primeira + linhas + RESERVA) * porLinha
  for (let lugar = (primeira - RESERVA) * porLinha; lugar < fim; lugar++) lugares.add(lugar)
  return [...lugares].filter(lugar => lugar >= 0 && lugar < total).sort((a, b) => a - b)
}
