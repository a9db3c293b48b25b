/*
 * Draws the marks of the connectors for browsers and tests, from strokes, filled shapes and one
 * segment that is repeated by turning.
 */
import { Linha, Svg } from './Svg'

/** A theatre's mask, drawn as a loop whose end is the smile. */
export const Playwright = () => (
  <Svg cor="#2EAD33">
    <Linha
      d="M7.8 10.8c1 4.2 6.8 4.4 9.2.2 1.2-2.2 3.1-4.6 3.4-7.4C15 6 9 6 3.6 3.6c-1.6 9 .8 17.4 8.4 17.4 4.2 0 7-2.6 8.2-6.6"
      largura={2.2}
    />
  </Svg>
)

/**
 * In the order of the turns, clockwise from the top. Three colours at 120 degrees each close the
 * circle.
 */
const SEGMENTOS = ['#EA4335', '#FBBC05', '#34A853']

/**
 * The white disc hides the segments' inner ends, so it follows them. The blue one is smaller by
 * 1.2, which leaves a white ring one pixel wide.
 */
export const Chrome = () => (
  <Svg>
    {SEGMENTOS.map((cor, i) => (
      <path
        key={cor}
        d="M20.3 7.2a9.6 9.6 0 0 0-16.6 0l4.1 7.2L12 12V7.2Z"
        fill={cor}
        transform={`rotate(${i * 120} 12 12)`}
      />
    ))}
    <circle cx="12" cy="12" r="4.8" fill="#fff" />
    <circle cx="12" cy="12" r="3.6" fill="#4285F4" />
  </Svg>
)

/**
 * The frame needs `fill="none"`, since it would otherwise inherit the text's colour and hide the
 * line and the dot.
 */
export const Browserbase = () => (
  <Svg>
    <rect x="3" y="4.2" width="18" height="15.6" rx="2.4" fill="none" strokeWidth={1.5} />
    <Linha d="M3 9h18" />
    <circle cx="6.3" cy="6.6" r="1" />
  </Svg>
)
