import { simples } from '../../../shared/letras'
import type { Lead } from '../../../shared/registros/scrapper'

/**
 * Finds leads by what their cards show. Made once for each list, as it keeps what it looks through: with 50,000 leads, that
 * takes longer to fold than to search.
 */
export function procurador(leads: readonly Lead[]) {
  let textos: string[] | undefined
  const textoDe = ({ nome, nicho, cidade, telefone }: Lead) =>
    simples(`${nome} ${nicho} ${cidade} ${telefone}`)

  return (busca: string, soSemSite: boolean): readonly Lead[] => {
    const procurado = simples(busca.trim())
    if (!procurado && !soSemSite) return leads
    if (procurado) textos ??= leads.map(textoDe)
    return leads.filter(
      (lead, i) => !(soSemSite && lead.temSite) && (!procurado || textos![i]!.includes(procurado)),
    )
  }
}
