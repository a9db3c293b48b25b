// What is fetched from the outside and then kept on this machine. Many places ask for the same at once, and what couldn't be had
// isn't asked for again soon.
import { emComum } from '../processos/vagas'
import { temRede } from './conectado'

const VALIDADE_FALHA_MS = 6 * 60 * 60_000

const falhas = new Map<string, number>()
const juntos = emComum<boolean>()

async function tentar(chave: string, buscar: () => Promise<boolean>): Promise<boolean> {
  const achado = await buscar().catch(() => false)
  // Without a network, the address isn't to blame.
  if (!achado && (await temRede())) falhas.set(chave, Date.now())
  return achado
}

/**
 * What `ler` finds on this machine, else after `buscar` has put it there; null when that finds nothing, or found nothing a short
 * while ago.
 */
export async function umaVez<T>(
  chave: string,
  ler: () => Promise<T | null>,
  buscar: () => Promise<boolean>,
  validadeDaFalha = VALIDADE_FALHA_MS,
): Promise<T | null> {
  const guardado = await ler()
  if (guardado !== null || Date.now() - (falhas.get(chave) ?? 0) < validadeDaFalha) return guardado
  return (await juntos(chave, () => tentar(chave, buscar))) ? ler() : null
}
