// What the sections of the publishing panel share.
import { useLayoutEffect, useRef } from 'react'
import type { Acao, Desfecho } from './deploy'

/** While an action runs its button tells so, and all others wait. */
export const vez = (ocupado: Acao | null, acao: Acao, gerundio: string | true, pode = true) => ({
  ocupado: ocupado === acao && gerundio,
  disabled: ocupado !== acao && (!pode || !!ocupado),
})

/** For what has just come, which may be below what shows of the panel. */
export function useAVista<T extends HTMLElement>() {
  const elemento = useRef<T>(null)
  useLayoutEffect(() => {
    elemento.current?.scrollIntoView({ block: 'nearest' })
  }, [])
  return elemento
}

/** How an action ended. */
export function Recado({ texto, tom }: Desfecho) {
  const ref = useAVista<HTMLParagraphElement>()
  return (
    <p ref={ref} className={tom === 'erro' ? 'texto-erro' : 'miudo'}>
      {texto}
    </p>
  )
}
