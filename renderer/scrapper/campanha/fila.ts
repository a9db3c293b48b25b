// Whom a campaign writes to: what the person narrows the leads down to, without those who were written to before.
import { simples } from '../../../shared/letras'
import { MAX_CAMPANHA } from '../../../shared/limites'
import { cabeNaCampanha, type MensagemDoLead, mensagemDoLead } from '../../../shared/mensagem'
import type { Desfecho, LeadNaTela, Molde } from '../../../shared/registros/scrapper'

export const TIPOS: readonly { valor: string; texto: string; categorias?: LeadNaTela['categoria'][] }[] = [
  { valor: 'todos', texto: 'todos' },
  { valor: 'ruim', texto: 'site ruim', categorias: ['site_ruim'] },
  { valor: 'medio', texto: 'site médio', categorias: ['site_medio'] },
  { valor: 'sem', texto: 'sem site', categorias: ['sem_site', 'sem_presenca'] },
]

export const ATRIBUTOS = [
  {
    id: 'celular',
    nome: 'celular',
    dica: 'o telefone tem cara de celular — é o que pode receber WhatsApp',
    tem: ({ temWhatsapp }: LeadNaTela) => temWhatsapp,
  },
  {
    id: 'instagram',
    nome: 'Instagram',
    dica: 'o @ da empresa (só vem se a IA foi atrás)',
    tem: ({ instagram }: LeadNaTela) => instagram.trim() !== '',
  },
  {
    id: 'facebook',
    nome: 'Facebook',
    dica: 'a página oficial (só vem se a IA foi atrás)',
    tem: ({ facebook }: LeadNaTela) => facebook.trim() !== '',
  },
  {
    id: 'email',
    nome: 'e-mail',
    dica: 'o e-mail publicado (só vem se a IA foi atrás)',
    tem: ({ email }: LeadNaTela) => email.trim() !== '',
  },
  {
    id: 'site',
    nome: 'site',
    dica: 'tem site no ar — dá para citar o que há de errado nele',
    tem: ({ temSite }: LeadNaTela) => temSite,
  },
] as const

type Atributo = (typeof ATRIBUTOS)[number]['id']

export interface Filtros {
  tipo: string
  exige: readonly Atributo[]
  nicho: string
  cidade: string
  scoreMin: number
  /** How long the queue may be; 0 for as many as a campaign takes. */
  limite: number
}

export const SEM_FILTROS: Filtros = {
  tipo: 'todos',
  exige: [],
  nicho: '',
  cidade: '',
  scoreMin: 0,
  limite: 0,
}

/** Folded texts are kept, as thousands of leads share a few trades and towns. */
const dobrados = new Map<string, string>()
function dobrado(texto: string): string {
  const feito = dobrados.get(texto) ?? simples(texto)
  dobrados.set(texto, feito)
  return feito
}

/**
 * Whether a lead passes the filters. Made once for all leads. Nobody writes to a business without a phone.
 */
function casaFiltro({ tipo, exige, nicho, cidade, scoreMin }: Filtros): (lead: LeadNaTela) => boolean {
  const categorias = TIPOS.find(({ valor }) => valor === tipo)?.categorias
  const atributos = ATRIBUTOS.filter(({ id }) => exige.includes(id))
  const contem = (procurado: string) => {
    const buscado = simples(procurado.trim())
    return (texto: string) => !buscado || dobrado(texto).includes(buscado)
  }
  const [noNicho, naCidade] = [contem(nicho), contem(cidade)]
  return lead =>
    lead.telefone !== '' &&
    lead.score >= scoreMin &&
    (!categorias || categorias.includes(lead.categoria)) &&
    atributos.every(({ tem }) => tem(lead)) &&
    noNicho(lead.nicho) &&
    naCidade(lead.cidade)
}

type Feitos = readonly { id: string; desfecho: Desfecho }[]

/**
 * Parts the leads that may be written to from those that are done with. Two with the same phone are one
 * business to whoever answers it. Those of `porUltimo` come last, as they do in the campaign.
 */
export function separar(
  leads: readonly LeadNaTela[],
  filtros: Filtros,
  feitos: Feitos,
  porUltimo: readonly string[] = [],
) {
  const porId = new Map(feitos.map(({ id, desfecho }) => [id, desfecho]))
  const porTelefone = new Map<string, Desfecho>()
  for (const { id, telefone } of leads) {
    const desfecho = porId.get(id)
    if (desfecho) porTelefone.set(telefone, desfecho)
  }
  const desfechoDe = ({ telefone }: LeadNaTela) => porTelefone.get(telefone)
  const porEnviar: LeadNaTela[] = []
  const enviados: LeadNaTela[] = []
  for (const lead of leads.filter(casaFiltro(filtros))) (desfechoDe(lead) ? enviados : porEnviar).push(lead)
  const ultimos = new Set(porUltimo)
  const ordem = ({ id }: LeadNaTela) => Number(ultimos.has(id))
  return { porEnviar: porEnviar.toSorted((a, b) => ordem(a) - ordem(b)), enviados, desfechoDe }
}

export interface Fila {
  /** Leads that get a message, in this order. */
  leads: readonly LeadNaTela[]
  /** Leads that were left out, by their ids: when it was their turn, there was no message, or one that is too long. */
  deFora: ReadonlyMap<string, MensagemDoLead>
  /** Whether more leads would get a message if there were room. */
  sobram: boolean
}

/**
 * Fills the queue. Leads that can't get one are passed over, and the template's variations take turns as they
 * do when the campaign is sent.
 */
export function montarFila(porEnviar: readonly LeadNaTela[], molde: Molde, limite: number): Fila {
  const leads: LeadNaTela[] = []
  const deFora = new Map<string, MensagemDoLead>()
  for (const lead of porEnviar) {
    const mensagem = mensagemDoLead(lead, molde, leads.length)
    if (!cabeNaCampanha(mensagem)) deFora.set(lead.id, mensagem)
    else if (leads.length < (limite || MAX_CAMPANHA)) leads.push(lead)
    else return { leads, deFora, sobram: true }
  }
  return { leads, deFora, sobram: false }
}

export const temMensagem = ({ abordagem }: LeadNaTela): boolean => abordagem.trim() !== ''

/** What becomes of a lead in a campaign. */
export type Destino = MensagemDoLead & { naFila: boolean }

/** Tells of each lead what it gets. Leads for which the queue has no room are told as if they were next. */
export function destinosDa({ leads, deFora }: Fila, molde: Molde): (lead: LeadNaTela) => Destino {
  const posicoes = new Map(leads.map(({ id }, posicao) => [id, posicao]))
  return lead => {
    const mensagem = deFora.get(lead.id)
    if (mensagem) return { ...mensagem, naFila: false }
    const posicao = posicoes.get(lead.id)
    return { ...mensagemDoLead(lead, molde, posicao ?? leads.length), naFila: posicao !== undefined }
  }
}

/**
 * What becomes of a lead in the campaign under way. The template's texts were made when it began, so what it says by now isn't
 * shown.
 */
export const destinoEmCurso = (lead: LeadNaTela): Destino => ({
  texto: lead.abordagem.trim(),
  origem: temMensagem(lead) ? 'propria' : 'molde',
  naFila: true,
})
