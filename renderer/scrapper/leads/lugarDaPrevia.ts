const LARGURA = 380
/** Between a card and its preview, and between the preview and the window's edge. */
const VAO = 12
const MARGEM = 8

/**
 * On which side of its card a preview stands, and how wide it is: where neither side has room for all of it, it is narrower, and
 * never covers the card.
 */
export function lugarDaPrevia(card: { esq: number; dir: number }, janela: number) {
  const aDireita = janela - MARGEM - card.dir - VAO
  const aEsquerda = card.esq - VAO - MARGEM
  const naDireita = aDireita >= Math.min(LARGURA, aEsquerda)
  const width = Math.min(LARGURA, naDireita ? aDireita : aEsquerda)
  return { left: naDireita ? card.dir + VAO : card.esq - VAO - width, width }
}
