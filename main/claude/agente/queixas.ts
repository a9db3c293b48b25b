// What the agent's program complains of, told to the person once, although the program says it anew in every turn.
import type { NovaLinha } from '../../aplicativo/ledger/ledger'
import { redact } from '../../base/security/redact'
import { nomeDaConexao, SERVIDOR_EMBUTIDO } from '../conexoes/catalogo'
import { FALTA_CHAVE } from '../conexoes/chaves'
import { SO_COM_CONTA } from '../conexoes/remotas'
import type { EstadoDoServidor } from './sessao/eventos'

const MAX_LOG = 2_000

/** The sites where it was said that commands run without a sandbox. Each change of a connector brings a new agent. */
const avisados = new Set<string>()

/**
 * Listens to the error output of the agent's program. There it says at its start that this machine has no sandbox. The person
 * hears of it when it matters: once in each site, before the first command.
 */
export function ouvirStderr(projectId: string, onLedger: (linha: NovaLinha) => void) {
  let semSandbox = false
  return {
    ouvir(pedaco: string): void {
      const texto = redact(pedaco).trim()
      if (!texto) return
      console.error(`[agente] ${texto.slice(0, MAX_LOG)}`)
      semSandbox ||= /sandbox/i.test(texto)
    },
    /** To be called when the agent asks to run a command. */
    antesDoComando(): void {
      if (!semSandbox || avisados.has(projectId)) return
      avisados.add(projectId)
      onLedger({
        verb: 'avisou',
        target:
          'o sandbox do sistema não está ativo nesta máquina. a contenção de caminho e a confirmação continuam valendo: nenhum comando roda sem você confirmar',
        severity: 'warn',
      })
    },
  }
}

/** Why a connector isn't there, by what the agent says of it. */
const MOTIVOS = new Map([
  ['needs-auth', SO_COM_CONTA],
  ['failed', 'o servidor não respondeu'],
])

/** Listens to how the agent finds its connectors when a turn starts. For those in `semChave` the person gave no key. */
export function conferirServidores(onLedger: (linha: NovaLinha) => void, semChave: ReadonlySet<string>) {
  const ditas = new Set<string>()
  return (servidores: readonly EstadoDoServidor[]): void => {
    for (const { nome, status, erro } of servidores) {
      // Without its key, even a connector that is there refuses most of what it is asked.
      if (nome === SERVIDOR_EMBUTIDO || (status === 'connected' && !semChave.has(nome))) continue
      const motivo = semChave.has(nome) ? FALTA_CHAVE : (erro ?? MOTIVOS.get(status) ?? status)
      const queixa = `conexão ${nomeDaConexao(nome)}: ${motivo}`
      if (!ditas.has(queixa)) onLedger({ verb: 'avisou', target: queixa, severity: 'warn' })
      ditas.add(queixa)
    }
  }
}
