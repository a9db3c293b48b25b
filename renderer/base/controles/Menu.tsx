import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { andar, useFocoDentro } from './foco'
import './camadas.css'

export interface ItemDoMenu {
  id: string
  nome: string
  nota?: string
  /** Where one of the rows is in force: whether it is this one. */
  atual?: boolean
}

type Props<Item> = {
  nome: string
  /** A line above the rows. */
  titulo?: string
  itens: readonly Item[]
  onEscolher: (item: Item) => void
}

/** Rows to choose from. It takes the focus when it opens and gives it back when whoever opened it closes it. */
export function Menu<Item extends ItemDoMenu>({ nome, titulo, itens, onEscolher }: Props<Item>) {
  const menu = useRef<HTMLDivElement>(null)

  useLayoutEffect(() => {
    const linhas = menu.current?.querySelectorAll('button') ?? []
    const atual = [...linhas].find(linha => linha.ariaChecked === 'true')
    ;(atual ?? linhas[0])?.focus()
  }, [])
  useFocoDentro(menu)

  return (
    <Flutuante>
      {titulo && <p className="menu-titulo miudo">{titulo}</p>}
      <div
        ref={menu}
        className="menu"
        role="menu"
        aria-label={nome}
        onKeyDown={evento => andar(evento, 'ArrowUp', 'ArrowDown')}
      >
        {itens.map(item => (
          <button
            key={item.id}
            type="button"
            {...(item.atual === undefined
              ? { role: 'menuitem' }
              : { role: 'menuitemradio', 'aria-checked': item.atual })}
            tabIndex={-1}
            onClick={() => onEscolher(item)}
          >
            <span className="menu-nome">{item.nome}</span>
            <span className="menu-nota">{item.nota}</span>
          </button>
        ))}
      </div>
    </Flutuante>
  )
}

/** The raised sheet of menus and small panels. Where it must stay low, whoever places it gives it a `max-height`. */
export const Flutuante = ({ children }: { children: ReactNode }) => (
  <div className="flutuante">{children}</div>
)
