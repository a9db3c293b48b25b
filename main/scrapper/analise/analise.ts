// What is wrong with a business's site, told by its own page instead of guessed: a lead with an analysis has the score that
// the site earns, and its faults are what a first message speaks of.
import { setTimeout as pausa } from 'node:timers/promises'
import type { Analise, Lead } from '../../../shared/registros/scrapper'
import { vagas } from '../../base/processos/vagas'
import { conferirNoMapa } from '../busca/googleMaps/ficha'
import { comEndereco } from '../leads/lead'
import { acharLead, lerLeads, mudarLead } from '../leads/leads'
import { comScore } from '../leads/score'
import { perfilEmServico } from '../leads/siteOuPerfil'
import { type Lote, umAUm } from '../lote'
import { interpretar, scoreDaAnalise, semPeso } from './achados'
import { enderecoDoSite } from './endereco'
import { guardarFoto } from './fotos'
import { SOLUCO_MS, visitar } from './visita'

const umPorVez = vagas(1)
/**
 * Each change of a lead writes the whole base, so a batch's changes are written together, so many ms apart.
 */
const GUARDAR_MS = 10_000

/** Null when nothing can be said of the site; "caiu" as `visitar` answers it. */
async function analisar(lead: Lead, deNovo: boolean): Promise<Analise | 'caiu' | null> {
  const endereco = enderecoDoSite(lead.site)
  const visita = endereco && (await visitar(endereco, deNovo))
  if (!visita || visita === 'caiu') return visita || null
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

/** Asks the map whether a business has a site of which nobody knows yet. */
async function comSiteSabido(lead: Lead): Promise<Lead | undefined> {
  if (!lead.temSite || lead.site) return lead
  const endereco = await conferirNoMapa(lead.mapsUrl)
  if (endereco === undefined) return undefined
  return mudarLead(lead.id, atual => comEndereco(atual, endereco), GUARDAR_MS)
}

/** As `analisarLead`, with one visit alone. */
const visitarLead = (id: string, { refazer = false, deNovo = false }): Promise<Lead | 'caiu' | null> =>
  umPorVez(async () => {
    const guardado = await acharLead(id)
    if (!guardado?.temSite) return null
    const lead = await comSiteSabido(guardado)
    if (!lead) return null
    if (!lead.site || (lead.analise && !refazer)) return lead
    const analise = await analisar(lead, deNovo)
    if (!analise || analise === 'caiu') return analise
    // Some addresses only send people on, say to a profile on Instagram.
    const perfil = perfilEmServico(analise.url)
    const comVisto = (atual: Lead) => (perfil ? comEndereco(atual, perfil) : comAnalise(atual, analise))
    return (await mudarLead(id, comVisto, GUARDAR_MS)) ?? null
  })

/** The lead with its analysis, or without a site if it turns out to have none; null when nobody can tell, or it has gone. */
export async function analisarLead(id: string, refazer = false): Promise<Lead | null> {
  const visto = await visitarLead(id, { refazer })
  if (visto !== 'caiu') return visto
  await pausa(SOLUCO_MS)
  return (await visitarLead(id, { refazer, deNovo: true })) as Lead | null
}

/**
 * Analyses the sites of these leads, one after the other, but for those that have an analysis already. While a site that doesn't
 * open gets its time, the others go on.
 */
export async function analisarLeads(ids: readonly string[], lote: Lote) {
  const pedidos = new Set(ids)
  const comSite = (await lerLeads()).filter(({ id, temSite }) => pedidos.has(id) && temSite)
  const fila = comSite.filter(({ analise }) => !analise)
  let analisados = 0
  /** When sites are to be visited again, by the ids of their leads. */
  const voltas = new Map<string, number>()
  const fim = await umAUm(fila, lote, async ({ id }) => {
    const volta = voltas.get(id)
    if (volta) await pausa(Math.max(0, volta - performance.now()))
    const visto = await visitarLead(id, { deNovo: volta !== undefined })
    if (visto === 'caiu') {
      voltas.set(id, performance.now() + SOLUCO_MS)
      return 'depois'
    }
    if (visto) analisados += 1
    return visto
  })
  lote.avisar(fim)
  return { analisados, pulados: comSite.length - fila.length }
}
