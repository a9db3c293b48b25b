// What a search will cost, told before it begins. That depends on how many businesses there are, which nobody
// knows yet, so each figure is a range. All figures but those of `requisicoes` and `leads` are tokens.
import type { Envio } from '../../../shared/contrato'
import type { CampoDeIa, EstimativaDaBusca, Limites } from '../../../shared/registros/scrapper'
import { LEADS_POR_PESQUISA } from './contatosNaWeb'
import { CARTOES_POR_LOTE } from './googleMaps/cartoes'
import { estimarRequisicoes, POR_PAGINA } from './googlePlaces/divisaoDaArea'

const NADA: Limites = { min: 0, max: 0 }

/** What a turn of Claude's costs before anything is asked. */
const OVERHEAD_DO_TURNO: Limites = { min: 1_500, max: 2_000 }

const PROMPT_LEITURA = 450
const TOKENS_POR_CARTAO: Limites = { min: 25, max: 48 }
const SAIDA_POR_LEAD: Limites = { min: 45, max: 90 }

const PROMPT_PESQUISA = 600
/** What searching the web for one business brings. */
const PESQUISA_POR_LEAD: Limites = { min: 4_000, max: 22_000 }
/** A summary takes a look at the business's site. */
const LEITURA_DE_SITE: Limites = { min: 1_200, max: 6_000 }
const SAIDA_POR_CAMPO: Record<CampoDeIa, Limites> = {
  instagram: { min: 12, max: 30 },
  email: { min: 10, max: 26 },
  facebook: { min: 12, max: 30 },
  responsavel: { min: 10, max: 34 },
  resumo: { min: 60, max: 180 },
}

const nosDois = (conta: (limite: keyof Limites) => number): Limites => ({
  min: conta('min'),
  max: conta('max'),
})

const somar = (...parcelas: readonly Limites[]): Limites =>
  nosDois(limite => parcelas.reduce((soma, parcela) => soma + parcela[limite], 0))

/** The map is read for each niche around each pin by itself, so there are more turns than all leads together would take. */
const tokensDaLeitura = (leadsPorPasso: Limites, passos: number): Limites =>
  nosDois(limite => {
    const leads = leadsPorPasso[limite]
    const porTurno = OVERHEAD_DO_TURNO[limite] + PROMPT_LEITURA + CARTOES_POR_LOTE * TOKENS_POR_CARTAO[limite]
    return passos * (Math.ceil(leads / CARTOES_POR_LOTE) * porTurno + leads * SAIDA_POR_LEAD[limite])
  })

function tokensDaPesquisa(leads: Limites, campos: readonly CampoDeIa[]): Limites {
  if (!campos.length) return NADA
  const porLead = somar(
    PESQUISA_POR_LEAD,
    campos.includes('resumo') ? LEITURA_DE_SITE : NADA,
    ...campos.map(campo => SAIDA_POR_CAMPO[campo]),
  )
  return nosDois(limite => {
    const turnos = Math.ceil(leads[limite] / LEADS_POR_PESQUISA)
    return turnos * (OVERHEAD_DO_TURNO[limite] + PROMPT_PESQUISA) + leads[limite] * porLead[limite]
  })
}

/** At worst, a search finds a fifth of the leads that are wanted. */
const estimarLeads = (max: number): Limites => ({ min: Math.round(max / 5), max })

export function estimarCusto(pedido: Envio<'SCRAPPER_ESTIMAR'>): EstimativaDaBusca {
  const { fonte, pins, nichos, alvo, campos } = pedido
  const noMapa = fonte === 'local'
  // About a small area Google is asked only once, and doesn't tell of more than 60 businesses then.
  const cabem = pins.map(pin =>
    noMapa ? alvo : Math.min(alvo, estimarRequisicoes([pin], 1, alvo).max * POR_PAGINA),
  )
  const leads = estimarLeads(nichos * cabem.reduce((soma, n) => soma + n, 0))
  return {
    requisicoes: noMapa ? NADA : estimarRequisicoes(pins, nichos, alvo),
    tokens: somar(
      noMapa ? tokensDaLeitura(estimarLeads(alvo), pins.length * nichos) : NADA,
      tokensDaPesquisa(leads, campos),
    ),
    leads,
    usaIa: noMapa || campos.length > 0,
  }
}
