// What the panel's sections share: how an action shows that it runs, and how it ended.
import { Botao } from '../../base/controles/Botao'
import { useAVista } from '../../base/controles/useAVista'
import type { PedidoDeForm } from './FormAlvo'
import type { Acao, Desfecho } from './hospedagem'

/** While an action runs its button tells so, and all others wait. */
export const vez = (ocupado: Acao | null, acao: Acao, gerundio: string | true, pode = true) => ({
  ocupado: ocupado === acao && gerundio,
  disabled: ocupado !== acao && (!pode || !!ocupado),
})

/** How an action ended, with the way to the target's login where that was the trouble. */
export function Recado({
  texto,
  tom,
  semEntrada,
  onForm,
}: Desfecho & { onForm: (pedido: PedidoDeForm) => void }) {
  const ref = useAVista<HTMLDivElement>()
  return (
    <div ref={ref}>
      <p className={tom === 'erro' ? 'texto-erro' : 'miudo'}>{texto}</p>
      {semEntrada && (
        <Botao tom="elo" onClick={() => onForm({ mudar: semEntrada, semEntrada: true })}>
          corrigir usuário e senha
        </Botao>
      )}
    </div>
  )
}
