import { type MouseEvent, type RefObject, useState } from 'react'
import { SEGREDO } from '../../../shared/segredos'
import { avisar } from '../../base/avisos/avisos'
import { Botao } from '../../base/controles/Botao'
import type { PropsDaEntrada } from '../conta/EntradaDeSegredo'

type Props = Pick<PropsDaEntrada, 'segredo'> & {
  recado: string
  falha: string
  /** The field in which the keyboard goes on: the button disappears with the secret. */
  campo: RefObject<HTMLInputElement | null>
  onMudou: () => Promise<void>
}

/** The button that forgets a stored secret, beside its field. */
export function Esquecer({ segredo, recado, falha, campo, onMudou }: Props) {
  const [ocupado, setOcupado] = useState(false)

  async function esquecer({ currentTarget }: MouseEvent) {
    setOcupado(true)
    try {
      await mivo.secrets.clear(segredo)
      avisar(recado)
      if (document.activeElement === currentTarget) campo.current?.focus()
    } catch {
      avisar(falha, 'erro')
    }
    await onMudou()
    setOcupado(false)
  }

  return (
    <Botao
      tom="perigo"
      tamanho="medio"
      aria-label={segredo === SEGREDO.claude ? 'esquecer a chave' : 'esquecer o token'}
      ocupado={ocupado}
      onClick={esquecer}
    >
      esquecer
    </Botao>
  )
}
