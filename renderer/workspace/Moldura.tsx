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
}) => (
  <div
    className="workspace"
    style={{ '--chat-pedido': `${useObservavel(larguraDoChat)}px` } as CSSProperties}
  >
    {children}
  </div>
)
