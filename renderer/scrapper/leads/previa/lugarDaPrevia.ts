const LARGURA = 380
/** Between a card and its preview, and between the preview and the window's edge. */
const VAO = 12
const MARGEM = 8

type Card = { esq: number; dir: number }

/** Width of the message that is being written, from the window's edge on. */
const ABORDAGEM = 420

/**
 * Where a preview stands. It leaves the message free that is being written, unless there is no room for both.
 */
export function lugarDaPrevia(card: Card, janela: number, escrevendo = false) {
  const livre = lugarNaJanela(card, janela - (escrevendo ? ABORDAGEM : 0))
  return livre.width === LARGURA ? livre : lugarNaJanela(card, janela)
}

/**
 * On which side of its card a preview stands, and how wide it is: where neither side has room for all of it, it is narrower, and
 * never covers the card.
 */
function lugarNaJanela(card: Card, janela: number) {
  const aDireita = janela - MARGEM - card.dir - VAO
  const aEsquerda = card.esq - VAO - MARGEM
  const naDireita = aDireita >= Math.min(LARGURA, aEsquerda)
  const width = Math.min(LARGURA, naDireita ? aDireita : aEsquerda)
  return { left: naDireita ? card.dir + VAO : card.esq - VAO - width, width }
}
