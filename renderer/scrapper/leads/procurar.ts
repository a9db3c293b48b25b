import { simples } from '../../../shared/letras'
import type { LeadNaTela } from '../../../shared/registros/scrapper'

/**
 * Finds leads whose cards show each of the words. Made once for each list, as it keeps what it looks through: with 50,000
 * leads, that takes longer to fold than to search.
 */
export function procurador(leads: readonly LeadNaTela[]) {
  let textos: string[] | undefined
  const textoDe = ({ nome, nicho, cidade, telefone }: LeadNaTela) =>
    simples(`${nome} ${nicho} ${cidade} ${telefone}`)

  return (procurado: string, soSemSite: boolean): readonly LeadNaTela[] => {
    const palavras = simples(procurado).split(/\s+/).filter(Boolean)
    if (!palavras.length && !soSemSite) return leads
    if (palavras.length) textos ??= leads.map(textoDe)
    return leads.filter(
      (lead, i) => !(soSemSite && lead.temSite) && palavras.every(palavra => textos![i]!.includes(palavra)),
    )
  }
}
