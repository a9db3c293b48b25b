// The score bands of the board. A high score means a weak presence: the best prospects stand in the first column.
import type { LeadNaTela } from '../../../shared/registros/scrapper'
import { faixaDoScore } from '../../base/controles/faixaDoScore'

export const FAIXAS = [
  {
    id: 'verde',
    de: 76,
    ate: 100,
    titulo: 'sem presença',
    nota: 'site meia boca ou nenhum, Instagram fraquíssimo — é a melhor venda',
  },
  {
    id: 'amarelo',
    de: 51,
    ate: 75,
    titulo: 'presença fraca',
    nota: 'site mais ou menos, sem Instagram — dá conversa',
  },
  {
    id: 'laranja',
    de: 26,
    ate: 50,
    titulo: 'dá para melhorar',
    nota: 'site bom com pontos a melhorar, Instagram com espaço',
  },
  {
    id: 'vermelho',
    de: 0,
    ate: 25,
    titulo: 'já resolvido',
    nota: 'site muito bom e presença sólida — não precisa do serviço',
  },
] as const

export type Faixa = (typeof FAIXAS)[number]

/** The columns of the board: bands that have leads, which keep their order. */
export function porFaixa(leads: readonly LeadNaTela[]): { faixa: Faixa; leads: LeadNaTela[] }[] {
  const grupos: Record<Faixa['id'], LeadNaTela[]> = { verde: [], amarelo: [], laranja: [], vermelho: [] }
  for (const lead of leads) grupos[faixaDoScore(lead.score)].push(lead)
  return FAIXAS.map(faixa => ({ faixa, leads: grupos[faixa.id] })).filter(({ leads }) => leads.length > 0)
}
