import type { ComponentProps, ReactNode } from 'react'
import './botoes.css'

type Props = ComponentProps<'input'> & {
  titulo: string
  /** Badges beside the title. */
  selos?: ReactNode
  texto: string
}

/** One of a few choices that need a sentence each. Those of one `name` are a group, in which arrow keys choose. */
export const Cartao = ({ titulo, selos, texto, ...resto }: Props) => (
  <label className="cartao">
    <input type="radio" {...resto} />
    <strong>
      {titulo}
      {selos}
    </strong>
    <span>{texto}</span>
  </label>
)
