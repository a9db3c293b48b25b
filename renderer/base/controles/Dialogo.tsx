import { type ReactNode, useId, useLayoutEffect, useRef } from 'react'
import { createPortal } from 'react-dom'
import { darAVolta, fundo, useEscape, useFocoDentro } from './foco'
import { useSaida } from './saida'
import './camadas.css'

/** Keeps keyboard and screen reader away from the page below. */
function useFundoInerte() {
  useLayoutEffect(() => {
    fundo().inert = true
    return () => {
      fundo().inert = false
    }
  }, [])
}

type PropsDaCaixa = {
  titulo: string
  /** One sentence. */
  texto?: ReactNode
  children: ReactNode
}

type Props = PropsDaCaixa & {
  /** The side panel asks: the dialog stays within it, beside the site, and Escape answers it too. */
  noPainel?: boolean
  onFechar: () => void
}

/** A question that everything else waits for. A click beside it counts as "cancelar"; no key closes it. */
export function Dialogo({ noPainel, onFechar, ...caixa }: Props) {
  const veu = useRef<HTMLDivElement>(null)
  useFundoInerte()
  useSaida(veu)
  useEscape(veu, noPainel ? onFechar : undefined)
  return createPortal(
    <div ref={veu} className={`veu ${noPainel ? 'veu-do-painel' : ''}`}>
      <button type="button" tabIndex={-1} aria-hidden="true" onClick={onFechar} />
      <CaixaDoDialogo {...caixa} />
    </div>,
    document.body,
  )
}

/** The dialog without what lies around it. */
export function CaixaDoDialogo({ titulo, texto, children }: PropsDaCaixa) {
  const id = useId()
  const caixa = useRef<HTMLDivElement>(null)
  useFocoDentro(caixa)
  return (
    <div
      ref={caixa}
      className="dialogo"
      role="dialog"
      aria-modal="true"
      tabIndex={-1}
      onKeyDown={darAVolta}
      aria-labelledby={id}
      aria-describedby={texto ? `${id}texto` : undefined}
    >
      <h2 id={id} className="titulo titulo-medio">
        {titulo}
      </h2>
      {texto && (
        <p id={`${id}texto`} className="dialogo-texto">
          {texto}
        </p>
      )}
      {children}
    </div>
  )
}

/** The buttons of a dialog, from the left. With fields above them, a line parts them and the last stands at the right. */
export const BotoesDoDialogo = ({ linha, children }: { linha?: boolean; children: ReactNode }) => (
  <div className={`dialogo-botoes ${linha ? 'dialogo-linha' : ''}`}>{children}</div>
)
