import type { CSSProperties } from 'react'
import './campos.css'

type Props = {
  nome: string
  /** What a screen reader says instead of the number. */
  falado: string
  /** What the balloon says. */
  dica?: string
  /** 0 to `ultimo`. */
  valor: number
  ultimo: number
  onMudar: (valor: number) => void
  disabled?: boolean
}

/** A few steps on a short track; the last one wears a ring, so that it never looks like almost the last. */
export function Deslizante({ nome, falado, dica, valor, ultimo, onMudar, disabled }: Props) {
  return (
    <span
      className="deslizante"
      data-dica={dica}
      data-topo={valor === ultimo || undefined}
      style={{ '--parte': valor / ultimo, '--passos': ultimo } as CSSProperties}
    >
      <span className="deslizante-trilho" aria-hidden="true">
        {/* With each value a new element, whose animation begins anew. */}
        <span key={valor} className="deslizante-cheio" />
      </span>
      <input
        type="range"
        min={0}
        max={ultimo}
        step={1}
        value={valor}
        aria-label={nome}
        aria-valuetext={falado}
        disabled={disabled}
        onChange={evento => onMudar(Number(evento.target.value))}
      />
    </span>
  )
}
