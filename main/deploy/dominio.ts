/*
 * Declares the check of a domain, whose answer may be null.
 */
import type { ChecagemDeDominio } from '../../shared/registros/deploy'

export async function checarDominio(_bruto: string, _alvo: string): Promise<ChecagemDeDominio | null> {
  throw new Error('por fazer')
}
