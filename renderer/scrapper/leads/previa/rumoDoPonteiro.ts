interface Ponto {
  x: number
  y: number
}

/**
 * Whether a pointer that goes on as it did from `de` to `para` comes to the box beside it. On its way to the buttons of a preview
 * it crosses other cards.
 */
export function vaiPara(
  caixa: { left: number; right: number; top: number; bottom: number },
  de: Ponto,
  para: Ponto,
) {
  const borda = para.x < caixa.left ? caixa.left : caixa.right
  const passos = (borda - de.x) / (para.x - de.x)
  const y = de.y + passos * (para.y - de.y)
  return passos > 0 && y > caixa.top && y < caixa.bottom
}
