/**
 * Returns null, so the usage tab has an empty body.
 */
export const AbaUso = () => null
