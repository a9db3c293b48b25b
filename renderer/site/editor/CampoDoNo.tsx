/*
 * A labelled text field for one attribute of an element, which reads it from the node and writes
 * it through mudarAtributo.
 */
import { useId } from 'react'
import { Campo } from '../../base/controles/Campos'
import { useRascunho } from '../../base/controles/useRascunho'
import { type DoNo, mudarAtributo } from './aba'

type Props = DoNo & {
  rotulo: string
  /** The attribute's name. */
  nome: string
  dica: string
  mono?: boolean
}

/** An attribute of the element, as a line of text. */
export function CampoDoNo({ rotulo, nome, dica, mono, ...props }: Props) {
  const id = useId()
  // A missing attribute reads as empty text, so the draft has a string to begin with.
  const valor = props.no.atributos[nome] ?? ''
  const { campo } = useRascunho(valor, texto => mudarAtributo(props, nome, texto))
  return (
    <div className="campo-do-no">
      <label className="rotulo" htmlFor={id}>
        {rotulo}
      </label>
      <Campo id={id} className={mono ? 'mono' : ''} placeholder={dica} {...campo} />
    </div>
  )
}
