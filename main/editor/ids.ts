// A page may have the ids already that a piece brings along. The piece then gets others, and all in it that points to them follows.
import { livre, trocarAtributo } from './atributos'
import { type ElementoDaPagina, lerPagina, todosEm } from './leitura'
import { aplicar, trocar } from './trocas'

/** Attributes whose words are ids. */
const DE_IDS =
  /^(?:id|for|form|list|headers|popovertarget|commandfor|aria-(?:activedescendant|controls|describedby|details|errormessage|flowto|labelledby|owns))$/
/** An id in any other: the address of a place in the page, or of a part of a drawing. */
const COMO_ENDERECO = /(^|url\(["']?)#([^\s"')]+)/g

const CORPO = '<body>'

const idsDe = (nos: readonly ElementoDaPagina[]) => new Set(nos.flatMap(({ atributos: { id } }) => id || []))

export function comIdsLivres(markup: string, html: string): string {
  const texto = CORPO + markup
  const nos = todosEm([lerPagina(texto)])
  const seus = idsDe(nos)
  const tomados = idsDe(todosEm([lerPagina(html)]))
  const novos = new Map<string, string>()
  for (const id of seus)
    if (tomados.has(id)) {
      const novo = livre(id, um => tomados.has(um) || seus.has(um))
      novos.set(id, novo)
    }
  if (!novos.size) return markup

  const novo = (id: string) => novos.get(id) ?? id
  const renomear = (nome: string, valor: string) =>
    DE_IDS.test(nome)
      ? valor.replace(/\S+/g, novo)
      : valor.replace(COMO_ENDERECO, (_, antes, id) => `${antes}#${novo(id)}`)

  const trocas = nos.flatMap(no =>
    Object.entries(no.atributos).flatMap(([nome, valor]) => {
      const renomeado = renomear(nome, valor)
      return renomeado === valor ? [] : (trocarAtributo(texto, no, nome, renomeado) ?? [])
    }),
  )
  return aplicar(texto, trocar(...trocas).trocas).slice(CORPO.length)
}
