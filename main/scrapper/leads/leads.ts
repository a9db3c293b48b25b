// The base of leads: one file with all of them, in the order in which they were found.
import { setImmediate as darVez } from 'node:timers/promises'
import type { Lead } from '../../../shared/registros/scrapper'
import { emDados, porPasta } from '../../base/disco/dados'
import { Lembrado } from '../../base/disco/lembrado'
import { ArquivoDeLeads } from './arquivo'
import { chavesDoLead, reverSites } from './lead'
import { comScore } from './score'

export const MAX_LEADS = 50_000

/** Whoever wants the base waits until it has been read, so that changes happen in the order of asking. */
const abrirBase = porPasta(async () => {
  const leads = new Lembrado<Lead[]>([], new ArquivoDeLeads(emDados('leads')))
  await leads.ler()
  // A change like any other, so that what it finds out of old leads is stored, and not found out anew from others.
  leads.mudarSemPressa(reverSites).catch(() => {})
  return leads
})

/** The file may be large, so memory answers once it has been read. */
export const lerLeads = async (): Promise<Lead[]> => (await abrirBase()).atual

/** What has been deleted since the application began, the last one at the end, and how many leads stood before it. */
const apagados = porPasta(() => new Map<string, { lead: Lead; lugar: number }>())

export const acharLead = async (id: string): Promise<Lead | undefined> =>
  (await lerLeads()).find(lead => lead.id === id)

/** In the order of the ids, without those that have been deleted. */
export async function acharLeads(ids: readonly string[]): Promise<Lead[]> {
  const pedidos = new Set(ids)
  const achados = new Map<string, Lead>()
  for (const lead of await lerLeads()) if (pedidos.has(lead.id)) achados.set(lead.id, lead)
  return [...pedidos].flatMap(id => achados.get(id) ?? [])
}

/** To fold the names of a whole base takes a while, so that is done once. */
const dobradas = new WeakMap<Lead, string[]>()

function chavesDe(lead: Lead): string[] {
  const chaves = dobradas.get(lead) ?? chavesDoLead(lead)
  dobradas.set(lead, chaves)
  return chaves
}

/** To be called before a search, which would otherwise hold everybody up when it comes with its first leads. */
export async function prepararBusca(): Promise<void> {
  const leads = await lerLeads()
  for (let de = 0; de < leads.length; de += 1_000) {
    // A text is slow to find only the first time, so they are put into a set, if only for a moment.
    new Set(leads.slice(de, de + 1_000).flatMap(chavesDe))
    await darVez()
  }
}

/**
 * Parts the businesses that aren't known yet from those that are. One that is found twice counts only once.
 */
export function separar(guardados: readonly Lead[], achados: readonly Lead[]) {
  const procuradas = new Set(achados.flatMap(chavesDe))
  const conhecidas = new Set<string>()
  for (const lead of guardados)
    for (const chave of chavesDe(lead)) if (procuradas.has(chave)) conhecidas.add(chave)
  const novas = new Set<string>()
  const ineditos: Lead[] = []
  let repetidos = 0
  for (const lead of achados) {
    const chaves = chavesDe(lead)
    if (chaves.some(chave => conhecidas.has(chave))) repetidos += 1
    else if (!chaves.some(chave => novas.has(chave))) ineditos.push(lead)
    for (const chave of chaves) novas.add(chave)
  }
  return { ineditos, repetidos }
}

/** What has become of the leads of a search. */
export interface Juntados {
  entraram: Lead[]
  repetidos: number
  /** New ones for which the base had no room. */
  sobraram: number
  /** Whether the disk has them as well; memory does in any case. */
  noDisco: boolean
}

/**
 * Adds leads to the base. A business that is known stays as it is: nothing of the new finding is taken over.
 */
