// What the bottom of the chat column measures, in its words: how full the conversation's context is, how much of the
// plan is used up, and what this site has cost.
import { dolares } from '../../../shared/formatos'

type FaixaDoContexto = 'ok' | 'atencao' | 'cheio'

/**
 * The colour changes before the problem is there: from 60 % on each turn costs about twice as much as in a new
 * conversation, and near 85 % its beginning is soon dropped, with all that was agreed there.
 */
export function faixaDoContexto(fracao: number): FaixaDoContexto {
  if (fracao >= 0.85) return 'cheio'
  return fracao >= 0.6 ? 'atencao' : 'ok'
}

const RECADOS: Record<FaixaDoContexto, string> = {
  ok: 'quanto desta conversa o agente carrega a cada mensagem',
  atencao:
    'a conversa já está grande. cada mensagem relê tudo o que foi dito, então daqui para frente cada uma custa mais',
  cheio:
    'a conversa está quase no limite — começar outra sai muito mais barato e evita o agente esquecer o começo',
}

export const recadoDoContexto = (faixa: FaixaDoContexto) => RECADOS[faixa]

export function faixaDoUso(pct: number): 'ok' | 'atencao' | 'critico' {
  if (pct >= 90) return 'critico'
  return pct >= 75 ? 'atencao' : 'ok'
}

/** What was spent in dollars, and the cap on it. */
export function textoDoCusto(custo: number, teto: number | null): string {
  const gasto = custo > 0 ? dolares(custo, 4) : '$0'
  return teto === null ? gasto : `${gasto} / ${dolares(teto)}`
}

/** How long until a reset; null when there is no time to tell. */
export function faltaPara(zeraEm: string | number | null, agora = Date.now()): string | null {
  const quando = zeraEm === null ? Number.NaN : new Date(zeraEm).getTime()
  if (Number.isNaN(quando)) return null
  const minutos = Math.max(0, Math.round((quando - agora) / 60_000))
  if (minutos === 0) return 'zerando agora'
  if (minutos < 60) return `reinicia em ${minutos} min`
  const resto = minutos % 60
  return `reinicia em ${Math.floor(minutos / 60)}h${resto ? String(resto).padStart(2, '0') : ''}`
}
