// A lead: a local business found on a map. Its score says how much it lacks on the web: without a site and without
// Instagram it is the best one to write to, and with many good reviews and a sound site it needs nobody.
import { simples } from '../../../shared/letras'
import type { Lead } from '../../../shared/registros/scrapper'
import { perfilNoInstagram, siteProprio } from './siteOuPerfil'

const digitosDe = (texto = '') => texto.replace(/\D/g, '')

/** Of a Brazilian number, without the country's code. */
function digitosNacionais(telefone?: string): string {
  const digitos = digitosDe(telefone)
  return digitos.length >= 12 && digitos.startsWith('55') ? digitos.slice(2) : digitos
}

/** As it is read in Brazil: "(11) 98765-4321". */
export function formatarTelefone(telefone?: string): string {
  const digitos = digitosNacionais(telefone)
  return digitos.replace(/^([1-9]\d)(\d{4,5})(\d{4})$/, '($1) $2-$3')
}

/** Whoever has a mobile number is taken to be on WhatsApp. */
export const ehCelular = (telefone?: string): boolean =>
  /^\d\d(9\d{8}|[6-9]\d{7})$/.test(digitosNacionais(telefone))

/** Digits only, country code first, as links to WhatsApp want it. Empty without a number. */
export function telefoneInternacional(telefone?: string): string {
  const digitos = digitosDe(telefone).replace(/^0+/, '')
  return digitos && digitos.length < 12 ? `55${digitos}` : digitos
}

const COM_UF = /^(.*?)\s*-\s*(A[CLMP]|BA|CE|DF|ES|GO|M[AGST]|P[ABEIR]|R[JNORS]|S[CEP]|TO)$/i
const SEM_LUGAR = /^(\d{5}-?\d{3}|bra[sz]il)$/i

/** Out of an address on one line, such as "Rua X, 100 - Centro, Campinas - SP, 13000-000, Brasil". */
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

type Notas = Pick<Lead, 'temSite' | 'temInstagram' | 'siteScan' | 'avaliacao' | 'numAvaliacoes'>

/** Few and poor reviews raise the score; many good ones belong to a business that does well without anybody's help. */
export function ajustePorPorte({
  avaliacao,
  numAvaliacoes,
}: Pick<Lead, 'avaliacao' | 'numAvaliacoes'>): number {
  const porQuantas = 6 - Math.min(12, 5 * Math.log10(numAvaliacoes + 1))
  return porQuantas + (avaliacao > 0 ? (3.8 - avaliacao) * 2.2 : 0)
}

function base({ temSite, temInstagram, avaliacao }: Notas): number {
  if (!temSite) return temInstagram ? 76 : 90
  return avaliacao > 0 ? 50 - (avaliacao - 3.6) * 12 : 50
}

/** From 6 to 100: the larger, the better the opportunity. */
export function calcularScore(lead: Notas): number {
  // Whoever has looked at the site knows better than the map.
  if (lead.siteScan !== null) return lead.siteScan
  return Math.round(Math.min(100, Math.max(6, base(lead) + ajustePorPorte(lead))))
}

export function categoriaDoLead({ temSite, temInstagram, siteScan }: Notas): Lead['categoria'] {
  if (!temSite) return temInstagram ? 'sem_site' : 'sem_presenca'
  if (siteScan !== null && siteScan >= 65) return 'site_ruim'
  if (siteScan !== null && siteScan >= 40) return 'site_medio'
  return 'ativo'
}

/** To be called by whoever changes anything that the score depends on. */
export const comNota = <T extends Notas>(lead: T): T & Pick<Lead, 'score' | 'categoria'> => ({
  ...lead,
  score: calcularScore(lead),
  categoria: categoriaDoLead(lead),
})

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
  return comNota({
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
