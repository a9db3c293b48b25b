/*
 * Shows a placeholder for the Estúdio with a single way out, the button that calls onFechar.
 */
import { useRef } from 'react'
import { Botao } from '../controles/Botao'
import { useFocoDentro } from '../controles/foco'
import { IconeEstudio } from '../controles/icones'
import { Vazio } from '../controles/Vazio'

/** Covers everything right of the rail. */
export function Estudio({ onFechar }: { onFechar: () => void }) {
  // The ref hands the element to useFocoDentro, and tabIndex -1 lets main take focus from code
  // without becoming a Tab stop.
  const tela = useRef<HTMLElement>(null)
  useFocoDentro(tela)
  return (
    <main ref={tela} className="estudio" tabIndex={-1}>
      <Vazio
        icone={<IconeEstudio />}
        titulo="Estúdio de referências"
        texto="aqui você vai desenhar telas a partir de referências suas. ainda não dá."
      >
        <Botao aria-label="fechar o Estúdio" onClick={onFechar}>
          fechar
        </Botao>
      </Vazio>
    </main>
  )
}
