import { useId } from 'react'
import './botoes.css'

type Props<T extends string> = {
  nome: string
  /** One whose text is a sign has a name as well. */
  opcoes: readonly { valor: T; texto: string; nome?: string }[]
  valor: T | undefined
  onEscolher: (valor: T) => void
  disabled?: boolean
}

/** A few choices side by side, one of them in force. Arrow keys move between them, as in any radio group. */
export function Segmentado<T extends string>({ nome, opcoes, valor, onEscolher, disabled }: Props<T>) {
  const grupo = useId()
  return (
    <fieldset className="segmentado" disabled={disabled}>
      <legend className="so-leitor">{nome}</legend>
      {opcoes.map(opcao => (
        <label key={opcao.valor}>
          <input
            type="radio"
            name={grupo}
            aria-label={opcao.nome}
            data-dica={opcao.nome}
            checked={opcao.valor === valor}
            onChange={() => onEscolher(opcao.valor)}
          />
          <span>{opcao.texto}</span>
        </label>
      ))}
    </fieldset>
  )
}
