// What the catalog screens share: a column to search and choose in, and cards beside it. A card with a ground is on, or on this
// machine; one without is off or not here yet.
import type { ReactNode } from 'react'
import { formatarNumero } from '../../shared/formatos'
import { Ponto } from '../controles/Sinais'
import './catalogo.css'

type PropsDoCatalogo = {
  /** The search, the filters and a note. */
  lado: ReactNode
  children: ReactNode
}

export const Catalogo = ({ lado, children }: PropsDoCatalogo) => (
  <div className="catalogo">
    <div className="catalogo-lado">{lado}</div>
    <div className="catalogo-cartoes" tabIndex={-1}>
      {children}
    </div>
  </div>
)

type PropsDoFiltro = { nome: string; quantos: number; atual: boolean; onEscolher: () => void }

export const Filtro = ({ nome, quantos, atual, onEscolher }: PropsDoFiltro) => (
  <button type="button" className="catalogo-filtro" aria-pressed={atual} onClick={onEscolher}>
    <span>{nome}</span>
    <small>{formatarNumero(quantos)}</small>
  </button>
)

type PropsDoCartao = {
  id: string
  nome: string
  /** Who made it. */
  autor: string
  texto: string
  ligada: boolean
  /** What stands on the tile: a logo, or letters. */
  figura: ReactNode
  selos: ReactNode
  /** Its buttons. */
  children: ReactNode
}

export const CartaoDoCatalogo = (props: PropsDoCartao) => {
  const { id, nome, autor, texto, ligada, figura, selos, children } = props
  return (
    <article className="catalogo-cartao" data-ligada={ligada} aria-labelledby={id} tabIndex={-1}>
      <div className="catalogo-figura" aria-hidden="true">
        {figura}
      </div>
      <h2 id={id}>
        <span>{nome}</span>
        {ligada && <Ponto tom="trabalhando" nome="ligada" />}
      </h2>
      <p className="catalogo-autor">{autor}</p>
      <p className="recorte catalogo-texto">{texto}</p>
      <div className="catalogo-pe">
        <div className="catalogo-selos">{selos}</div>
        {children}
      </div>
    </article>
  )
}
