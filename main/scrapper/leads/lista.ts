// All leads in the order of the board, for whoever wants them in the page or in a table.
import { randomUUID } from 'node:crypto'
import { setImmediate as darVez } from 'node:timers/promises'
import type { Lead } from '../../../shared/registros/scrapper'
import { lerLeads } from './leads'

/** The best opportunities first, and of these the ones that can be reached. */
export async function listarLeads(): Promise<Lead[]> {
  const { compare } = new Intl.Collator('pt-BR')
  const porScore = new Map<number, Lead[]>()
  for (const lead of await lerLeads()) {
    const iguais = porScore.get(lead.score)
    if (iguais) iguais.push(lead)
    else porScore.set(lead.score, [lead])
  }
  const prontos: Lead[] = []
  for (const score of [...porScore.keys()].sort((a, b) => b - a)) {
    const iguais = porScore
      .get(score)!
      .sort(
        (a, b) =>
          Number(b.telefone !== '') - Number(a.telefone !== '') ||
          Number(b.temInstagram) - Number(a.temInstagram) ||
          compare(a.nome, b.nome),
      )
    for (const lead of iguais) prontos.push(lead)
    // Tens of thousands of names take a while, in which others get their turn.
    await darVez()
  }
  return prontos
}

/** Lists on their way to the page, by the keys of what is left of them. */
const restos = new Map<string, readonly Lead[]>()
/** A page that is loaded anew never asks for its rest. One that is at it several times at once asks for each. */
const MAX_RESTOS = 32
const POR_PARTE = 1_000

/** The list in parts, as whatever goes to the page holds everybody up. The first one tells the key of the next, and so on. */
export async function parteDosLeads(chave?: string): Promise<{ leads: readonly Lead[]; resto?: string }> {
  const leads = chave === undefined ? await listarLeads() : restos.get(chave)
  if (!leads) throw new Error('esta lista já não existe')
  if (chave) restos.delete(chave)
  if (leads.length <= POR_PARTE) return { leads }
  const resto = randomUUID()
  restos.set(resto, leads.slice(POR_PARTE))
  if (restos.size > MAX_RESTOS) restos.delete(restos.keys().next().value!)
  return { leads: leads.slice(0, POR_PARTE), resto }
}
