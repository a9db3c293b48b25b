// What all marks are drawn with. 24 units lie on 20 pixels: an edge is sharp at multiples of 1.2.
import type { ReactNode } from 'react'

type Props = {
  /** The brand's colour. Without one, the mark has the colour of the text, which follows the theme. */
  cor?: string
  /** The mark is dark, and needs a light tile in the dark theme too. */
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

/** A line of a mark, in the mark's colour unless it has one of its own. */
export const Linha = ({ d, largura = 1.5, cor }: PropsDaLinha) => (
  <path d={d} fill="none" stroke={cor} strokeWidth={largura} />
)
