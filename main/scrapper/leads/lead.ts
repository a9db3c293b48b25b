// A lead: a local business found on a map.
import { simples } from '../../../shared/letras'
import type { Lead } from '../../../shared/registros/scrapper'
import { comScore } from './score'
import { perfilNoInstagram, siteProprio } from './siteOuPerfil'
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

/** What nobody has researched yet. */
const VAZIO_DE_IA = {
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
  const site = siteProprio(achado.site)
  const instagram = perfilNoInstagram(achado.site)
  return comScore({
    ...achado,
    site,
    telefone: formatarTelefone(achado.telefone),
    instagram,
    temSite: site !== '',
    temInstagram: instagram !== '',
    siteScan: null,
    analise: null,
    temWhatsapp: ehCelular(achado.telefone),
    ...VAZIO_DE_IA,
    criadoEm: new Date().toISOString(),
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
