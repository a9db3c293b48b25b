// What a conversation had cost before the agent went on with it: its running totals go on from there, and the past must
// not be paid twice. The agent could be asked, but with a plan's login it first looks at the plan, over the network.
// Meanwhile it takes neither permissions nor an interruption, and what it answers in the end includes the turn that is
// under way. So its own record is read, from which it has the totals itself.
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { claudeConfigDir } from '../../../aplicativo/conta/conta'
import { type Acumulado, numero } from '../../../aplicativo/gastos/custoDoTurno'
import { lerInteiro } from '../../../base/disco/disco'

export interface Totais {
  usd: number
  modelos: Acumulado
}

export const SEM_GASTO: Totais = { usd: 0, modelos: {} }

export const totaisDe = (usd: unknown, modelos: unknown): Totais => ({
  usd: numero(usd),
  modelos: Object(modelos),
})

/**
 * Begins the line in which an agent that ends in good order writes its totals. One that was killed leaves those of the time
 * before.
 */
const REGISTRO = '\n{"type":"cost-state"'

/** Null when the totals can't be known. */
export async function totaisGravados(conversa: string, env?: NodeJS.ProcessEnv): Promise<Totais | null> {
  try {
    const projetos = join(claudeConfigDir(env), 'projects')
    const lidos = await Promise.all(
      (await readdir(projetos)).map(projeto => lerInteiro(join(projetos, projeto, `${conversa}.jsonl`))),
    )
    const achado = lidos.find(lido => lido !== null)
    if (!achado) return null
    const transcricao = Buffer.from(achado.buffer, achado.byteOffset, achado.byteLength)
    const inicio = transcricao.lastIndexOf(REGISTRO)
    if (inicio < 0) return SEM_GASTO
    const fim = transcricao.indexOf('\n', inicio + 1)
    const { totalCostUSD, modelUsage } = JSON.parse(
      transcricao.toString('utf8', inicio, fim < 0 ? undefined : fim),
    )
    return totaisDe(totalCostUSD, modelUsage)
  } catch {
    return null
  }
}
