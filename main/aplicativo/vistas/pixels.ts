// What the pixels of a picture tell: whether the page still moves, and whether there is anything to see. Each has four bytes,
// and most look like their neighbours, so a few of them tell enough.

const PASSO = 97
/** Smaller differences don't count: a compressed film flickers even where nothing moves. */
const RUIDO = 6

/** From 0 for the same picture to 1 for another one. */
export function quantoMudou(antes: Uint8Array | undefined, agora: Uint8Array | undefined): number {
  if (!antes || !agora?.length || antes.length !== agora.length) return 1
  let mudados = 0
  for (let i = 0; i < agora.length; i += PASSO) if (Math.abs(agora[i]! - antes[i]!) > RUIDO) mudados += 1
  return mudados / Math.ceil(agora.length / PASSO)
}

/** How much of the picture has to differ from its most common colour: a lone spinner or line is less. */
const MINIMO = 0.004

export function temOQueVer(pixels: Uint8Array): boolean {
  const quantos = new Map<number, number>()
  let vistos = 0
  for (let i = 0; i < pixels.length; i += 4 * PASSO) {
    const cor = (pixels[i]! >> 3) | ((pixels[i + 1]! >> 3) << 5) | ((pixels[i + 2]! >> 3) << 10)
    quantos.set(cor, (quantos.get(cor) ?? 0) + 1)
    vistos += 1
  }
  return Math.max(...quantos.values()) < (1 - MINIMO) * vistos
}
