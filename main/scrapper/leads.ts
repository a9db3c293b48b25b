// The base of leads: one file with all of them, in the order in which they were found.
import type { Lead } from '../../shared/registros/scrapper'
import { emDados, porPasta } from '../disco/dados'
import { Arquivo, json } from '../disco/disco'
import { Lembrado } from '../disco/lembrado'
import { lista, mapa } from '../leitores'
import { chavesDoLead } from './lead'

export const MAX_LEADS = 50_000

/** For what older files lack. */
const PADROES: Partial<Lead> = {
  siteScan: null,
  analise: null,
  enriquecido: [],
  email: '',
  facebook: '',
  responsavel: '',
  resumo: '',
  instagram: '',
  abordagem: '',
  temInstagram: false,
}

function completar(lido: unknown): Lead | undefined {
  const cru = mapa(lido)
  if (typeof cru?.id !== 'string' || typeof cru.nome !== 'string') return undefined
  const faltam = Object.entries(PADROES).filter(([campo]) => cru[campo] == null)
  return { ...cru, ...Object.fromEntries(faltam) } as unknown as Lead
}

function lerLista(lido: unknown): Lead[] {
  if (lido === null) return []
  const leads = lista(completar)(lido)
  // What isn't a list may still be all that the person has, so it is put aside before anything takes its place.
  if (!leads) throw new Error('devia ser uma lista')
  return leads
}

/** Read once, as it may be large; from then on memory answers. */
const base = porPasta(() => {
  const leads = new Lembrado<Lead[]>([], new Arquivo(emDados('leads'), json(lerLista, { recuo: 0 })))
  const lida = leads.ler()
  return async () => {
    await lida
    return leads
  }
})

export const lerLeads = async (): Promise<Lead[]> => (await base()()).atual

export const acharLead = async (id: string): Promise<Lead | undefined> =>
  (await lerLeads()).find(lead => lead.id === id)

/** The best opportunities first, and of these the ones that can be reached. */
function ordenar(leads: readonly Lead[]): Lead[] {
  const { compare } = new Intl.Collator('pt-BR')
  return leads.toSorted(
    (a, b) =>
      b.score - a.score ||
      Number(b.telefone !== '') - Number(a.telefone !== '') ||
      Number(b.temInstagram) - Number(a.temInstagram) ||
      compare(a.nome, b.nome),
  )
}

const ordenados = new WeakMap<Lead[], Lead[]>()

export async function listarLeads(): Promise<Lead[]> {
  const leads = await lerLeads()
  const prontos = ordenados.get(leads) ?? ordenar(leads)
  ordenados.set(leads, prontos)
  return prontos
}

/** Tells the businesses that aren't known yet from those that are, or that come a second time. */
export function separar(guardados: readonly Lead[], achados: readonly Lead[]) {
  const conhecidas = new Set(guardados.flatMap(chavesDoLead))
  const ineditos = achados.filter(lead => {
    const chaves = chavesDoLead(lead)
    const inedito = !chaves.some(chave => conhecidas.has(chave))
    if (inedito) for (const chave of chaves) conhecidas.add(chave)
    return inedito
  })
  return { ineditos, repetidos: achados.length - ineditos.length }
}

/** What has become of the leads of a search. */
export interface Juntados {
  entraram: Lead[]
  repetidos: number
  /** New ones for which the base had no room. */
  sobraram: number
}

/** A business that is known stays as it is: nothing of the new finding is taken over. */
export async function juntar(achados: readonly Lead[]): Promise<Juntados> {
  let juntados: Juntados = { entraram: [], repetidos: 0, sobraram: 0 }
  if (!achados.length) return juntados
  const leads = await base()()
  await leads.mudar(guardados => {
    const { ineditos, repetidos } = separar(guardados, achados)
    const entraram = ineditos.slice(0, Math.max(0, MAX_LEADS - guardados.length))
    juntados = { entraram, repetidos, sobraram: ineditos.length - entraram.length }
    return entraram.length ? [...guardados, ...entraram] : guardados
  })
  return juntados
}

/** Puts these in the place of what was known of them. Who has been deleted meanwhile doesn't come back. */
export async function trocarLeads(novos: readonly Lead[]): Promise<void> {
  const porId = new Map(novos.map(lead => [lead.id, lead]))
  const leads = await base()()
  await leads.mudar(guardados => guardados.map(lead => porId.get(lead.id) ?? lead))
}

/** Answers how many there were. Several in a row are written together: each time, that is the whole base. */
export async function apagarLeads(ids: readonly string[]): Promise<number> {
  const saem = new Set(ids)
  let apagados = 0
  const leads = await base()()
  await leads.mudarSemPressa(guardados => {
    const ficam = guardados.filter(lead => !saem.has(lead.id))
    apagados = guardados.length - ficam.length
    return apagados ? ficam : guardados
  })
  return apagados
}
