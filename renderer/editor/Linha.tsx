import type { ReactNode } from 'react'
import './abas.css'

type PropsDoGrupo = {
  /** Missing where the group's one control has it for a label. */
  titulo?: string
  children: ReactNode
}

/** What belongs together, between hairlines. */
export const Grupo = ({ titulo, children }: PropsDoGrupo) => (
  // Some labels stand in several groups.
  <section className="editor-grupo" role={titulo && 'group'} aria-label={titulo}>
    {titulo && <h3 className="legenda">{titulo}</h3>}
    {children}
  </section>
)

export interface Rotulado {
  rotulo: string
  /** The label is the heading of its group; it stands above a control that needs all the width. */
  titulo?: boolean | 'acima'
}

type PropsDaLinha = Rotulado & {
  /** The control's id. Missing for one that has its name by itself. */
  para?: string
  children: ReactNode
}

/** A label with its control: beside it, or above it where there's no room. */
export const Linha = ({ rotulo, titulo, para, children }: PropsDaLinha) => (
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
