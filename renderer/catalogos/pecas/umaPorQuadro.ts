// What waits for its turn, so that the page goes on scrolling meanwhile.

/** What can wait a moment, such as a piece that is still below the window. */
const esperando = new Set<() => void>()

/** One in each frame: a whole row comes near at once, and the scrolling needs its time too. */
function atenderUm(): void {
  const [primeiro] = esperando
  if (primeiro) agora(primeiro)
  if (esperando.size) requestAnimationFrame(atenderUm)
}

export function aSuaVez(fazer: () => void): void {
  if (!esperando.size) requestAnimationFrame(atenderUm)
  esperando.add(fazer)
}

/** Whether it was still waiting. */
export const desistir = (fazer: () => void): boolean => esperando.delete(fazer)

/** For what can wait no more, if it still does. */
export function agora(fazer: () => void): void {
  if (desistir(fazer)) fazer()
}
