import { type ReactNode, useId, useRef } from 'react'
import { Botao } from './Botao'
import { useEscape, useFocoDentro } from './foco'
import { useSaida } from './saida'
import './camadas.css'

type Props = {
  titulo: string
  subtitulo?: string
  /** Reaches to the window's right edge, over the preview. */
  largo?: boolean
  onFechar: () => void
  children: ReactNode
}

/** A side panel of the open site. The veil below it, "fechar" and Escape close it. */
export function Painel({ titulo, subtitulo, largo, onFechar, children }: Props) {
  const id = useId()
  const caixa = useRef<HTMLElement>(null)
  useSaida(caixa)
  useFocoDentro(caixa)
  useEscape(caixa, onFechar)

  return (
    <>
      <button type="button" className="painel-veu" tabIndex={-1} aria-hidden="true" onClick={onFechar} />
      <section
        ref={caixa}
        className={`painel ${largo ? 'painel-largo' : ''}`}
        role="dialog"
        aria-labelledby={id}
        tabIndex={-1}
        data-dicas
      >
        <header>
          <div>
            <h2 id={id} className="titulo">
              {titulo}
            </h2>
            {subtitulo && <p>{subtitulo}</p>}
          </div>
          <Botao tom="quieto" data-dica="fechar · Esc" onClick={onFechar}>
            fechar
          </Botao>
        </header>
        <div className="painel-corpo">{children}</div>
      </section>
    </>
  )
}
