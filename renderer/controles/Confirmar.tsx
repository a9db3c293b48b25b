import type { ReactNode } from 'react'
import { flushSync } from 'react-dom'
import { Botao } from './Botao'
import { BotoesDoDialogo, Dialogo } from './Dialogo'

type Props = {
  titulo: string
  /** What is lost, in a sentence. */
  texto: ReactNode
  /** What the button says that does it. */
  acao: string
  onConfirmar: () => void
  onFechar: () => void
}

/** Before something goes that nobody can bring back. */
export const Confirmar = ({ titulo, texto, acao, onConfirmar, onFechar }: Props) => (
  <Dialogo titulo={titulo} texto={texto} onFechar={onFechar}>
    <BotoesDoDialogo>
      <Botao
        tom="perigo"
        tamanho="grande"
        onClick={() => {
          // The focus goes back first, and from there to what comes after that which goes.
          flushSync(onFechar)
          onConfirmar()
        }}
      >
        {acao}
      </Botao>
      <Botao tamanho="grande" onClick={onFechar}>
        cancelar
      </Botao>
    </BotoesDoDialogo>
  </Dialogo>
)
