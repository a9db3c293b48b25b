// The score of a lead says how much it lacks on the web: without a site and without Instagram it is the best one to write to, and
// with many good reviews and a sound site it needs nobody. Once its site was analysed, `analise/achados.ts` gives the score.
import type { Lead } from '../../../shared/registros/scrapper'

type ParaOScore = Pick<Lead, 'temSite' | 'temInstagram' | 'siteScan' | 'avaliacao' | 'numAvaliacoes'>

/** Few and poor reviews raise the score; many good ones belong to a business that does well without anybody's help. */
export function ajustePorPorte({
  avaliacao,
  numAvaliacoes,
}: Pick<Lead, 'avaliacao' | 'numAvaliacoes'>): number {
  const porQuantas = 6 - Math.min(12, 5 * Math.log10(numAvaliacoes + 1))
  return porQuantas + (avaliacao > 0 ? (3.8 - avaliacao) * 2.2 : 0)
}

function base({ temSite, temInstagram, avaliacao }: ParaOScore): number {
  if (!temSite) return temInstagram ? 76 : 90
  return avaliacao > 0 ? 50 - (avaliacao - 3.6) * 12 : 50
}

/** From 6 to 100: the larger, the better the opportunity. */
export function calcularScore(lead: ParaOScore): number {
  // Whoever has looked at the site knows better than the map.
  if (lead.siteScan !== null) return lead.siteScan
  return Math.round(Math.min(100, Math.max(6, base(lead) + ajustePorPorte(lead))))
}

export function categoriaDoLead({ temSite, temInstagram, siteScan }: ParaOScore): Lead['categoria'] {
  if (!temSite) return temInstagram ? 'sem_site' : 'sem_presenca'
  if (siteScan !== null && siteScan >= 65) return 'site_ruim'
  if (siteScan !== null && siteScan >= 40) return 'site_medio'
  return 'ativo'
}

/** To be called by whoever changes anything that the score depends on. */
export const comScore = <T extends ParaOScore>(lead: T): T & Pick<Lead, 'score' | 'categoria'> => ({
  ...lead,
  score: calcularScore(lead),
  categoria: categoriaDoLead(lead),
})
