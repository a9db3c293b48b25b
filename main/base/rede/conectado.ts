import { emComum } from '../processos/vagas'
import { buscar } from './buscar'
import { ENDERECOS } from './enderecos'

const PRAZO_MS = 4_000
/** How long a "no" is remembered, so that nobody waits for the next one. */
const VALE_MS = 15_000

let semRedeAte = 0
const juntos = emComum<boolean>()

async function perguntar(): Promise<boolean> {
  try {
    const opcoes = { method: 'HEAD', redirect: 'manual', signal: AbortSignal.timeout(PRAZO_MS) } as const
    await buscar(ENDERECOS.githubPacotes, opcoes)
    return true
  } catch {
    semRedeAte = Date.now() + VALE_MS
    return false
  }
}

/** Whether this machine reaches the outside, told by a host that is always there, whatever it answers. */
export async function temRede(): Promise<boolean> {
  return Date.now() >= semRedeAte && juntos('rede', perguntar)
}
