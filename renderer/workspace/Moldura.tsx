import type { CSSProperties, ReactNode } from 'react'
import { type Observavel, useObservavel } from '../observavel'
import './workspace.css'

/** Lays out the screen. While the divider moves only this draws again, not what it holds. */
export const Moldura = ({
  larguraDoChat,
  children,
}: {
  larguraDoChat: Observavel<number>
  children: ReactNode
}) => {
  // A window made narrower keeps divider and preview in sight.
  const chat = `min(${useObservavel(larguraDoChat)}px, 72vw, 100vw - 270px)`
  return (
    <div className="workspace" style={{ '--chat': chat } as CSSProperties}>
      {children}
    </div>
  )
}
