/*
 * Draws the marks of the connectors that put a site online, as fixed shapes within `Svg`.
 */
import { Linha, Svg } from './Svg'

export const Hostinger = () => (
  <Svg cor="#673DE6">
    <path d="m3.6 2.4 6 3v4.2h4.8V2.4l6 3v16.2l-6-3v-4.2H9.6v7.2l-6-3Z" />
  </Svg>
)

/**
 * `Linha` has no fill, so the closed path is a hollow diamond and the dot in its middle stays
 * visible.
 */
export const Netlify = () => (
  <Svg cor="#05BDBA">
    <Linha d="m12 3.6 8.4 8.4-8.4 8.4L3.6 12Z" largura={2.7} />
    <circle cx="12" cy="12" r="2.4" />
  </Svg>
)

/**
 * Without a colour of its own, the triangle takes that of the text.
 */
export const Vercel = () => (
  <Svg>
    <path d="m12 2.4 10.2 18H1.8Z" />
  </Svg>
)

export const Cloudflare = () => (
  <Svg cor="#F38020">
    <path d="M5.4 18a3.9 3.9 0 0 1-.3-7.7 3 3 0 0 1 3.9-2.5 5.4 5.4 0 0 1 9 2.3L15.4 18ZM19.2 10.5a3.8 3.8 0 0 1-.2 7.5h-2.2Z" />
  </Svg>
)

/**
 * `evenodd` cuts the letter out of the rounded tile: what lies behind the mark shows through it,
 * and `escura` has a say in that.
 */
export const Heroku = () => (
  <Svg cor="#430098" escura>
    <path
      fillRule="evenodd"
      d="M6 2.4h12a2.4 2.4 0 0 1 2.4 2.4v14.4a2.4 2.4 0 0 1-2.4 2.4H6a2.4 2.4 0 0 1-2.4-2.4V4.8A2.4 2.4 0 0 1 6 2.4ZM8.4 6v12h2.4v-5.2c0-.6.6-.9 1.2-.9s1.2.3 1.2.9V18h2.4v-5.4c0-1.9-1.2-3-3-3-.7 0-1.3.1-1.8.4V6Z"
    />
  </Svg>
)
