// Greets a server before the agent needs it: if it doesn't start, the agent wouldn't tell why.
import { addAbortListener } from 'node:events'
import { createInterface } from 'node:readline'
import type { McpStdioServerConfig } from '@anthropic-ai/claude-agent-sdk'
import { texto } from '../../../shared/leitores'
import { cortar } from '../../../shared/letras'
import { type Resultado, recusa } from '../../../shared/registros/resultado'
import { killTree } from '../../base/processos/encerrar'
import { agentEnv } from '../../base/processos/env'
import { iniciar } from '../../base/processos/iniciar'
import { redact } from '../../base/security/redact'

const ESPERA_MS = 20_000
/** How many characters are kept of a server's error output, its last ones, and how many of them a notice shows. */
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

/** Faults of the bridge to hosted services, which itself tells them only in words for programmers. */
const CAUSAS: readonly (readonly [sinal: RegExp, motivo: string])[] = [
  [/Waiting for authorization\.*\s*$/, 'a autorização no navegador não terminou a tempo'],
  // Without a valid key the bridge introduces itself as a new program, and many services don't take those.
  [
    /registerClient|No code verifier/,
    'o serviço não deixou entrar: a chave não vale, ou ele não aceita o Mivo',
  ],
  [
    /fetch failed.*(ENOTFOUND|EAI_AGAIN|ECONN|TIMEDOUT|TIMEOUT|UNREACH)/s,
    'não deu para falar com o serviço. confira a internet',
  ],
]

/** The server's own words, from where they speak of the fault: many tell of their start first. */
function queixa(erros: string): string {
  const linhas = erros
    .trim()
    .split('\n')
    .filter(linha => !/^\s+at /.test(linha))
  const falha = linhas.findIndex(linha => /error|fail|invalid|denied|required|not found/i.test(linha))
  const dita = redact(linhas.slice(Math.max(falha, 0)).join(' ').replace(/\s+/g, ' '))
  return dita.length > MAX_MOTIVO ? `${cortar(dita, MAX_MOTIVO)}…` : dita
}

interface Paciencia {
  esperaMs?: number
  desistir?: AbortSignal
}

/** Starts a server as the agent would, and answers the name that it gives itself. */
export const cumprimentar = (
  { command, args = [], env }: McpStdioServerConfig,
  { esperaMs = ESPERA_MS, desistir }: Paciencia = {},
): Promise<Resultado<{ servidor: string }>> =>
  new Promise(responder => {
    const child = iniciar({ command, args, env: { ...agentEnv(null), ...env } }, 'pipe')
    let erros = ''
    const acabar = (resposta: Resultado<{ servidor: string }>) => {
      clearTimeout(prazo)
      killTree(child)
      responder(resposta)
    }
    const falhou = (comQueixa: string, semQueixa: string) => {
      const causa = CAUSAS.find(([sinal]) => sinal.test(erros))?.[1]
      const dita = queixa(erros)
      acabar(recusa(causa ?? (dita ? `${comQueixa}: ${dita}` : semQueixa)))
    }
    // This also hears of a signal that was given before.
    if (desistir) addAbortListener(desistir, () => acabar(recusa('interrompido')))
    const prazo = setTimeout(
      () => falhou('o servidor não respondeu', 'o servidor não respondeu ao cumprimento'),
      esperaMs,
    )
    child.on('error', erro => acabar(recusa(`não deu para iniciar: ${redact(erro.message)}`)))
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
      if (result) acabar({ ok: true, servidor: texto(Object(Object(result).serverInfo).name) ?? 'ok' })
      else if (error) acabar(recusa(`o servidor recusou: ${queixa(texto(Object(error).message) ?? '')}`))
    })
    // A server that has ended already can't be written to; "close" tells of its end.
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
