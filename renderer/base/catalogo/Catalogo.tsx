// What the catalog screens share: a column to search and choose in, and cards beside it. A card with a ground is on, or on this
// machine; one without is off or not here yet.
import type { PointerEvent, ReactNode } from 'react'
import { formatarNumero } from '../../../shared/formatos'
import { Ponto } from '../controles/Sinais'
import './catalogo.css'

type PropsDoCatalogo = {
  /** The search, the filters and a note. */
  lado: ReactNode
  /** What stands above all of it. The keyboard comes there from the column, on the way to the cards. */
  topo?: ReactNode
  /** Its cards hold more on a line, and are wider. */
  largos?: boolean
  children: ReactNode
}

export const Catalogo = ({ lado, topo, largos, children }: PropsDoCatalogo) => (
  <div className="catalogo">
    <div className="catalogo-lado" data-dicas-ao-lado>
      {lado}
    </div>
    {topo && <div className="catalogo-topo">{topo}</div>}
    <div className="catalogo-cartoes" data-largos={largos} data-cartoes tabIndex={-1}>
      {children}
    </div>
  </div>
)

type PropsDoFiltro = {
  nome: string
  quantos?: number
  atual: boolean
  dica?: string
  onEscolher: () => void
}

export const Filtro = ({ nome, quantos, atual, dica, onEscolher }: PropsDoFiltro) => (
  <button
    type="button"
    className="catalogo-filtro"
    aria-pressed={atual}
    data-dica={dica}
    onClick={onEscolher}
  >
    <span className="uma-linha">{nome}</span>
    {quantos !== undefined && <small>{formatarNumero(quantos)}</small>}
  </button>
)

type PropsDoCartao = {
  id: string
  nome: string
  /** Who made it. */
  autor?: string | false | null
  texto: string
  /** More below the text. */
  corpo?: ReactNode
  ligada: boolean
  /** What stands on the tile: a mark, or letters. */
  figura?: ReactNode
  /** Badges beside its buttons. */
  selos?: ReactNode
  /** Its buttons. */
  children: ReactNode
}

/** What is cut shows whole to a pointer that rests on it. */
export function mostrarInteiro({ currentTarget: alvo }: PointerEvent<HTMLElement>) {
  const cortado = alvo.scrollWidth > alvo.clientWidth || alvo.scrollHeight > alvo.clientHeight
  alvo.title = cortado ? alvo.textContent : ''
}

export const CartaoDoCatalogo = (props: PropsDoCartao) => {
  const { id, nome, autor, texto, corpo, ligada, figura, selos, children } = props
  return (
    <article className="catalogo-cartao" data-ligada={ligada} aria-labelledby={id} tabIndex={-1}>
      {figura && (
        <div className="catalogo-figura" aria-hidden="true">
          {figura}
        </div>
      )}
      <h2>
        <span id={id} className="uma-linha" onPointerEnter={mostrarInteiro}>
          {nome}
        </span>
        {ligada && <Ponto tom="trabalhando" nome="ligada" />}
      </h2>
      {autor && <p className="catalogo-autor uma-linha">{autor}</p>}
      <div className="catalogo-corpo">
        <p className="recorte catalogo-texto" onPointerEnter={mostrarInteiro}>
          {texto}
        </p>
        {corpo}
      </div>
      <div className="catalogo-pe">
        {selos && <div className="catalogo-selos">{selos}</div>}
        {children}
      </div>
    </article>
  )
}
