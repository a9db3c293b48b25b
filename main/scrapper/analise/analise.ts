import type { Lead } from '../../../shared/registros/scrapper'
import type { Lote } from '../lote'

export async function escanearLead(_id: string, _refazer = false): Promise<Lead | null> {
  return null
}

export async function escanearLeads(_ids: readonly string[], _lote: Lote) {
  return { analisados: 0, pulados: 0 }
}
