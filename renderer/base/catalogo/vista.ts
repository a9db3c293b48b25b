// Who is in sight, for places that only then have something to do.

/** One observer for all the places: each is told when it comes within the margin, in pixels, and when it leaves. */
function vigiar(margem: number) {
  const ouvintes = new WeakMap<Element, (dentro: boolean) => void>()
  const olho = new IntersectionObserver(
    entradas => {
      for (const { target, isIntersecting } of entradas) ouvintes.get(target)?.(isIntersecting)
    },
    // The margin counts from the edges of the window, and of whatever scrolls in it.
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
