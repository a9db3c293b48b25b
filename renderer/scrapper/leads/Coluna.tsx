import { type CSSProperties, useId, useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import type { Lead } from '../../../shared/registros/scrapper'
import { useFocoDePassagem } from '../../controles/foco'
import { CartaoDeLead } from './CartaoDeLead'
import { desenhados } from './desenhados'
import type { Faixa } from './faixas'

/** Of a card, with the hairline below it. */
const ALTURA = 39
/** Of a card, and between two, as in the style sheet. */
const LARGURA_MINIMA = 228
const VAO = 16

type Props = {
  faixa: Faixa
  leads: readonly Lead[]
  /** Cards on a line, where the column is wide enough for them. */
  maxPorLinha: number
  onApagar: (ids: string[]) => void
}

/** The leads of a band, of which only those that show are drawn. */
export function Coluna({ faixa, leads, maxPorLinha, onApagar }: Props) {
  const { id, titulo, de, ate, nota } = faixa
  const idDoTitulo = useId()
  const coluna = useRef<HTMLElement>(null)
  const rolo = useRef<HTMLDivElement>(null)
  const [primeira, setPrimeira] = useState(0)
  const [linhas, setLinhas] = useState(0)
  const [porLinha, setPorLinha] = useState(maxPorLinha)

  useLayoutEffect(() => {
    const medir = () => {
      setLinhas(Math.ceil(rolo.current!.clientHeight / ALTURA))
      const cabem = Math.floor((coluna.current!.clientWidth + VAO) / (LARGURA_MINIMA + VAO))
      setPorLinha(Math.min(Math.max(cabem, 1), maxPorLinha))
    }
    medir()
    const tamanho = new ResizeObserver(medir)
    tamanho.observe(rolo.current!)
    return () => tamanho.disconnect()
  }, [maxPorLinha])

  // The last card that had the focus, and whether it has it still.
  const [comFoco, setComFoco] = useState(0)
  const focado = useRef(false)
  const lembrarDeOnde = useFocoDePassagem(coluna)

  // biome-ignore lint/correctness/useExhaustiveDependencies: a deletion takes the focus along; the next lead stands in its place
  useLayoutEffect(() => {
    if (!focado.current || document.activeElement !== document.body) return
    const lugar = Math.min(comFoco, leads.length - 1)
    rolo.current?.querySelector<HTMLElement>(`[aria-posinset="${lugar + 1}"]`)?.focus({ preventScroll: true })
  }, [leads])

  return (
    <section
      ref={coluna}
      className="leads-coluna"
      data-faixa={id}
      aria-labelledby={idDoTitulo}
      onFocus={lembrarDeOnde}
    >
      <header>
        <h2 id={idDoTitulo}>{titulo}</h2>
        <span>
          {de}–{ate}
        </span>
        <strong>{leads.length}</strong>
        <p className="miudo">{nota}</p>
      </header>
      <div
        ref={rolo}
        className="leads-rolo"
        // In the same frame, or a fast wheel would show an empty column.
        onScroll={({ currentTarget }) =>
          flushSync(() => setPrimeira(Math.floor(currentTarget.scrollTop / ALTURA)))
        }
      >
        <ul
          style={
            {
              height: Math.ceil(leads.length / porLinha) * ALTURA,
              '--por-linha': porLinha,
            } as CSSProperties
          }
        >
          {desenhados(leads.length, { primeira, linhas, porLinha }, comFoco).map(lugar => (
            <li
              key={leads[lugar]!.id}
              data-lead={leads[lugar]!.id}
              tabIndex={-1}
              aria-posinset={lugar + 1}
              aria-setsize={leads.length}
              style={
                {
                  top: Math.floor(lugar / porLinha) * ALTURA,
                  height: ALTURA,
                  '--antes': lugar % porLinha,
                } as CSSProperties
              }
              onFocus={() => {
                focado.current = true
                setComFoco(lugar)
              }}
              onBlur={() => {
                focado.current = false
              }}
            >
              <CartaoDeLead lead={leads[lugar]!} onApagar={onApagar} />
            </li>
          ))}
        </ul>
      </div>
    </section>
  )
}
