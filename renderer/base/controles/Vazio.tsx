import type { ReactNode } from 'react'
import './camadas.css'

type Props = { icone?: ReactNode; titulo: string; texto: string; children?: ReactNode }

/** What stands where something will be: a drawing, a title, one sentence and at most one button. */
export const Vazio = ({ icone, titulo, texto, children }: Props) => (
  <div className="vazio">
    {icone}
    <h2 className="titulo">{titulo}</h2>
    <p>{texto}</p>
    {children}
  </div>
)
