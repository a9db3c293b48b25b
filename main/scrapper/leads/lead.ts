// A lead: a local business found on a map.
import { simples } from '../../../shared/letras'
import type { Lead } from '../../../shared/registros/scrapper'
import { comScore } from './score'
import { perfilEmServico, perfilNoInstagram, servicoDe, siteProprio } from './siteOuPerfil'
import { ehCelular, formatarTelefone, telefoneInternacional } from './telefone'

const COM_UF = /^(.*?)\s*-\s*(A[CLMP]|BA|CE|DF|ES|GO|M[AGST]|P[ABEIR]|R[JNORS]|S[CEP]|TO)$/i
const SEM_LUGAR = /^(\d{5}-?\d{3}|bra[sz]il)$/i

/**
 * The town and state in an address on one line, such as "Rua X, 100 - Centro, Campinas - SP, 13000-000,
 * Brasil".
 */
export function cidadeEUf(endereco = ''): { cidade: string; estado: string } {
  const partes = endereco
    .split(',')
    .map(parte => parte.trim())
    .filter(Boolean)
  // The town comes after the street, where a hyphen may stand before a room or a flat.
  const comUf = partes.map(parte => COM_UF.exec(parte)).findLast(Boolean)
  if (comUf) return { cidade: comUf[1]!, estado: comUf[2]!.toUpperCase() }
  const lugares = partes.filter(parte => !SEM_LUGAR.test(parte))
  return { cidade: lugares.at(-2) ?? lugares.at(-1) ?? '', estado: '' }
}

/** What a lead has until somebody looks into it. Those from older files may lack some of this. */
export const SEM_PESQUISA = {
  siteScan: null,
  analise: null,
  instagram: '',
  temInstagram: false,
  email: '',
  facebook: '',
  responsavel: '',
  resumo: '',
  enriquecido: [],
  abordagem: '',
} satisfies Partial<Lead>

/** What a map tells of a business: its phone in any form, and for a site whatever address it gives, also that of a profile. */
export type NoMapa = Pick<
  Lead,
  | 'id'
  | 'nome'
  | 'nicho'
  | 'telefone'
  | 'site'
  | 'avaliacao'
  | 'numAvaliacoes'
  | 'cidade'
  | 'estado'
  | 'lat'
  | 'lng'
  | 'mapsUrl'
  | 'fonte'
>

export function novoLead(achado: NoMapa): Lead {
  const lead = {
    ...achado,
    telefone: formatarTelefone(achado.telefone),
    perfil: '',
    temSite: false,
    temWhatsapp: ehCelular(achado.telefone),
    ...SEM_PESQUISA,
    criadoEm: new Date().toISOString(),
  }
  return comEndereco(comScore(lead), achado.site)
}

/** The lead with what the map gives as its site, also if that is a profile; undefined when the map doesn't tell. */
export function comEndereco(lead: Lead, endereco: string | undefined): Lead {
  const site = siteProprio(endereco ?? '')
  const instagram = perfilNoInstagram(endereco ?? '') || lead.instagram
  return comScore({
    ...lead,
    site,
    perfil: perfilEmServico(endereco ?? ''),
    instagram,
    temSite: endereco === undefined || site !== '',
    temInstagram: instagram !== '',
    // Whatever was seen at another address says nothing of this one.
    ...(site !== lead.site && { analise: null, siteScan: null }),
  })
}

/** In a trade with fewer sites than this, the cards of the map don't tell of any. */
const POUCOS_SITES = 0.1

/**
 * Leads from when a page on somebody's service still counted as a site, and a business as having none because its card on the map
 * didn't name it: cards of restaurants and hotels never do.
 */
export function reverSites(leads: Lead[]): Lead[] {
  const antigos = new Set(leads.filter(({ perfil }: Partial<Lead>) => perfil === undefined))
  if (!antigos.size) return leads
  const ramos = new Map<string, { todos: number; comSite: number }>()
  for (const { fonte, nicho, site } of antigos) {
    if (fonte !== 'local') continue
    const { todos, comSite } = ramos.get(nicho) ?? { todos: 0, comSite: 0 }
    ramos.set(nicho, { todos: todos + 1, comSite: comSite + Number(Boolean(site)) })
  }
  const ninguemSabe = ({ fonte, nicho, site }: Lead) => {
    const ramo = ramos.get(nicho)
    return fonte === 'local' && !site && !!ramo && ramo.comSite < POUCOS_SITES * ramo.todos
  }
  return leads.map(lead => {
    if (!antigos.has(lead)) return lead
    if (ninguemSabe(lead)) return comEndereco(lead, undefined)
    return servicoDe(lead.site) ? comEndereco(lead, lead.site) : { ...lead, perfil: '' }
  })
}

/** Two leads that share any of these are the same business. */
export function chavesDoLead({ id, telefone, nome, cidade }: Partial<Lead>): string[] {
  const numero = telefoneInternacional(telefone)
  const [dobrado, lugar] = [nome, cidade].map(texto => simples(texto ?? '').trim())
  return [
    id ? `id:${id}` : [],
    numero ? `t:${numero}` : [],
    dobrado && lugar ? `n:${dobrado}|${lugar}` : [],
  ].flat()
}
