import { type RefObject, useEffect, useState } from 'react'
import type { Resposta } from '../../shared/contrato'
import { recusa } from '../../shared/registros/resultado'
import { lugarDe, useLugar } from '../preview/lugar'

type Previa = Resposta<'MERCADO_PREVIA'>

/** Shows the template running over the stage. Null until its page has loaded, most of which is to be seen before. */
export function usePrevia(palco: RefObject<HTMLElement | null>, id: string): Previa | null {
  const [previa, setPrevia] = useState<Previa | null>(null)
  useLugar(palco, previa?.ok !== false, mivo.mercado.previaBounds)

  useEffect(() => {
    let fechada = false
    mivo.mercado
      .previa(id, lugarDe(palco.current!))
      .catch(() => recusa('não deu para abrir a prévia'))
      .then(aberta => fechada || setPrevia(aberta))
    return () => {
      fechada = true
      void mivo.mercado.previaFechar().catch(() => undefined)
    }
  }, [palco, id])
  return previa
}
