import type { CSSProperties, ReactNode } from 'react'
import './porta.css'

// What a person takes for one character, an accented letter or a flag say, may be several for the machine.
const letras = new Intl.Segmenter('pt-BR')

/** The first two characters, as on the door of a site without a logo. */
export const iniciais = (nome: string) =>
  Array.from(letras.segment(nome.trim()), letra => letra.segment)
    .slice(0, 2)
    .join('')
    .toUpperCase()

type Props = {
  nome: string
  logo?: string | null
  /** 34 in the rail, 46 on cards, 56 in dialogs, 28 in lists. */
  largura: 28 | 34 | 46 | 56
  /** Stands on a line: no round corners at the bottom. */
  noChao?: boolean
  /** A site that doesn't exist yet. */
  tracejada?: boolean
  /** In place of the letters. */
  children?: ReactNode
}

/** The mark of a site. The site's name stands beside it, so it is silent for screen readers. */
export function Porta({ nome, logo, largura, noChao, tracejada, children }: Props) {
  const classes = ['porta', noChao && 'porta-no-chao', tracejada && 'porta-tracejada'].filter(Boolean)
  return (
    <span
      className={classes.join(' ')}
      style={{ '--largura-da-porta': `${largura}px` } as CSSProperties}
      aria-hidden="true"
    >
      {logo ? <img src={logo} alt="" /> : (children ?? iniciais(nome))}
    </span>
  )
}
