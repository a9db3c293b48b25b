import type { ReactNode } from 'react'
import { pl } from '../../../shared/formatos'

type Props = {
  titulo: string
  quantos: number
  /** Stands in the place of the cards when there are none. */
  vazio?: string
  children: ReactNode
}

/** Cards below a heading that counts them. */
export const SecaoLoja = ({ titulo, quantos, vazio, children }: Props) => (
  <section className="painel-faixa biblioteca-secao" tabIndex={-1}>
    <h3>
      {titulo} <small>{pl(quantos, 'item', 'itens')}</small>
    </h3>
    <p role="status" className="miudo">
      {quantos === 0 && vazio}
    </p>
    <ul className="biblioteca-cartoes">{children}</ul>
  </section>
)
