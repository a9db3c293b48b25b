/*
 * Draws the marks of the connectors for business and teamwork. They hold no state; a shape that
 * occurs several times in different colours is drawn once and turned.
 */
import { Linha, Svg } from './Svg'

export const Linear = () => (
  <Svg cor="#5E6AD2">
    <path d="M5.2 5.2a9.6 9.6 0 1 1 13.6 13.6ZM4.1 6.5l13.4 13.4a9.6 9.6 0 0 1-1.6.9L3.2 8.1a9.6 9.6 0 0 1 .9-1.6ZM2.6 9.8l11.6 11.6a9.6 9.6 0 0 1-2.3.2L2.4 12.1a9.6 9.6 0 0 1 .2-2.3ZM2.6 14.2a9.6 9.6 0 0 0 7.2 7.2Z" />
  </Svg>
)

/**
 * In the order of the turns, clockwise from the upper left. The colours are also the keys, so they
 * have to differ.
 */
const BARRAS = ['#36C5F0', '#2EB67D', '#ECB22E', '#E01E5A']

/**
 * The path is one bar with its drop. It is turned around the centre by 0, 90, 180 and 270 degrees,
 * so four colours fill the circle; a fifth would lie on the first.
 */
export const Slack = () => (
  <Svg>
    {BARRAS.map((cor, i) => (
      <path
        key={cor}
        d="M3.9 7.2h5.4a2.1 2.1 0 0 1 0 4.2H3.9a2.1 2.1 0 0 1 0-4.2ZM11.4 6H9.3a2.1 2.1 0 1 1 2.1-2.1Z"
        fill={cor}
        transform={`rotate(${i * 90} 12 12)`}
      />
    ))}
  </Svg>
)

/**
 * The opacity gives the right half a second shade of the same blue.
 */
export const Atlassian = () => (
  <Svg cor="#2684FF">
    <path d="M12 1.8c-2.5 3.9-2.5 7.5-.4 11.6l3.5 7h7.1Z" opacity=".75" />
    <path d="M7.1 10.4 1.8 20.4h7.5c1.5-3.3.7-7.3-2.2-10Z" />
  </Svg>
)

export const Asana = () => (
  <Svg cor="#F06A6A">
    <circle cx="12" cy="7" r="4.3" />
    <circle cx="6.6" cy="16.4" r="4.3" />
    <circle cx="17.4" cy="16.4" r="4.3" />
  </Svg>
)

/**
 * The lines come first: their meeting point at 14.4,14.4 disappears under the large circle, and
 * their far ends under the small ones.
 */
export const HubSpot = () => (
  <Svg cor="#FF7A59">
    <Linha d="M14.4 14.4V4.2M14.4 14.4 4.8 7.2" largura={1.7} />
    <circle cx="14.4" cy="15" r="5.7" />
    <circle cx="14.4" cy="4.2" r="2.1" />
    <circle cx="4.8" cy="7.2" r="2.4" />
  </Svg>
)

/**
 * The bars and the smile are white strokes, so they have to follow the square that they lie on.
 */
export const Intercom = () => (
  <Svg cor="#1F8DED">
    <rect x="3.6" y="3.6" width="18" height="18" rx="3" />
    <Linha d="M7.8 7.8V13M12.6 7.2v6.6M17.4 7.8V13M7.8 16.6c2.9 2.3 6.7 2.3 9.6 0" largura={1.6} cor="#fff" />
  </Svg>
)

export const PostHog = () => (
  <Svg cor="#F54E00">
    <path d="M2.4 14.4l6 6h-6ZM7.2 10.8l9.6 9.6h-6l-3.6-3.6ZM12 7.2l9.6 9.6v3.6h-2.4L12 13.2ZM16.8 3.6l4.8 4.8v6l-4.8-4.8Z" />
  </Svg>
)
