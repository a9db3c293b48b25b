// What is wrong with a business's site, told by its own page instead of guessed: a lead with an analysis has the score that
// the site earns, and its faults are what a first message speaks of.
import type { Analise, Lead } from '../../../shared/registros/scrapper'
import { vagas } from '../../base/processos/vagas'
import { acharLead, lerLeads, mudarLead } from '../leads/leads'
import { comScore } from '../leads/score'
import { type Lote, umAUm } from '../lote'
import { interpretar, scoreDaAnalise, semPeso } from './achados'
import { enderecoDoSite } from './endereco'
import { guardarFoto } from './fotos'
import { visitar } from './visita'

const umPorVez = vagas(1)
/**
 * Each change of a lead writes the whole base, so a batch's changes are written together, so many ms apart.
 */
const GUARDAR_MS = 10_000

/** Null when nothing can be said of the site. */
async function analisar(lead: Lead): Promise<Analise | null> {
  const endereco = enderecoDoSite(lead.site)
  const visita = endereco && (await visitar(endereco))
  if (!visita) return null
  const { desktop, celular, medidas, abertura } = visita
  const [, temHeroCelular] = await Promise.all([
    guardarFoto(endereco, 'desktop', desktop),
    guardarFoto(endereco, 'celular', celular),
  ])
  const achados = interpretar(medidas, abertura)
  return {
    quando: new Date().toISOString(),
    url: abertura.url,
    abriu: abertura.abriu,
    status: abertura.status,
    achados: achados.map(semPeso),
    nota: scoreDaAnalise(achados, lead),
    temHeroCelular,
  }
}

const comAnalise = (lead: Lead, analise: Analise): Lead =>
  comScore({ ...lead, analise, siteScan: analise.nota })

/** The lead with its analysis; null when there is none, or no such lead any more. */
export const analisarLead = (id: string, refazer = false): Promise<Lead | null> =>
  umPorVez(async () => {
    const lead = await acharLead(id)
    if (!lead?.site) return null
    if (lead.analise && !refazer) return lead
    const analise = await analisar(lead)
    return (analise && (await mudarLead(id, atual => comAnalise(atual, analise), GUARDAR_MS))) ?? null
  })

/** Analyses the sites of these leads, one after the other, but for those that have an analysis already. */
export async function analisarLeads(ids: readonly string[], lote: Lote) {
  const pedidos = new Set(ids)
  const comSite = (await lerLeads()).filter(({ id, site }) => pedidos.has(id) && site)
  const fila = comSite.filter(({ analise }) => !analise)
  let analisados = 0
  const fim = await umAUm(fila, lote, async ({ id }) => {
    const visto = await analisarLead(id)
    if (visto) analisados += 1
    return visto
  })
  lote.avisar(fim)
  return { analisados, pulados: comSite.length - fila.length }
}
