/**
 * Returns null, so its tab has an empty body at every zoom.
 */
export const AbaAvancado = (_: { zoom: number }) => null
