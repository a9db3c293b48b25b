// What a turn of Claude's costs: its program tells only running totals, so a turn is what they have grown by.
import type { ModelUsage } from '@anthropic-ai/claude-agent-sdk'

/** What one model consumed in one turn. */
export interface Consumo {
  modelo: string
  entrada: number
  saida: number
  cacheLeitura: number
  cacheEscrita: number
  usd: number
}

/** The running totals of one agent session, by model. */
export type Acumulado = Readonly<Record<string, Partial<ModelUsage>>>

export const numero = (valor: unknown): number => (Number.isFinite(valor) ? (valor as number) : 0)

export const tokensDe = ({ entrada, saida, cacheLeitura, cacheEscrita }: Consumo): number =>
  numero(entrada) + numero(saida) + numero(cacheLeitura) + numero(cacheEscrita)

/** What was consumed between two running totals of one session. */
export function consumosDoTurno(anterior: Acumulado, atual: Acumulado): Consumo[] {
  const consumos = Object.entries(atual).map(([chave, agora]) => {
    const desde = (campo: keyof ModelUsage) =>
      Math.max(0, numero(agora[campo]) - numero(anterior[chave]?.[campo]))
    return {
      modelo: agora.canonicalModel || chave,
      entrada: desde('inputTokens'),
      saida: desde('outputTokens'),
      cacheLeitura: desde('cacheReadInputTokens'),
      cacheEscrita: desde('cacheCreationInputTokens'),
      usd: desde('costUSD'),
    }
  })
  return consumos.filter(consumo => tokensDe(consumo) > 0 || consumo.usd > 0)
}
