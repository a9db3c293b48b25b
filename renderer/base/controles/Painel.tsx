import { type ReactNode, useId, useRef } from 'react'
import { Abas, type PropsDasAbas } from './Abas'
import { Botao } from './Botao'
import { useEscape, useFocoDentro } from './foco'
import { useSaida } from './saida'
import './camadas.css'

type Props<Aba extends string> = {
  titulo: string
  subtitulo?: string
  /** Reaches to the window's right edge, over the preview. */
  largo?: boolean
  /** Tabs on the header's line. The body belongs to the chosen one, and begins anew with each. */
  abas?: Omit<PropsDasAbas<Aba>, 'nome'>
  onFechar: () => void
  children: ReactNode
}

/** A side panel of the open site. The veil below it, "fechar" and Escape close it. */
export function Painel<Aba extends string>(props: Props<Aba>) {
  const { titulo, subtitulo, largo, abas, onFechar, children } = props
  const aba = abas?.abas.find(({ id }) => id === abas.atual)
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
          {abas && <Abas nome={titulo} {...abas} />}
        </header>
        <div
          key={aba?.id}
          className="painel-corpo"
          {...(aba && { role: 'tabpanel', 'aria-label': aba.texto })}
        >
          <div className="painel-conteudo">{children}</div>
        </div>
      </section>
    </>
  )
}

type PropsDaSecao = {
  /** The heading's id, for what it names. */
  id?: string
  titulo: string
  /** What the section is for, on the heading's line. */
  botao?: ReactNode
  children: ReactNode
}

/** A part of a panel, between hairlines. It holds the focus when what had it goes. */
export const Secao = ({ id, titulo, botao, children }: PropsDaSecao) => (
  <section className="painel-secao" tabIndex={-1}>
    <div className="painel-secao-titulo">
      <h3 id={id} className="legenda">
        {titulo}
      </h3>
      {botao}
    </div>
    {children}
  </section>
)
