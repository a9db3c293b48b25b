// What is put into a page may bring ids along that the page already has. It then gets others, and all in it that points to
// them follows.
import { livre, trocarAtributo } from './atributos'
import { type ElementoDaPagina, lerPagina, todosEm } from './leitura'
import { mudarTrecho } from './trecho'
import type { Troca } from './trocas'

/** Attributes whose words are ids. */
const DE_IDS =
  /^(?:id|for|form|list|headers|popovertarget|commandfor|aria-(?:activedescendant|controls|describedby|details|errormessage|flowto|labelledby|owns))$/
/** An id in any other attribute: as the address of a place in the page, or of a part of a drawing. */
const COMO_ENDERECO = /(^|url\(["']?)#([^\s"')]+)/g

/** The value of an attribute with `novo` applied to each id in it. */
export const comIds = (nome: string, valor: string, novo: (id: string) => string): string =>
  DE_IDS.test(nome)
    ? valor.replace(/\S+/g, novo)
    : valor.replace(COMO_ENDERECO, (_, antes, id) => `${antes}#${novo(id)}`)

const idsDe = (nos: readonly ElementoDaPagina[]) => new Set(nos.flatMap(({ atributos: { id } }) => id || []))

/**
 * What has to be replaced in `texto` so that its elements, `nos`, have no id that `pagina` has too. `sufixo` is added to
 * ids that change.
 */
export function trocarIds(
  texto: string,
  nos: readonly ElementoDaPagina[],
  pagina: ElementoDaPagina,
  sufixo = '',
): Troca[] {
  const seus = idsDe(nos)
  const tomados = idsDe(todosEm([pagina]))
  const novos = new Map<string, string>()
  for (const id of seus)
    if (tomados.has(id)) {
      const novo = livre(id + sufixo, um => tomados.has(um) || seus.has(um))
      novos.set(id, novo)
    }
  if (!novos.size) return []
  return nos.flatMap(no =>
    Object.entries(no.atributos).flatMap(([nome, valor]) => {
      const novo = comIds(nome, valor, id => novos.get(id) ?? id)
      return novo === valor ? [] : (trocarAtributo(texto, no, nome, novo) ?? [])
    }),
  )
}

export const comIdsLivres = (markup: string, html: string): string =>
  mudarTrecho(markup, (nos, texto) => trocarIds(texto, nos, lerPagina(html)))
