import type { ReactNode } from 'react'

type Props = {
  /** Missing where the group's one control has it for a label. */
  titulo?: string
  children: ReactNode
}

/** What belongs together, between hairlines. */
export const Grupo = ({ titulo, children }: Props) => (
  // Some labels stand in several groups.
  <section className="editor-grupo" role={titulo && 'group'} aria-label={titulo}>
    {titulo && <h3 className="legenda">{titulo}</h3>}
    {children}
  </section>
)
