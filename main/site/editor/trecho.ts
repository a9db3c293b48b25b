// Markup on its way into a page, or out of one.
import { type ElementoDaPagina, lerPagina, todosEm } from './leitura'
import { aplicar, type Troca, trocar } from './trocas'

const CORPO = '<body>'

/** Makes replacements in such markup. `mudar` gets its elements, and the text in which these have their places. */
export function mudarTrecho(
  markup: string,
  mudar: (nos: readonly ElementoDaPagina[], texto: string) => readonly (Troca | null)[],
): string {
  const texto = CORPO + markup
  const [, ...nos] = todosEm([lerPagina(texto)])
  const trocas = mudar(nos, texto).filter(troca => troca !== null)
  return aplicar(texto, trocar(...trocas).trocas).slice(CORPO.length)
}
