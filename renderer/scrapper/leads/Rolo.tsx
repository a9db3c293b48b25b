import { type CSSProperties, type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import type { LeadNaTela } from '../../../shared/registros/scrapper'
import { desenhados } from './desenhados'
import './rolo.css'

type Props = {
  leads: readonly LeadNaTela[]
  /** Height of a lead, with the hairline below it. */
  altura: number
  porLinha?: number
  /** Draws a lead. The one that had the focus last is the `atual`. */
  children: (lead: LeadNaTela, atual: boolean) => ReactNode
}

/** Leads below each other, of which only those that show are drawn. */
export function Rolo({ leads, altura, porLinha = 1, children }: Props) {
  const rolo = useRef<HTMLDivElement>(null)
  const [primeira, setPrimeira] = useState(0)
  const [linhas, setLinhas] = useState(0)

  useLayoutEffect(() => {
    const medir = () => setLinhas(Math.ceil(rolo.current!.clientHeight / altura))
    medir()
    const tamanho = new ResizeObserver(medir)
    tamanho.observe(rolo.current!)
    return () => tamanho.disconnect()
  }, [altura])

  // The place of the lead that had the focus last, and whether it still has it.
  const [comFoco, setComFoco] = useState(0)
  const focado = useRef(false)
  const atual = Math.min(comFoco, leads.length - 1)

  // biome-ignore lint/correctness/useExhaustiveDependencies: who goes takes the focus along; the next lead stands in its place
  useLayoutEffect(() => {
    if (!focado.current || document.activeElement !== document.body) return
    rolo.current?.querySelector<HTMLElement>(`[aria-posinset="${atual + 1}"]`)?.focus({ preventScroll: true })
  }, [leads])

  return (
    <div
      ref={rolo}
      className="rolo"
      // Drawn in the same frame, or a fast wheel would show an empty list.
      onScroll={({ currentTarget }) =>
        flushSync(() => setPrimeira(Math.floor(currentTarget.scrollTop / altura)))
      }
    >
      <ul
        style={
          { height: Math.ceil(leads.length / porLinha) * altura, '--por-linha': porLinha } as CSSProperties
        }
      >
        {desenhados(leads.length, { primeira, linhas, porLinha }, atual).map(lugar => (
          <li
            key={leads[lugar]!.id}
            data-lead={leads[lugar]!.id}
            tabIndex={-1}
            aria-posinset={lugar + 1}
            aria-setsize={leads.length}
            style={
              {
                top: Math.floor(lugar / porLinha) * altura,
                height: altura,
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
            {children(leads[lugar]!, lugar === atual)}
          </li>
        ))}
      </ul>
    </div>
  )
}
