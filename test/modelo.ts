// A Messages API on loopback that says what a test tells it to. The true agent talks to it as it would to the real one,
// so a whole turn can be tried without an account and without a network.
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as pausa } from 'node:timers/promises'

export interface Ferramenta {
  name: string
  input: Record<string, unknown>
}

/** One answer of the model. */
export interface Resposta {
  /** Each text arrives as a piece of its own. */
  texto?: string | string[]
  ferramentas?: Ferramenta[]
  uso?: Record<string, number>
  /** Milliseconds before each piece. */
  demora?: number
  erro?: { status: number; tipo?: string; mensagem?: string }
  cabecalhos?: Record<string, string>
}

export interface Pedido {
  model: string
  max_tokens: number
  stream?: boolean
  system?: { text: string }[]
  messages: { role: string; content: string | { type: string; text?: string; [campo: string]: unknown }[] }[]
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
  /** Whatever else the agent wanted from the address. */
  readonly estranhos: string[] = []
  private ids = 0

  private constructor(
    readonly url: string,
    readonly fechar: () => void,
  ) {}

  static async subir(): Promise<Modelo> {
    let modelo: Modelo | undefined
    const servidor = createServer(async (req, res) => {
      let corpo = ''
      for await (const pedaco of req.setEncoding('utf8')) corpo += pedaco
      await modelo?.atender(req.url?.split('?')[0] ?? '', corpo, res)
    })
    await new Promise<void>(pronto => servidor.listen(0, '127.0.0.1', pronto))
    const { port } = servidor.address() as AddressInfo
    modelo = new Modelo(`http://127.0.0.1:${port}`, () => {
      servidor.close()
      servidor.closeAllConnections()
    })
    return modelo
  }

  private id = (tipo: string) => `${tipo}_${String(++this.ids).padStart(20, '0')}`

  private async atender(caminho: string, corpo: string, res: ServerResponse): Promise<void> {
    const json = (status: number, conteudo: object, cabecalhos = {}) =>
      res
        .writeHead(status, { 'content-type': 'application/json', ...cabecalhos })
        .end(JSON.stringify(conteudo))
    if (caminho === '/v1/messages/count_tokens') return void json(200, { input_tokens: corpo.length >> 2 })
    if (caminho !== '/v1/messages') {
      this.estranhos.push(caminho)
      return void json(404, { type: 'error', error: { type: 'not_found_error', message: caminho } })
    }

    const pedido: Pedido = JSON.parse(corpo)
    const servico = ehDeServico(pedido)
    if (!servico) this.pedidos.push(pedido)
    const {
      texto,
      ferramentas = [],
      uso,
      demora,
      erro,
      cabecalhos,
    } = servico
      ? ({ texto: 'ok' } as Resposta)
      : (this.responder(pedido) ?? this.roteiro.shift() ?? SEM_ROTEIRO)
    if (erro) {
      const { status, tipo = 'api_error', mensagem = 'do roteiro' } = erro
      return void json(status, { type: 'error', error: { type: tipo, message: mensagem } }, cabecalhos)
    }

    const pedacos = [texto ?? []].flat()
    const chamadas = ferramentas.map(({ name, input }) => ({
      type: 'tool_use',
      id: this.id('toolu'),
      name,
      input,
    }))
    const usage = {
      input_tokens: 100,
      output_tokens: 20,
      cache_creation_input_tokens: 0,
      cache_read_input_tokens: 0,
      ...uso,
    }
    const fim = { stop_reason: chamadas.length ? 'tool_use' : 'end_turn', stop_sequence: null }
    const mensagem = { id: this.id('msg'), type: 'message', role: 'assistant', model: pedido.model }
    if (!pedido.stream) {
      const textos = pedacos.length ? [{ type: 'text', text: pedacos.join('') }] : []
      return void json(200, { ...mensagem, ...fim, usage, content: [...textos, ...chamadas] }, cabecalhos)
    }

    res.writeHead(200, { 'content-type': 'text/event-stream', ...cabecalhos })
    const dizer = (type: string, conteudo = {}) =>
      res.write(`event: ${type}\ndata: ${JSON.stringify({ type, ...conteudo })}\n\n`)
    let index = 0
    const bloco = async (content_block: object, deltas: object[]) => {
      dizer('content_block_start', { index, content_block })
      for (const delta of deltas) {
        if (demora) await pausa(demora)
        if (res.destroyed) return
        dizer('content_block_delta', { index, delta })
      }
      dizer('content_block_stop', { index: index++ })
    }
    const vazia = { ...mensagem, content: [], stop_reason: null, stop_sequence: null }
    dizer('message_start', { message: { ...vazia, usage: { ...usage, output_tokens: 1 } } })
    if (pedacos.length)
      await bloco(
        { type: 'text', text: '' },
        pedacos.map(text => ({ type: 'text_delta', text })),
      )
    for (const chamada of chamadas)
      await bloco({ ...chamada, input: {} }, [
        { type: 'input_json_delta', partial_json: JSON.stringify(chamada.input) },
      ])
    dizer('message_delta', { delta: fim, usage })
    dizer('message_stop')
    res.end()
  }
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
