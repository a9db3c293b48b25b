import type { ReactNode } from 'react'
import './valores.css'

export interface Rotulado {
  rotulo: string
  /** The label is the heading of its group; it stands above a control that needs all the width. */
  titulo?: boolean | 'acima'
}

type Props = Rotulado & {
  /** The control's id. Missing for one that has its name by itself. */
  para?: string
  children: ReactNode
}

/** A label with its control: beside it, or above it where there's no room. */
export const LinhaDeCampo = ({ rotulo, titulo, para, children }: Props) => (
  <div className={`linha-de-campo ${titulo === 'acima' ? 'linha-inteira' : ''}`}>
    {titulo ? (
      <h3 className="legenda">{rotulo}</h3>
    ) : para ? (
      <label className="rotulo" htmlFor={para} data-comprido={/\S{14}/.test(rotulo) || undefined}>
        {rotulo}
      </label>
    ) : (
      <span className="rotulo" aria-hidden="true">
        {rotulo}
      </span>
    )}
    {children}
  </div>
)
