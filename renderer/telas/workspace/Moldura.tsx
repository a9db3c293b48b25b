import type { CSSProperties, ReactNode } from 'react'
import { useObservavel } from '../../base/observavel'
import { larguraDoChat, larguraVisivel } from './larguraDoChat'
import './workspace.css'

/**
 * Lays out the screen of a site. It is a component of its own so that a moving divider draws only this again, not what it
 * holds.
 */
export function Moldura({ children }: { children: ReactNode }) {
  const chat = larguraVisivel(useObservavel(larguraDoChat))
  return (
    <div className="workspace" style={{ '--chat': chat } as CSSProperties}>
      {children}
    </div>
  )
}
