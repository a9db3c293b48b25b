import type { ReactNode } from 'react'
import { Botao } from '../controles/Botao'
import './primeiro-download.css'

type Props = {
  className: string
  /** A heading of the level that its place has. */
  titulo: ReactNode
  texto: ReactNode
  botao: string
  onBaixar: () => void
  /** Takes the button's place while the catalog comes. */
  andamento: ReactNode
}

/** In place of a catalog that isn't on this machine yet. */
export const PrimeiroDownload = ({ className, titulo, texto, botao, onBaixar, andamento }: Props) => (
  <section className={`primeiro-download ${className}`} tabIndex={-1}>
    {titulo}
    <p>{texto}</p>
    {andamento || (
      <Botao tom="principal" tamanho="medio" onClick={onBaixar}>
        {botao}
      </Botao>
    )}
  </section>
)
