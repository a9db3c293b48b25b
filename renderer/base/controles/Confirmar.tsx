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
  /** It belongs to a panel beside the site, not to the window. */
  noPainel?: boolean
  /** For what a person may be asked unprepared: Enter then changes nothing. */
  focoNoCancelar?: boolean
  /** Between the sentence and the buttons. */
  children?: ReactNode
  onConfirmar: () => void
  onFechar: () => void
}

/** Asks before something goes that nobody can bring back. */
export const Confirmar = ({ acao, focoNoCancelar, children, onConfirmar, ...dialogo }: Props) => (
  <Dialogo {...dialogo}>
    {children}
    <BotoesDoDialogo>
      <Botao
        tom="perigo"
        tamanho="grande"
        onClick={() => {
          // The focus goes back first, and from there to what comes after that which goes.
          flushSync(dialogo.onFechar)
          onConfirmar()
        }}
      >
        {acao}
      </Botao>
      <Botao tamanho="grande" autoFocus={focoNoCancelar} onClick={dialogo.onFechar}>
        cancelar
      </Botao>
    </BotoesDoDialogo>
  </Dialogo>
)
