/*
 * Declares the signature that turns leads into one text; a call throws.
 */
import type { Lead } from '../../shared/registros/scrapper'

export function montarCsv(leads: readonly Lead[]): string {
  throw new Error(`por fazer: ${leads.length}`)
}
