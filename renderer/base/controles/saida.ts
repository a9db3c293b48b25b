import { type RefObject, useLayoutEffect } from 'react'
import './camadas.css'

/** Lets an element fade when it goes: React has taken it by then, so a still picture of it stays in its place. */
export function useSaida(elemento: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const original = elemento.current
    if (!original) return
    return () => {
      const { left, top, width, height } = original.getBoundingClientRect()
      const imagem = original.cloneNode(true) as HTMLElement
      imagem.inert = true
      imagem.ariaHidden = 'true'
      imagem.classList.add('de-saida')
      const lugar = `left: ${left}px; top: ${top}px; width: ${width}px; height: ${height}px`
      imagem.style.cssText = `position: fixed; margin: 0; pointer-events: none; ${lugar}`
      original.after(imagem)
      for (const [i, parte] of [...original.children].entries())
        imagem.children[i]!.scrollTop = parte.scrollTop
      imagem.animate({ opacity: [1, 0] }, { duration: 120, easing: 'ease-in' }).onfinish = () =>
        imagem.remove()
    }
  }, [elemento])
}
