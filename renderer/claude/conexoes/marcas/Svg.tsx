// What all marks are drawn with. 24 units lie on 20 pixels: an edge is sharp at multiples of 1.2.
import type { ReactNode } from 'react'

type Props = {
  /** The brand's. Without one the mark has the colour of the text, which follows the theme. */
  cor?: string
  /** Needs a light tile in the dark theme too. */
  escura?: boolean
  children: ReactNode
}

export const Svg = ({ cor = 'currentColor', escura, children }: Props) => (
  <svg
    width={20}
    height={20}
    viewBox="0 0 24 24"
    fill={cor}
    stroke={cor}
    strokeWidth={0}
    strokeLinecap="round"
    strokeLinejoin="round"
    data-escura={escura}
    aria-hidden="true"
    focusable="false"
  >
    {children}
  </svg>
)

type PropsDaLinha = { d: string; largura?: number; cor?: string }

/** In the mark's colour, if it has none of its own. */
export const Linha = ({ d, largura = 1.5, cor }: PropsDaLinha) => (
  <path d={d} fill="none" stroke={cor} strokeWidth={largura} />
)
