import type { NovaLinha } from '../../aplicativo/ledger/ledger'
import { redact } from '../../base/security/redact'

const MAX_LOG = 2_000

/** Listens to what an agent's program complains of. The person hears, once, that commands run without a sandbox. */
export function ouvirStderr(onLedger: (linha: NovaLinha) => void): (pedaco: string) => void {
  let avisou = false
  return pedaco => {
    const texto = redact(pedaco).trim()
    if (!texto) return
    console.error(`[agente] ${texto.slice(0, MAX_LOG)}`)
    if (avisou || !/sandbox/i.test(texto)) return
    avisou = true
    onLedger({
      verb: 'avisou',
      target:
        'o sandbox do sistema não está ativo nesta máquina. a contenção de caminho e a confirmação continuam valendo',
      severity: 'warn',
    })
  }
}
