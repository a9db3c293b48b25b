import type { RefObject } from 'react'
import { Botao } from '../controles/Botao'
import './galeria.css'

type Props = {
  /** From 0. */
  pagina: number
  paginas: number
  /** Its beginning comes to the top of the window with the next page. What is `data-cartoes` in it holds the cards. */
  galeria: RefObject<HTMLElement | null>
  onVirar: (pagina: number) => void
}

export function Paginas({ pagina, paginas, galeria, onVirar }: Props) {
  if (paginas < 2) return null

  /** The next page begins at its top, for the keyboard too. */
  function virar(para: number) {
    onVirar(para)
    galeria.current?.querySelector<HTMLElement>('[data-cartoes]')?.focus({ preventScroll: true })
    galeria.current?.firstElementChild?.scrollIntoView()
  }

  return (
    <nav className="catalogo-paginas" aria-label="páginas">
      <Botao disabled={pagina === 0} onClick={() => virar(pagina - 1)}>
        ‹ anterior
      </Botao>
      página {pagina + 1} de {paginas}
      <Botao disabled={pagina === paginas - 1} onClick={() => virar(pagina + 1)}>
        próxima ›
      </Botao>
    </nav>
  )
}
