// Many leads, one after the other: their sites are opened, or messages are written to them. The person sees how far it is and
// may stop it before the next one.
import type { Lead, ProgressoDoLote } from '../../shared/registros/scrapper'

export interface Lote {
  /** Asked before each lead. */
  continua: () => boolean
  avisar: (progresso: ProgressoDoLote) => void
}

/**
 * What goes wrong with one lead keeps nobody else waiting. Each lead as `fazer` leaves it goes along with the next step. Answers
 * how many had their turn.
 */
export async function umAUm(
  leads: readonly Lead[],
  { continua, avisar }: Lote,
  fazer: (lead: Lead) => Promise<Lead | null | undefined>,
): Promise<number> {
  let feitos = 0
  let pronto: Lead | null | undefined
  for (const lead of leads) {
    if (!continua()) break
    avisar({ feitos, total: leads.length, atual: lead.nome, ...(pronto && { pronto }) })
    pronto = await fazer(lead).catch(() => null)
    feitos += 1
  }
  return feitos
}
