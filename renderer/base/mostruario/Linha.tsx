import type { ReactNode } from 'react'

type Estado = 'parado' | 'ponteiro' | 'apertado' | 'foco'

/** Whatever it holds looks as if the pointer or the keyboard were on it. */
export const Em = ({ estado, children }: { estado: Estado; children: ReactNode }) => (
  <span className="estado" data-estado={estado === 'apertado' ? 'ponteiro apertado' : estado}>
    {children}
  </span>
)

export const Linha = ({ nome, children }: { nome: string; children: ReactNode }) => (
  <section>
    <h2>{nome}</h2>
    <div>{children}</div>
  </section>
)
