/*
 * Draws the waiting times of `RITMOS` as cards and reports the whole option that is picked. The
 * current choice comes in as `ritmo` and is held outside, so a pick shows only once the parent
 * passes it back.
 */
import { useId } from 'react'
import { Cartao } from '../../base/controles/Cartao'
import { RITMOS, type Ritmo } from './ritmo'

type Props = { ritmo: Ritmo; travado: boolean; onEscolher: (ritmo: Ritmo) => void }

/** How long to wait between two messages. */
export function Intervalo({ ritmo, travado, onEscolher }: Props) {
  // Labels the section and the fieldset, and is the name the cards share.
  const grupo = useId()
  return (
    <section className="intervalo" aria-labelledby={grupo}>
      <h2 id={grupo}>intervalo entre mensagens</h2>
      <fieldset disabled={travado} aria-labelledby={grupo}>
        {RITMOS.map(opcao => (
          <Cartao
            key={opcao.id}
            name={grupo}
            titulo={opcao.nome}
            texto={`${opcao.min}–${opcao.max}s`}
            checked={opcao.id === ritmo.id}
            onChange={() => onEscolher(opcao)}
          />
        ))}
      </fieldset>
      <p className="miudo">{ritmo.nota} · sorteado a cada mensagem</p>
    </section>
  )
}
