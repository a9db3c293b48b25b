import type { ReactNode } from 'react'
import { Abas, type PropsDasAbas } from '../controles/Abas'
import './galeria.css'

/** Tabs, and at the end of their line what the current one holds. */
export const AbasDoCatalogo = <T extends string>({
  children,
  ...abas
}: PropsDasAbas<T> & { children: ReactNode }) => (
  <div className="catalogo-abas">
    <Abas {...abas} />
    <p className="miudo" role="status">
      {children}
    </p>
  </div>
)
