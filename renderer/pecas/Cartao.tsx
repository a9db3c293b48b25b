import type { ComponentProps } from 'react'
import './botoes.css'

type Props = ComponentProps<'button'> & { titulo: string; texto: string; escolhido?: boolean }

/** One of a few choices that need a sentence each. */
export const Cartao = ({ titulo, texto, escolhido = false, ...resto }: Props) => (
  <button type="button" className="cartao" aria-pressed={escolhido} {...resto}>
    <strong>{titulo}</strong>
    <span>{texto}</span>
  </button>
)
