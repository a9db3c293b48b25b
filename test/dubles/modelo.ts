// A Messages API on loopback that says what a test tells it to. The true agent talks to it as it would to the real one,
// so a whole turn can be tried without an account and without a network.
import type { ServerResponse } from 'node:http'
import { setTimeout as pausa } from 'node:timers/promises'
import type { SDKUserMessage } from '@anthropic-ai/claude-agent-sdk'
import { servir } from '../apoio/servidor'

export interface Ferramenta {
  name: string
  input: Record<string, unknown>
}

/** One answer of the model. */
export interface Resposta {
  /** The text of the answer. Several texts arrive in as many pieces. */
  texto?: string | string[]
  ferramentas?: Ferramenta[]
  uso?: Record<string, number>
  /** Milliseconds before each piece. */
  demora?: number
  erro?: { status: number; mensagem?: string }
  cabecalhos?: Record<string, string>
  /** An answer that isn't the model's, as from a proxy on the way. */
  estranha?: string
}

export interface Pedido {
  model: string
  max_tokens: number
  stream?: boolean
  system?: { text: string }[]
  messages: { role: string; content: string | { type: string; [campo: string]: unknown }[] }[]
  tools?: { name: string }[]
  output_config?: { effort?: string }
}

const SEM_ROTEIRO: Resposta = { erro: { status: 400, mensagem: 'o teste não tem mais respostas' } }

/** Questions of the agent's own that no person asked: whether a model exists, what to call the conversation. */
const ehDeServico = ({ max_tokens, system }: Pedido) =>
  max_tokens === 1 || JSON.stringify(system ?? '').includes('naming a coding session')

export class Modelo {
  /** The answers to come, in order. */
  readonly roteiro: Resposta[] = []
  /** What the agent has asked for, without its questions of service. */
  readonly pedidos: Pedido[] = []
  /** Chooses the answer by what is asked; where it gives none, the next of `roteiro` follows. */
  responder: (pedido: Pedido) => Resposta | undefined = () => undefined

  private constructor(
    readonly url: string,
    readonly fechar: () => void,
  ) {}

  static async subir(): Promise<Modelo> {
    let modelo: Modelo | undefined
    const { url, fechar } = await servir(async (req, res) => {
      let corpo = ''
      for await (const pedaco of req.setEncoding('utf8')) corpo += pedaco
      await modelo?.atender(req.url?.split('?')[0] ?? '', corpo, res)
    })
    modelo = new Modelo(url, fechar)
    return modelo
  }

  private async atender(caminho: string, corpo: string, res: ServerResponse): Promise<void> {
    const json = (status: number, conteudo: object, cabecalhos = {}) =>
      void res
        .writeHead(status, { 'content-type': 'application/json', ...cabecalhos })
        .end(JSON.stringify(conteudo))
    const recusar = (status: number, type: string, message: string, cabecalhos = {}) =>
      json(status, { type: 'error', error: { type, message } }, cabecalhos)

    if (caminho === '/v1/messages/count_tokens') return json(200, { input_tokens: corpo.length >> 2 })
    if (caminho !== '/v1/messages') return recusar(404, 'not_found_error', caminho)
    const pedido: Pedido = JSON.parse(corpo)
    const resposta = this.escolher(pedido)
    const { erro, cabecalhos, demora } = resposta
    if (resposta.estranha) return void res.end(resposta.estranha)
    if (erro) return recusar(erro.status, 'api_error', erro.mensagem ?? 'do roteiro', cabecalhos)
    const mensagem = mensagemDe(pedido, resposta)
    if (!pedido.stream) return json(200, mensagem, cabecalhos)

    res.writeHead(200, { 'content-type': 'text/event-stream', ...cabecalhos })
    for (const evento of emPedacos(mensagem, pedacosDe(resposta))) {
      if (demora && evento.type === 'content_block_delta') await pausa(demora)
      if (res.destroyed) return
      res.write(`event: ${evento.type}\ndata: ${JSON.stringify(evento)}\n\n`)
    }
    res.end()
  }

  private escolher(pedido: Pedido): Resposta {
    if (ehDeServico(pedido)) return { texto: 'ok' }
    this.pedidos.push(pedido)
    return this.responder(pedido) ?? this.roteiro.shift() ?? SEM_ROTEIRO
  }
}

const pedacosDe = ({ texto = [] }: Resposta) => [texto].flat()

/**
 * Ids are never used twice: a conversation may go on with the next model, and the agent drops a call whose id
 * it knows.
 */
let ids = Date.now()
const novoId = (tipo: string) => `${tipo}_${String(++ids).padStart(20, '0')}`

function mensagemDe({ model }: Pedido, resposta: Resposta) {
  const { ferramentas = [], uso } = resposta
  const text = pedacosDe(resposta).join('')
  return {
    id: novoId('msg'),
    type: 'message',
    role: 'assistant',
    model,
    content: [
      ...(text ? [{ type: 'text' as const, text }] : []),
      ...ferramentas.map(chamada => ({ type: 'tool_use' as const, id: novoId('toolu'), ...chamada })),
    ],
    stop_reason: ferramentas.length ? 'tool_use' : 'end_turn',
    stop_sequence: null,
    usage: {
      input_tokens: 100,
      output_tokens: 20,
      cache_creation_input_tokens: 0,
      cache_read_input_tokens: 0,
      ...uso,
    },
  }
}

/** A whole message as it arrives bit by bit: its text in the given pieces, the input of each tool in one. */
function* emPedacos(mensagem: ReturnType<typeof mensagemDe>, textos: string[]) {
  const { content, stop_reason, stop_sequence, usage } = mensagem
  const vazia = { ...mensagem, content: [], stop_reason: null, usage: { ...usage, output_tokens: 1 } }
  yield { type: 'message_start', message: vazia }
  for (const [index, bloco] of content.entries()) {
    const [vazio, deltas] =
      bloco.type === 'text'
        ? [{ text: '' }, textos.map(text => ({ type: 'text_delta', text }))]
        : [{ input: {} }, [{ type: 'input_json_delta', partial_json: JSON.stringify(bloco.input) }]]
    yield { type: 'content_block_start', index, content_block: { ...bloco, ...vazio } }
    for (const delta of deltas) yield { type: 'content_block_delta', index, delta }
    yield { type: 'content_block_stop', index }
  }
  yield { type: 'message_delta', delta: { stop_reason, stop_sequence }, usage }
  yield { type: 'message_stop' }
}

/** What a person says to an agent that stays for more, as it does in the application. */
export async function* umaMensagem(content: string): AsyncGenerator<SDKUserMessage, void> {
  yield { type: 'user', message: { role: 'user', content }, parent_tool_use_id: null }
  await new Promise<never>(() => {})
}

/** Everything that an agent of a test sees of this machine; `pasta` is its own. */
export const ambienteDoAgente = (modelo: Modelo, pasta: string): Record<string, string> => ({
  PATH: process.env.PATH ?? '',
  HOME: pasta,
  TMPDIR: pasta,
  CLAUDE_CONFIG_DIR: `${pasta}/claude`,
  ANTHROPIC_API_KEY: 'chave-de-teste',
  ...modeloLocal(modelo),
})

/** What makes an agent talk to the model of a test, at once and to nobody else. */
export const modeloLocal = ({ url }: Modelo) => ({
  ANTHROPIC_BASE_URL: url,
  CLAUDE_CODE_DISABLE_NONESSENTIAL_TRAFFIC: '1',
  CLAUDE_CODE_MAX_RETRIES: '0',
})