export async function juntar(achados: readonly Lead[]): Promise<Juntados> {
  const leads = await abrirBase()
  let vistos = leads.atual
  let { ineditos, repetidos } = separar(vistos, achados)
  let entraram: Lead[] = []
  if (!ineditos.length) return { entraram, repetidos, sobraram: 0, noDisco: true }
  const acrescentar = (guardados: Lead[]) => {
    // Mostly it is the same list.
    if (guardados !== vistos) ({ ineditos, repetidos } = separar(guardados, achados))
    vistos = guardados
    entraram = ineditos.slice(0, Math.max(0, MAX_LEADS - guardados.length))
    return entraram.length ? [...guardados, ...entraram] : guardados
  }
  const noDisco = await leads.mudar(acrescentar).then(
    () => true,
    () => false,
  )
  return { entraram, repetidos, sobraram: ineditos.length - entraram.length, noDisco }
}

/** What research finds out about a lead. Everything else may have been changed while the research lasted. */
const DA_PESQUISA = [
  'instagram',
  'temInstagram',
  'email',
  'facebook',
  'responsavel',
  'resumo',
  'enriquecido',
] as const satisfies (keyof Lead)[]

/** Stores what the research has found. Leads that were deleted meanwhile have it if the person brings them back. */
export async function guardarPesquisa(pesquisados: readonly Lead[]): Promise<void> {
  const porId = new Map(pesquisados.map(lead => [lead.id, lead]))
  const completar = (lead: Lead) => {
    const pesquisado = porId.get(lead.id)
    if (!pesquisado) return lead
    const achado = Object.fromEntries(DA_PESQUISA.map(campo => [campo, pesquisado[campo]]))
    return comScore({ ...lead, ...achado })
  }
  const leads = await abrirBase()
  for (const apagado of apagados().values()) apagado.lead = completar(apagado.lead)
  await leads.mudar(guardados => guardados.map(completar))
}

/**
 * Changes one lead, and answers it; undefined if it has been deleted, though it comes back changed if the person wants it back.
 * The whole base is written each time, so whoever changes many in a row names a longer `atraso`.
 */
export async function mudarLead(
  id: string,
  muda: (lead: Lead) => Lead,
  atraso?: number,
): Promise<Lead | undefined> {
  const leads = await abrirBase()
  const apagado = apagados().get(id)
  if (apagado) apagado.lead = muda(apagado.lead)
  const mudar = (guardados: Lead[]) => {
    const lugar = guardados.findIndex(lead => lead.id === id)
    return lugar < 0 ? guardados : guardados.with(lugar, muda(guardados[lugar]!))
  }
  // What the disk refuses stays in memory, and is stored with what comes next.
  leads.mudarSemPressa(mudar, atraso).catch(() => {})
  return acharLead(id)
}

/** Answers how many there were. Several calls in a row lead to one write, since that is the whole base. */
export async function apagarLeads(ids: readonly string[]): Promise<number> {
  const saem = new Set(ids)
  let quantos = 0
  const leads = await abrirBase()
  let lugar = 0
  for (const lead of leads.atual) {
    if (!saem.has(lead.id)) lugar += 1
    else {
      apagados().delete(lead.id)
      apagados().set(lead.id, { lead, lugar })
    }
  }
  await leads.mudarSemPressa(guardados => {
    const ficam = guardados.filter(lead => !saem.has(lead.id))
    quantos = guardados.length - ficam.length
    return quantos ? ficam : guardados
  })
  return quantos
}

/**
 * Brings deleted leads back as they were, each to its place, and answers how many. What was deleted before the application began
 * is gone for good.
 */
export async function recuperarLeads(ids: readonly string[]): Promise<number> {
  const leads = await abrirBase()
  const voltam = new Set(ids.filter(id => apagados().has(id)))
  // The last one comes back first: then each finds as many leads before it as there were.
  const naOrdem = [...apagados().values()].filter(({ lead }) => voltam.has(lead.id)).reverse()
  for (const id of voltam) apagados().delete(id)
  const repor = (guardados: Lead[]) => {
    // A search may have found one of them anew.
    const todos = guardados.filter(({ id }) => !voltam.has(id))
    for (const { lead, lugar } of naOrdem) todos.splice(lugar, 0, lead)
    return todos
  }
  // What the disk refuses stays in memory, and is stored with what comes next.
  if (voltam.size) leads.mudarSemPressa(repor).catch(() => {})
  return voltam.size
}
