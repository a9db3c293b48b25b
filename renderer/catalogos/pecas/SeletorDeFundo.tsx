/*
 * Offers the grounds as buttons, and sends a choice to this component's state and to the whole
 * document.
 */
import { useState } from 'react'
import { escolherFundo, FUNDOS, fundoGuardado } from './fundos'

/** Chooses on which ground all pieces on the screen are shown. */
export function SeletorDeFundo() {
  // Passed uncalled, so that storage is read on the first drawing only.
  const [atual, setAtual] = useState(fundoGuardado)
  return (
    <fieldset className="fundos">
      <legend className="so-leitor">cor do fundo da demonstração</legend>
      {FUNDOS.map(({ id, cor }) => (
        <button
          key={id}
          type="button"
          aria-label={`ver sobre ${id}`}
          data-dica={`ver sobre ${id}`}
          aria-pressed={id === atual}
          style={{ background: cor }}
          onClick={() => {
            // Moves the pressed mark; escolherFundo alone wouldn't draw these buttons again.
            setAtual(id)
            escolherFundo(id)
          }}
        />
      ))}
    </fieldset>
  )
}
