import type { ReactNode } from 'react'
import './ficha.css'

type Props = {
  /** Names with their values; one without a value is left out. */
  itens: readonly (readonly [nome: string, valor: ReactNode])[]
  /** For paths and the like, in letters of equal width. */
  mono?: boolean
}

export const Ficha = ({ itens, mono }: Props) => (
  <dl className="ficha">
    {itens.map(
      ([nome, valor]) =>
        valor && (
          <div key={nome}>
            <dt>{nome}</dt>
            <dd className={mono ? 'mono' : undefined}>{valor}</dd>
          </div>
        ),
    )}
  </dl>
)
