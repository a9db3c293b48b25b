// Greets a server before the agent needs it: if it doesn't start, the agent wouldn't tell why. One that does is asked for its
// tools, which tell what it will cost.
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
import { tokensDe } from './custos'

const ESPERA_MS = 20_000
/** How many characters are kept of a server's error output, its last ones, and how many of them a notice shows. */
const MAX_ERROS = 4_000
const MAX_MOTIVO = 300

const ABERTURA = {
  id: 1,
  method: 'initialize',
  params: {
    protocolVersion: '2025-06-18',
    capabilities: {},
    clientInfo: { name: 'mivo', version: '1' },
  },
}

const LISTA = [{ method: 'notifications/initialized' }, { id: 2, method: 'tools/list' }]

/** Faults that servers, and above all the bridge to hosted services, tell only in words for programmers. */
const CAUSAS: readonly (readonly [sinal: RegExp, motivo: string])[] = [
  [/Waiting for authorization\.*\s*$/, 'a autorização no navegador não terminou a tempo'],
  // Without a valid key the bridge introduces itself as a new program, and many services don't take those.
  [
    /registerClient|No code verifier/,
    'o serviço não deixou entrar: a chave não vale, ou ele não aceita o Mivo',
  ],
  [
    /fetch failed.*(ENOTFOUND|EAI_AGAIN|ECONN|TIMEDOUT|TIMEOUT|UNREACH)|unreachable.*fetch failed/s,
    'não deu para falar com o serviço. confira a internet',
  ],
  [/not authenticated|unauthorized|\b401\b/i, 'o serviço não aceitou a chave. confira e cole de novo'],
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

interface Saudado {
  /** The name that it gives itself. */
  servidor: string
  /** What its tools cost; null if it didn't list them. */
  tokens: number | null
}

/** Starts a server as the agent would. */
export const cumprimentar = (
  { command, args = [], env }: McpStdioServerConfig,
  { esperaMs = ESPERA_MS, desistir }: Paciencia = {},
): Promise<Resultado<Saudado>> =>
  new Promise(responder => {
    const child = iniciar({ command, args, env: { ...agentEnv(null), ...env } }, 'pipe')
    let erros = ''
    let servidor: string | null = null
    const acabar = (resposta: Resultado<Saudado>) => {
      clearTimeout(prazo)
      killTree(child)
      responder(resposta)
    }
    const falhou = (comQueixa: string, semQueixa: string) => {
      if (servidor !== null) return acabar({ ok: true, servidor, tokens: null })
      const causa = CAUSAS.find(([sinal]) => sinal.test(erros))?.[1]
      const dita = queixa(erros)
      acabar(recusa(causa ?? (dita ? `${comQueixa}: ${dita}` : semQueixa)))
    }
    // This also hears of a signal that was given before.
    if (desistir) addAbortListener(desistir, () => acabar(recusa('interrompido')))
    const demorou = () => falhou('o servidor não respondeu', 'o servidor não respondeu ao cumprimento')
    let prazo = setTimeout(demorou, esperaMs)
    // A server that has ended already can't be written to; "close" tells of its end.
    child.stdin.on('error', () => {})
    const dizer = (mensagem: object) =>
      child.stdin.write(`${JSON.stringify({ jsonrpc: '2.0', ...mensagem })}\n`)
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
      if (id === 2 && servidor !== null)
        return acabar({ ok: true, servidor, tokens: result ? tokensDe(Object(result).tools) : null })
      if (id !== 1) return
      if (result) {
        servidor = texto(Object(Object(result).serverInfo).name) ?? 'ok'
        clearTimeout(prazo)
        prazo = setTimeout(demorou, ESPERA_MS)
        LISTA.forEach(dizer)
      } else if (error) {
        erros = texto(Object(error).message) ?? ''
        falhou('o servidor recusou', 'o servidor recusou o cumprimento')
      }
    })
    dizer(ABERTURA)
  })

/** Some servers also write what is no message. */
function lerMensagem(linha: string): { id?: unknown; result?: unknown; error?: unknown } {
  try {
    return Object(JSON.parse(linha))
  } catch {
    return {}
  }
}
