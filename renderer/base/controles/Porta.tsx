import type { CSSProperties, ReactNode } from 'react'
import { iniciais } from './iniciais'
import './porta.css'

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
