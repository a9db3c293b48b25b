/*
 * Draws the marks of three search connectors as shapes without props or state, which take size and
 * colour from `Svg`.
 */
import { Linha, Svg } from './Svg'

export const Firecrawl = () => (
  <Svg cor="#FF6B35">
    <path
      fillRule="evenodd"
      d="M13 1.8c.3 4.1 6.5 6.3 6.5 12.3 0 4.5-3.3 7.5-7.5 7.5s-7.5-3-7.5-7.3c0-3 1.5-5.2 3.2-7.1.3 1.7.9 2.8 2 3.4-.3-3.3.6-6.7 3.3-8.8ZM12.3 11.4c-.4 2.5-3.1 3.3-3.1 5.7 0 1.6 1.2 2.7 2.8 2.7s2.8-1.1 2.8-2.7c0-2.3-2.1-3.1-2.5-5.7Z"
    />
  </Svg>
)

/**
 * The handle starts at 15,15, about 6.8 from the lens's centre and so under its radius of 7.2: no
 * gap shows.
 */
export const Tavily = () => (
  <Svg cor="#3B82F6">
    <Linha d="m15 15 5.4 5.4" largura={2.2} cor="currentColor" />
    <circle cx="10.2" cy="10.2" r="7.2" />
  </Svg>
)

export const Exa = () => (
  <Svg>
    <Linha d="M3.6 6h16.8M3.6 12H14M3.6 18h16.8" largura={2.2} />
  </Svg>
)
