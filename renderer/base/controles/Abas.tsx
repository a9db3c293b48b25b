import { andar } from './foco'
import './botoes.css'

export type PropsDasAbas<T extends string> = {
  nome: string
  abas: readonly { id: T; texto: string; dica?: string; quantos?: number }[]
  atual: T
  onTrocar: (id: T) => void
}

/** Words on a hairline. Arrow keys go from one to the next. */
export function Abas<T extends string>({ nome, abas, atual, onTrocar }: PropsDasAbas<T>) {
  return (
    <div
      className="abas"
      role="tablist"
      aria-label={nome}
      onKeyDown={evento => andar(evento, 'ArrowLeft', 'ArrowRight')?.click()}
    >
      {abas.map(({ id, texto, dica, quantos }) => (
        <button
          key={id}
          type="button"
          role="tab"
          aria-selected={id === atual}
          tabIndex={id === atual ? 0 : -1}
          // Keeps the room of the bold word, so that the others stand still.
          data-texto={quantos === undefined ? texto : `${texto} ${quantos}`}
          data-dica={dica}
          onClick={() => onTrocar(id)}
        >
          {texto}
          {quantos !== undefined && <small> {quantos}</small>}
        </button>
      ))}
    </div>
  )
}
