// What the list of sites says about each site, and which of them match a search.
import { pl } from '../../../shared/formatos'
import { simples } from '../../../shared/letras'
import type { ProjectSummary } from '../../../shared/registros/sites'

const DIA_MS = 86_400_000

/** How long ago a site was made, in words; nothing when its date can't be read. */
export function quando(criadoEm: string, agora = Date.now()): string {
  const dias = Math.floor((agora - Date.parse(criadoEm)) / DIA_MS)
  if (Number.isNaN(dias)) return ''
  if (dias <= 0) return 'hoje'
  if (dias === 1) return 'ontem'
  if (dias < 30) return `${dias} dias`
  return pl(Math.floor(dias / 30), 'mês', 'meses')
}

export function sitesVisiveis(sites: readonly ProjectSummary[], filtro: string): readonly ProjectSummary[] {
  const texto = simples(filtro.trim())
  return texto ? sites.filter(site => simples(site.name).includes(texto)) : sites
}
