import { type RefObject, useEffect, useEffectEvent, useState } from 'react'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { lugarDe, useLugar } from '../controles/lugar'

/**
 * Shows a page from the outside over the stage; none when `qual` is null. Answers null until it has loaded, most of which is to be
 * seen before.
 */
export function usePrevia<T>(
  palco: RefObject<HTMLElement | null>,
  qual: string | null,
  abrir: (lugar: ReturnType<typeof lugarDe>) => Promise<Resultado<T>>,
): Resultado<T> | null {
  const [previa, setPrevia] = useState<Resultado<T> | null>(null)
  const pedir = useEffectEvent(abrir)
  useLugar(palco, qual !== null && previa?.ok !== false, mivo.mercado.previaBounds)

  useEffect(() => {
    if (qual === null) return
    let fechada = false
    pedir(lugarDe(palco.current!))
      .catch(() => recusa(''))
      .then(aberta => fechada || setPrevia(aberta))
    return () => {
      fechada = true
      void mivo.mercado.previaFechar().catch(() => undefined)
    }
  }, [palco, qual])
  return previa
}
