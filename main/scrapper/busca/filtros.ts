// Which contacts a lead must have to be kept. What only Claude can find out is judged after the research.
import type { CampoDeIa, Lead, PedidoDeBusca, Requisito } from '../../../shared/registros/scrapper'

type DoMapa = PedidoDeBusca['exige'][number]

const ehDoMapa = (requisito: Requisito): requisito is DoMapa =>
  requisito === 'telefone' || requisito === 'site'

const temRequisito = (lead: Lead, requisito: Requisito): boolean => lead[requisito] !== ''

/** Whether a lead has any one of these contacts. */
export const passaNoFiltro = (lead: Lead, exige: readonly DoMapa[]): boolean =>
  !exige.length || exige.some(requisito => temRequisito(lead, requisito))

/**
 * Whether a lead has all of these contacts. Until it was researched, those that only Claude can find aren't
 * asked for.
 */
export const passaNoObrigatorio = (lead: Lead, obriga: readonly Requisito[], pesquisado: boolean): boolean =>
  obriga.every(requisito => (!pesquisado && !ehDoMapa(requisito)) || temRequisito(lead, requisito))

/** What Claude has to research: the chosen fields, and the required contacts that no map tells. */
export const camposNecessarios = (
  campos: readonly CampoDeIa[],
  obriga: readonly Requisito[],
): CampoDeIa[] => [...new Set([...campos, ...obriga.filter(requisito => !ehDoMapa(requisito))])]
