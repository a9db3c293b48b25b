import type { KeyboardEvent } from 'react'
import './botoes.css'

type Props<T extends string> = {
  nome: string
  abas: readonly { id: T; texto: string }[]
  atual: T
  onTrocar: (id: T) => void
}

const PASSO: Record<string, number> = { ArrowRight: 1, ArrowLeft: -1 }

/** Words on a hairline. Arrow keys go from one to the next. */
export function Abas<T extends string>({ nome, abas, atual, onTrocar }: Props<T>) {
  function andar(evento: KeyboardEvent<HTMLDivElement>) {
    const onde = abas.findIndex(aba => aba.id === atual)
    const passo = PASSO[evento.key]
    const alvo = passo
      ? (onde + passo + abas.length) % abas.length
      : { Home: 0, End: abas.length - 1 }[evento.key]
    if (alvo === undefined) return
    evento.preventDefault()
    evento.currentTarget.querySelectorAll('button')[alvo]?.focus()
    onTrocar(abas[alvo]!.id)
  }
  return (
    <div className="abas" role="tablist" aria-label={nome} onKeyDown={andar}>
      {abas.map(aba => (
        <button
          key={aba.id}
          type="button"
          role="tab"
          aria-selected={aba.id === atual}
          tabIndex={aba.id === atual ? 0 : -1}
          // Keeps the room of the bold word, so that the others stand still.
          data-texto={aba.texto}
          onClick={() => onTrocar(aba.id)}
        >
          {aba.texto}
        </button>
      ))}
    </div>
  )
}
