import type { LeadNaTela } from '../../../shared/registros/scrapper'

/** The main process takes no more leads in one request. */
const MAX_LOTE = 500
const SEGUNDOS_POR_SITE = 8

/** The leads whose sites nobody has analysed yet, as many as a batch takes. */
export const aAnalisar = (leads: readonly LeadNaTela[]): LeadNaTela[] =>
  leads.filter(({ temSite, analise }) => temSite && !analise).slice(0, MAX_LOTE)

/** About how long that many sites take. */
export function minutosDoLote(sites: number): string {
  const segundos = sites * SEGUNDOS_POR_SITE
  if (segundos < 90) return `uns ${Math.round(segundos / 10) * 10}s`
  const minutos = Math.ceil(segundos / 60)
  return minutos < 60 ? `uns ${minutos} min` : `mais de ${Math.floor(minutos / 60)}h`
}
