// Draws pieces one by one, so that the page goes on scrolling meanwhile.

/** What still waits to be drawn, such as a piece below the window. */
const esperando = new Set<() => void>()

/** Draws one piece in each frame: a whole row comes near at once, and scrolling needs its time too. */
function atenderUm(): void {
  const [primeiro] = esperando
  if (primeiro) agora(primeiro)
  if (esperando.size) requestAnimationFrame(atenderUm)
}

export function aSuaVez(fazer: () => void): void {
  if (!esperando.size) requestAnimationFrame(atenderUm)
  esperando.add(fazer)
}

/** Takes a piece out of the row; answers whether it was still waiting. */
export const desistir = (fazer: () => void): boolean => esperando.delete(fazer)

/** Draws a piece at once if it's still waiting. */
export function agora(fazer: () => void): void {
  if (desistir(fazer)) fazer()
}
