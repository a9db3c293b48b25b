// Which contacts a lead must have to be kept. What only Claude can find out is judged after the research.
import type { CampoDeIa, Lead, PedidoDeBusca, Requisito } from '../../../shared/registros/scrapper'

type DoMapa = PedidoDeBusca['exige'][number]

const ehDoMapa = (requisito: Requisito): requisito is DoMapa =>
  requisito === 'telefone' || requisito === 'site'

const temRequisito = (lead: Lead, requisito: Requisito): boolean =>
  requisito === 'site' ? lead.temSite : lead[requisito] !== ''

/** Any one of them is enough. */
export const passaNoFiltro = (lead: Lead, exige: readonly DoMapa[]): boolean =>
  !exige.length || exige.some(requisito => temRequisito(lead, requisito))

/** All of them must hold. */
export const passaNoObrigatorio = (lead: Lead, obriga: readonly Requisito[], pesquisado: boolean): boolean =>
  obriga.every(requisito => (!pesquisado && !ehDoMapa(requisito)) || temRequisito(lead, requisito))

/** What is required has to be looked for, whether it was chosen or not. */
export const camposNecessarios = (
  campos: readonly CampoDeIa[],
  obriga: readonly Requisito[],
): CampoDeIa[] => [...new Set([...campos, ...obriga.filter(requisito => !ehDoMapa(requisito))])]
