/*
 * Names the channels a message can go by; `redigir` rejects whatever it is given, and
 * `redigirLote` answers with zero counts.
 */
import type { Envio } from '../../../shared/contrato'
import type { GastoDeTokens, Lead } from '../../../shared/registros/scrapper'
import type { ClaudeDoScrapper } from '../claude'
import type { Lote } from '../lote'

/**
 * Taken from the contract, so the channels can't differ from those that the page may send.
 */
export type Canal = Envio<'SCRAPPER_ABORDAGEM'>['canal']

export async function redigir(
  _ia: ClaudeDoScrapper,
  _lead: Lead,
  _canal: Canal,
): Promise<{ mensagem: string; gasto: GastoDeTokens }> {
  throw new Error('não deu para escrever')
}

export async function redigirLote(
  _ia: ClaudeDoScrapper,
  _ids: readonly string[],
  _canal: Canal,
  _lote: Lote,
) {
  return { escritas: 0, pulados: 0, falharam: 0 }
}
