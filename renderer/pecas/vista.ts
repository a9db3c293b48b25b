// Who is in sight, for places that only then have something to do.

/** One observer for all the places: each is told when it comes within the margin, in pixels, and when it leaves. */
function vigiar(margem: number) {
  const ouvintes = new WeakMap<Element, (dentro: boolean) => void>()
  const olho = new IntersectionObserver(
    entradas => {
      for (const { target, isIntersecting } of entradas) ouvintes.get(target)?.(isIntersecting)
    },
    // Of the window, and of whatever scrolls in it.
    { scrollMargin: `${margem}px` },
  )
  return (lugar: Element, ouvinte: (dentro: boolean) => void) => {
    ouvintes.set(lugar, ouvinte)
    olho.observe(lugar)
    return () => olho.unobserve(lugar)
  }
}

export const vigiarPerto = vigiar(400)
export const vigiarVista = vigiar(0)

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
