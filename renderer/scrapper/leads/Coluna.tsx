import { useId, useLayoutEffect, useRef, useState } from 'react'
import type { LeadNaTela } from '../../../shared/registros/scrapper'
import { useFocoDePassagem } from '../../base/controles/foco'
import { CartaoDeLead } from './CartaoDeLead'
import type { Faixa } from './faixas'
import { Rolo } from './Rolo'

/** Height of a card, with the hairline below it. */
const ALTURA = 39
/** Width of a card, and the gap between two, as in the style sheet. */
const LARGURA_MINIMA = 228
const VAO = 16

type Props = {
  faixa: Faixa
  leads: readonly LeadNaTela[]
  /** Cards on a line, where the column is wide enough for them. */
  maxPorLinha: number
  onApagar: (lead: LeadNaTela) => void
}

/** The leads of a band. */
export function Coluna({ faixa, leads, maxPorLinha, onApagar }: Props) {
  const { id, titulo, de, ate, nota } = faixa
  const idDoTitulo = useId()
  const coluna = useRef<HTMLElement>(null)
  const [porLinha, setPorLinha] = useState(maxPorLinha)

  useLayoutEffect(() => {
    const medir = () => {
      const cabem = Math.floor((coluna.current!.clientWidth + VAO) / (LARGURA_MINIMA + VAO))
      setPorLinha(Math.min(Math.max(cabem, 1), maxPorLinha))
    }
    medir()
    const tamanho = new ResizeObserver(medir)
    tamanho.observe(coluna.current!)
    return () => tamanho.disconnect()
  }, [maxPorLinha])

  return (
    <section
      ref={coluna}
      className="leads-coluna"
      data-faixa={id}
      aria-labelledby={idDoTitulo}
      onFocus={useFocoDePassagem(coluna)}
    >
      <header>
        <h2 id={idDoTitulo}>{titulo}</h2>
        <span>
          {de}–{ate}
        </span>
        <strong>{leads.length}</strong>
        <p className="miudo">{nota}</p>
      </header>
      <Rolo leads={leads} altura={ALTURA} porLinha={porLinha}>
        {lead => <CartaoDeLead lead={lead} onApagar={onApagar} />}
      </Rolo>
    </section>
  )
}
