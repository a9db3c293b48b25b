import { bitmapOf } from '../../shell/png'

/** The colour of a picture of one pixel, as "#rrggbb". */
export const corDe = (png: Buffer): string =>
  `#${bitmapOf(png, 1, 1).subarray(0, 3).reverse().toString('hex')}`
