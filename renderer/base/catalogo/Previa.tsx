import type { ReactNode, RefObject } from 'react'
import { Botao } from '../controles/Botao'
import { Dialogo } from '../controles/Dialogo'
import { useEscape } from '../controles/foco'
import './previa.css'

type Props = {
  titulo: string
  /** Who made it, and what it is. */
  ficha: ReactNode
  /** Buttons before "fechar". */
  botoes: ReactNode
  /** Where it is shown. A page from the outside lies over it, where nothing of ours can be drawn. */
  palco: RefObject<HTMLDivElement | null>
  children: ReactNode
  /** One sentence below the stage, and what stands at the end of its line. */
  texto: ReactNode
  pe: ReactNode
  onFechar: () => void
}

/** A dialog as large as the window lets it, to look at something before it is taken along. */
export function Previa({ titulo, ficha, botoes, palco, children, texto, pe, onFechar }: Props) {
  useEscape(palco, onFechar)
  return (
    <Dialogo titulo={titulo} texto={texto} onFechar={onFechar}>
      <div className="previa-ficha">{ficha}</div>
      <div className="fila previa-botoes">
        {botoes}
        <Botao tom="quieto" tamanho="medio" onClick={onFechar}>
          fechar
        </Botao>
      </div>
      <div ref={palco} className="previa-palco">
        {children}
      </div>
      <div className="previa-pe">{pe}</div>
    </Dialogo>
  )
}
