// What the panel's sections share: how an action shows that it runs, and how it ended.
import { useAVista } from '../../base/controles/useAVista'
import type { Acao, Desfecho } from './hospedagem'

/** While an action runs its button tells so, and all others wait. */
export const vez = (ocupado: Acao | null, acao: Acao, gerundio: string | true, pode = true) => ({
  ocupado: ocupado === acao && gerundio,
  disabled: ocupado !== acao && (!pode || !!ocupado),
})

/** How an action ended. */
export function Recado({ texto, tom }: Desfecho) {
  const ref = useAVista<HTMLParagraphElement>()
  return (
    <p ref={ref} className={tom === 'erro' ? 'texto-erro' : 'miudo'}>
      {texto}
    </p>
  )
}
