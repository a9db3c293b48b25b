// All leads as a table for spreadsheet programs that speak Brazilian Portuguese: they part cells at semicolons, and tell from
// the mark at the beginning that the text is UTF-8.
import type { Lead } from '../../../shared/registros/scrapper'

const simOuNao = (sim: boolean) => (sim ? 'Sim' : 'Não')

const COLUNAS: readonly (readonly [titulo: string, valor: (lead: Lead) => string | number])[] = [
  ['Nome', lead => lead.nome],
  ['Nicho', lead => lead.nicho],
  ['Telefone', lead => lead.telefone],
  ['WhatsApp provável', lead => simOuNao(lead.temWhatsapp)],
  ['Site', lead => lead.site],
  ['Tem site', lead => (lead.temSite && !lead.site ? '' : simOuNao(lead.temSite))],
  ['Instagram', lead => lead.instagram],
  ['E-mail', lead => lead.email],
  ['Facebook', lead => lead.facebook],
  ['Responsável', lead => lead.responsavel],
  ['Resumo', lead => lead.resumo],
  ['Cidade', lead => lead.cidade],
  ['Estado', lead => lead.estado],
  ['Score', lead => lead.score],
  ['Avaliação', lead => lead.avaliacao],
  ['Nº avaliações', lead => lead.numAvaliacoes],
  ['Fonte', lead => `Google Maps (${lead.fonte === 'api' ? 'API' : 'local'})`],
  ['Google Maps', lead => lead.mapsUrl],
  ['Encontrado em', lead => lead.criadoEm],
]

function celula(valor: string | number): string {
  // With a point, 4.5 would be read as the 4th of May.
  if (typeof valor === 'number') return `"${String(valor).replace('.', ',')}"`
  const texto = valor.replace(/\r\n?|\n/g, ' ').trim()
  // Businesses name themselves on the map, and a text that begins like this would be run as a formula.
  const seguro = /^[=+\-@]/.test(texto) ? `'${texto}` : texto
  return `"${seguro.replaceAll('"', '""')}"`
}

const linha = (valores: readonly (string | number)[]): string => valores.map(celula).join(';')

/** The lines of leads that follow on others. */
export const continuarCsv = (leads: readonly Lead[]): string =>
  leads.map(lead => `\r\n${linha(COLUNAS.map(([, valor]) => valor(lead)))}`).join('')

export const montarCsv = (leads: readonly Lead[]): string =>
  `\ufeff${linha(COLUNAS.map(([titulo]) => titulo))}${continuarCsv(leads)}`
