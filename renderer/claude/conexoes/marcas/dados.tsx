/*
 * Draws the marks of the connectors for data, as plain shapes on the 24-unit grid of `Svg`. A fill
 * on a shape wins over the colour that it would inherit.
 */
import { Linha, Svg } from './Svg'

/**
 * `Svg` sets the stroke's width to 0. Here 1.2 brings it back in the fill's colour, which rounds
 * the bolt's corners and widens it by 0.6 on each side.
 */
export const Supabase = () => (
  <Svg cor="#3ECF8E">
    <path d="M12.6 2.6 3.4 14.4h8v7l9.2-11.8h-8Z" strokeWidth={1.2} />
  </Svg>
)

/**
 * With `evenodd` the inner outline is a hole in the page, and the letter of the second path stands
 * in it.
 */
export const Notion = () => (
  <Svg>
    <path fillRule="evenodd" d="M3 4.2 16.4 2.6 21 6v14L7.4 21.6 3 17.4ZM7.2 7.4v12l12-1.2V6.4Z" />
    <path d="M8.6 9h3l3.6 5.4V9.4l-1-.2V8.6h3.6v.6l-1 .2v8h-2L10.8 11.6v5.2l1.2.2v.6H8.6V17l1-.2V9.8l-1-.2Z" />
  </Svg>
)

export const Airtable = () => (
  <Svg>
    <path d="m12 2.4 9.6 3.9-9.6 3.9-9.6-3.9Z" fill="#FFBF00" />
    <path d="m13.2 12 8.4-3.4v9.2l-8.4 3.4Z" fill="#26B5F8" />
    <path d="m10.8 12-8.4-3.4v9.2l8.4 3.4Z" fill="#ED3049" />
  </Svg>
)

/**
 * The second path is the first turned by 180° around 12,12: 18,2.4 becomes 6,21.6. A change to one
 * half has to be mirrored in the other.
 */
export const Sanity = () => (
  <Svg cor="#F03E2F">
    <path d="M18 2.4v4.2h-6.6c-1 0-1.6.4-1.6 1.1 0 .5.3.9 1 1.1l5.4 2c1 .4 1.8 1 2.3 1.8L7.6 10.9c-1.4-.6-2.2-1.7-2.2-3.3 0-3.2 2.2-5.2 5.4-5.2Z" />
    <path d="M6 21.6v-4.2h6.6c1 0 1.6-.4 1.6-1.1 0-.5-.3-.9-1-1.1l-5.4-2c-1-.4-1.8-1-2.3-1.8l10.9 1.7c1.4.6 2.2 1.7 2.2 3.3 0 3.2-2.2 5.2-5.4 5.2Z" />
  </Svg>
)

/**
 * The bands end at 8.4, run from 9.6 to 14.4 and begin again at 15.6, which leaves two gaps of
 * 1.2, one pixel each.
 */
export const Elastic = () => (
  <Svg>
    <path d="M3.1 8.4a9.6 9.6 0 0 1 17.8 0Z" fill="#F04E98" />
    <path d="M2.7 9.6H15a2.4 2.4 0 0 1 0 4.8H2.7a9.6 9.6 0 0 1 0-4.8Z" fill="#00BFB3" />
    <path d="M3.1 15.6a9.6 9.6 0 0 0 17.8 0Z" fill="#0077CC" />
  </Svg>
)

/**
 * The circles are centred on the triangle's corners, so a corner and its circle have to move
 * together.
 */
export const Grafo = () => (
  <Svg>
    <Linha d="M5.4 6 18.6 8.4l-7.8 10.2Z" />
    <circle cx="5.4" cy="6" r="2.7" />
    <circle cx="18.6" cy="8.4" r="2.7" />
    <circle cx="10.8" cy="18.6" r="2.7" />
  </Svg>
)
