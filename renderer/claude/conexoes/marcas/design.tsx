/*
 * Draws the marks of the connectors for design; what comes later in a mark lies over what comes
 * before.
 */
import { Linha, Svg } from './Svg'

/**
 * The parts share their edges at x = 12 and at y = 9.6 and 15.6, so moving one opens a gap or an
 * overlap.
 */
export const Figma = () => (
  <Svg>
    <path d="M12 3.6H9a3 3 0 0 0 0 6h3Z" fill="#F24E1E" />
    <path d="M12 3.6h3a3 3 0 0 1 0 6h-3Z" fill="#FF7262" />
    <circle cx="15" cy="12.6" r="3" fill="#1ABCFE" />
    <path d="M12 9.6H9a3 3 0 0 0 0 6h3Z" fill="#A259FF" />
    <path d="M12 15.6H9a3 3 0 1 0 3 3Z" fill="#0ACF83" />
  </Svg>
)

/**
 * The letter has to come after the disc, or the disc would hide it.
 */
export const Canva = () => (
  <Svg cor="#00C4CC">
    <circle cx="12" cy="12" r="9.6" />
    <Linha
      d="M15.7 14.4c-.9 1.7-2.2 2.7-3.8 2.7-2.2 0-3.5-1.6-3.5-4 0-3.5 2-6.2 4.6-6.2 1.3 0 2.1.8 2.1 2"
      largura={2}
      cor="#fff"
    />
  </Svg>
)

/**
 * The thin stroke has the fill's colour and softens the tips of both stars.
 */
export const Magic = () => (
  <Svg cor="#8B5CF6">
    <path
      d="M9.6 4.8c1.3 5 3.4 7.1 8.4 8.4-5 1.3-7.1 3.4-8.4 8.4-1.3-5-3.4-7.1-8.4-8.4 5-1.3 7.1-3.4 8.4-8.4Z"
      strokeWidth={0.6}
    />
    <path
      d="M18.6 1.8c.6 2.2 1.4 3 3.6 3.6-2.2.6-3 1.4-3.6 3.6-.6-2.2-1.4-3-3.6-3.6 2.2-.6 3-1.4 3.6-3.6Z"
      strokeWidth={0.6}
    />
  </Svg>
)
