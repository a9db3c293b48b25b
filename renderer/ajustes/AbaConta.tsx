/**
 * Returns null, so the account tab has an empty body.
 */
export const AbaConta = () => null
