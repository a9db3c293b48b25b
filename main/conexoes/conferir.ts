// Greets a server that was just installed: one that installs but doesn't start would otherwise be missing in silence when
// the agent needs it.
import { createInterface } from 'node:readline'
import { type Resultado, recusa } from '../../shared/registros/resultado'
import { cortar } from '../leitores'
import { killTree } from '../processos/encerrar'
import { iniciar, type Programa } from '../processos/iniciar'
import { redact } from '../security/redact'

const ESPERA_MS = 20_000
/** Of what a server writes on its error output, in characters: its last words, and how many of them a notice bears. */
const MAX_ERROS = 4_000
const MAX_MOTIVO = 300

const ABERTURA = {
  jsonrpc: '2.0',
  id: 1,
  method: 'initialize',
  params: {
    protocolVersion: '2025-06-18',
    capabilities: {},
    clientInfo: { name: 'mivo', version: '1' },
  },
}

/** The server's own words, from where they speak of the fault: many tell of their start first. */
function queixa(erros: string): string {
  const linhas = erros.trim().split('\n')
  const falha = linhas.findIndex(linha => /error|fail|invalid|denied|required|not found/i.test(linha))
  return cortar(redact(linhas.slice(Math.max(falha, 0)).join(' ').replace(/\s+/g, ' ')), MAX_MOTIVO)
}

/** Answers the name that the server gives itself. */
export const cumprimentar = (programa: Programa): Promise<Resultado<{ servidor: string }>> =>
  new Promise(responder => {
    const child = iniciar(programa, 'pipe')
    let erros = ''
    const acabar = (resposta: Resultado<{ servidor: string }>) => {
      clearTimeout(prazo)
      killTree(child)
      responder(resposta)
    }
    const falhou = (comQueixa: string, semQueixa: string) => {
      const dita = queixa(erros)
      acabar(recusa(dita ? `${comQueixa}: ${dita}` : semQueixa))
    }
    const prazo = setTimeout(
      () => falhou('o servidor não respondeu', 'o servidor não respondeu ao cumprimento'),
      ESPERA_MS,
    )
    child.on('error', erro => acabar(recusa(redact(erro.message) || 'não deu para iniciar')))
    child.on('close', codigo =>
      falhou(
        `o servidor encerrou (código ${codigo})`,
        `o servidor encerrou sem responder (código ${codigo})`,
      ),
    )
    child.stderr.setEncoding('utf8').on('data', dito => {
      erros = (erros + dito).slice(-MAX_ERROS)
    })
    createInterface({ input: child.stdout }).on('line', linha => {
      const { id, result, error } = lerMensagem(linha)
      if (id !== 1) return
      if (result) acabar({ ok: true, servidor: String(Object(Object(result).serverInfo).name ?? 'ok') })
      else if (error) acabar(recusa(`o servidor recusou: ${queixa(String(Object(error).message))}`))
    })
    // It may have ended before it could be spoken to, which is told by then.
    child.stdin.on('error', () => {}).write(`${JSON.stringify(ABERTURA)}\n`)
  })

/** Some servers also write what is no message. */
function lerMensagem(linha: string): { id?: unknown; result?: unknown; error?: unknown } {
  try {
    return Object(JSON.parse(linha))
  } catch {
    return {}
  }
}
