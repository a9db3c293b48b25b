import { type NoMapa, novoLead } from '../../main/scrapper/leads/lead'
import type { Lead } from '../../shared/registros/scrapper'

/** A business of which nothing is known but what a test says. */
export const leadDeTeste = (id: string, mais: Partial<Lead> = {}): Lead => {
  const achado: NoMapa = {
    id,
    nome: id,
    nicho: 'Padaria',
    telefone: '',
    site: '',
    avaliacao: 0,
    numAvaliacoes: 0,
    cidade: '',
    estado: '',
    lat: 0,
    lng: 0,
    mapsUrl: '',
    fonte: 'api',
  }
  return { ...novoLead(achado), ...mais }
}
