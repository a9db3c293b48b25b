// Native views lie over the page, which can only keep a place free for them and tell where it is.
import { type RefObject, useLayoutEffect } from 'react'
import type { Envio } from '../../../shared/contrato'

type Lugar = Envio<'PREVIEW_SET_BOUNDS'>

const NENHUM_LUGAR: Lugar = { x: 0, y: 0, width: 0, height: 0 }

export function lugarDe(elemento: Element): Lugar {
  const { x, y, width, height } = elemento.getBoundingClientRect()
  return { x: Math.round(x), y: Math.round(y), width: Math.round(width), height: Math.round(height) }
}

/** While `mostra`, keeps a view over the frame: told before the page is next painted, and only of what has changed. */
export function useLugar(
  moldura: RefObject<Element | null>,
  mostra: boolean,
  colocar: (lugar: Lugar) => Promise<unknown>,
): void {
  useLayoutEffect(() => {
    const elemento = moldura.current
    if (!mostra || !elemento) return
    let ultimo = ''
    const dizer = (lugar: Lugar) => {
      const texto = Object.values(lugar).join()
      if (texto !== ultimo) void colocar(lugar).catch(() => undefined)
      ultimo = texto
    }
    const medir = () => dizer(lugarDe(elemento))
    const observador = new ResizeObserver(medir)
    // It moves without a new size of its own when something around it gets one, or is scrolled.
    for (let fora: Element | null = elemento; fora; fora = fora.parentElement) observador.observe(fora)
    const rolar = ({ target }: Event) => (target as Node).contains(elemento) && medir()
    document.addEventListener('scroll', rolar, { capture: true, passive: true })
    return () => {
      observador.disconnect()
      document.removeEventListener('scroll', rolar, { capture: true })
      dizer(NENHUM_LUGAR)
    }
  }, [moldura, mostra, colocar])
}
