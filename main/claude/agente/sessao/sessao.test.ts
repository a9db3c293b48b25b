// With the true agent: most of what is tested here are its own manners.
import type { ChildProcess } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Options } from '@anthropic-ai/claude-agent-sdk'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { AgentEvent } from '../../../../shared/registros/agente'
import { pastaDoTeste } from '../../../../test/apoio/pasta'
import { ambienteDoAgente, Modelo, type Resposta } from '../../../../test/dubles/modelo'
import { iniciarAgente } from '../../../aplicativo/maquina/claude'
import type { EstadoDoServidor } from './eventos'
import { AgentSession, type FimDeTurno } from './sessao'

/**
 * Both are renewed before each test. The helpers read them when they run, not when they are
 * defined, so a second agent of the same conversation finds the same folder and the same scripted
 * model. Tests steer the model through `roteiro`, a list of answers to be used in turn, or
 * `responder`, which works out an answer for a request.
 */
let modelo: Modelo
let pasta: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
  modelo = await Modelo.subir()
  // Vitest runs these hooks in reverse order of registration. The sessions that `abrir` registers
  // later are therefore disposed of before their model closes.
  onTestFinished(modelo.fechar)
})

interface Conversa {
  sessao: AgentSession
  eventos: AgentEvent[]
  fins: FimDeTurno[]
  servidores: EstadoDoServidor[][]
  esperas: string[]
  devolvidos: string[]
  /** The conversation that each agent was told to go on with, and its process. */
  retomadas: (string | null)[]
  pids: number[]
}

/**
 * Given as a function, `opcoes` is called again for each agent that is started. A test can thus
 * let it throw, or give the first agent other options than those that follow.
 */
function abrir(opcoes: Options | (() => Options) = {}, anterior: string | null = null): Conversa {
  // The spread at the end copies references to these arrays, not their contents. What the
  // callbacks push later is seen through the returned `Conversa` too, so none of the arrays may be
  // replaced, only added to.
  const ouvido: Omit<Conversa, 'sessao'> = {
    eventos: [],
    fins: [],
    servidores: [],
    esperas: [],
    devolvidos: [],
    retomadas: [],
    pids: [],
  }
  const sessao = new AgentSession({
    sessaoAnterior: anterior,
    // Called once per attempt to start an agent. The push comes before the options are made, so an
    // attempt whose options throw is recorded in `retomadas` as well.
    buildOptions: async retomar => {
      ouvido.retomadas.push(retomar)
      // `env` is taken out so that it adds to the default environment instead of replacing it; a
      // key set to undefined there overrides the default. The remaining options are spread last
      // and win over those written here, `cwd` for example.
      const { env, ...outras } = typeof opcoes === 'function' ? opcoes() : opcoes
      return {
        cwd: pasta,
        env: { ...ambienteDoAgente(modelo, pasta), ...env },
        settingSources: [],
        strictMcpConfig: true,
        permissionMode: 'default',
        model: 'claude-sonnet-5',
        includePartialMessages: true,
        verbatimPrompts: true,
        // Starting the process here is what makes its pid known. The tests use `pids` to kill an
        // agent from outside and to count how many were started.
        spawnClaudeCodeProcess: pedido => {
          const processo = iniciarAgente(pedido, () => {})
          ouvido.pids.push((processo as ChildProcess).pid!)
          return processo
        },
        ...(retomar && { resume: retomar }),
        ...outras,
      }
    },
    onEvent: evento => ouvido.eventos.push(evento),
    // A turn for which the agent brought a result ends here. One that was ended by force or failed
    // without a result adds nothing to `fins` and shows up in `eventos`, as 'resultado' or 'erro'.
    onTurnEnd: fim => ouvido.fins.push(fim),
    onServidores: servidores => ouvido.servidores.push(servidores),
    onEspera: frase => ouvido.esperas.push(frase),
    onDevolver: pedidos => ouvido.devolvidos.push(pedidos),
  })
  // Some tests dispose of the session themselves. The second call finds no turn and no agent, and
  // just waits for a life that is already over.
  onTestFinished(() => sessao.dispose())
  return { sessao, ...ouvido }
}

/**
 * Any truthy value ends the wait, so a bare `length` will do as a condition. After ten seconds it
 * rejects and the test fails.
 */
const ate = (chegou: () => unknown) => vi.waitUntil(chegou, { timeout: 10_000, interval: 5 })

/** Sends a message and waits for the end of its turn. */
async function perguntar({ sessao, fins }: Conversa, texto: string): Promise<FimDeTurno> {
  // Counted before sending, so that the end awaited is a new one. This suits turns that bring a
  // result, with nothing else under way: a turn ended by an error event leaves `fins` as it was,
  // and the wait would run out.
  const antes = fins.length
  sessao.send(texto)
  await ate(() => fins.length > antes)
  return fins[antes]!
}

const tipos = ({ eventos }: Conversa) => eventos.map(({ type }) => type)
/**
 * Joins all the text shown so far and marks each finished block with a bar: the pieces 'um' and
 * 'dois' of one block give 'umdois|'. A tool call is a block without text and leaves a bar alone.
 */
const dito = ({ eventos }: Conversa) =>
  eventos
    .map(evento => (evento.type === 'delta' ? evento.text : evento.type === 'fimDoBloco' ? '|' : ''))
    .join('')
/**
 * The latest request carries the whole conversation, not just the newest message. That is how the
 * tests see whether an agent remembers what was said to an earlier one.
 */
const ouvidas = () => JSON.stringify(modelo.pedidos.at(-1)?.messages)

/** What one answer of the scripted model costs. */
const PRECO = 0.0004

test('messages sent at once are answered one by one in their order, each at its own cost', async () => {
  const mensagens = Array.from({ length: 10 }, (_, i) => `mensagem ${i}`)
  // The greedy `.*` picks the last match, which is the message to be answered now, as the request
  // holds the earlier ones too. `\d` takes a single digit, which is enough for 0 to 9.
  modelo.responder = () => ({ texto: ['re: ', ouvidas().match(/.*(mensagem \d)/)![1]!] })
  const conversa = abrir()
  for (const mensagem of mensagens) conversa.sessao.send(mensagem)
  await ate(() => conversa.fins.length === 10)
  expect(dito(conversa)).toBe(mensagens.map(mensagem => `re: ${mensagem}|`).join(''))
  // The agent reports a running total, from which `terminar` takes the total of the result before.
  // For the third message that is 0.0012 - 0.0008 = 0.0004. The 120 tokens are 100 in and 20 out.
  for (const { resultado, consumos } of conversa.fins) {
    expect(resultado).toMatchObject({ erro: null, tokensDoTurno: 120 })
    expect(resultado.custoDoTurnoUsd).toBeCloseTo(PRECO, 6)
    expect(consumos).toMatchObject([{ modelo: 'claude-sonnet-5', entrada: 100, saida: 20 }])
  }
  expect([conversa.sessao.running, conversa.pids.length]).toEqual([false, 1])
})

test('an agent that dies at work costs one clear error, and the next goes on with the conversation', async () => {
  const conversa = abrir()
  // The second answer is slow so that the kill falls between 'um' and 'dois'. The killed turn has
  // begun, so it isn't tried again, and 'azul' is left for the message that waited behind it.
  modelo.roteiro.push({ texto: 'certo' }, { texto: ['um', 'dois'], demora: 300 }, { texto: 'azul' })
  await perguntar(conversa, 'a cor é azul')
  conversa.sessao.send('conte')
  conversa.sessao.send('que cor?')
  await ate(() => dito(conversa).includes('um'))
  process.kill(conversa.pids[0]!, 'SIGKILL')
  // The second end is that of 'que cor?', as the killed turn brought no result.
  await ate(() => conversa.fins.length === 2)
  expect(conversa.eventos.filter(({ type }) => type === 'erro')).toEqual([
    { type: 'erro', mensagem: 'o agente parou no meio do trabalho. mande de novo para continuar' },
  ])
  expect(ouvidas()).toContain('a cor é azul')
  expect(conversa.fins[1]!.resultado.custoDoTurnoUsd).toBeCloseTo(PRECO, 6)
})

test('a message for an agent that dies before it looks at it is given to the next one', async () => {
  const conversa = abrir()
  modelo.roteiro.push({ texto: 'um' }, { texto: 'dois' })
  await perguntar(conversa, 'primeira')
  // The session hasn't noticed the death yet when 'segunda' is sent, so the message goes to the
  // dead agent's queue. Its turn never begins, and `viver` hands the message on to a second agent.
  process.kill(conversa.pids[0]!, 'SIGKILL')
  conversa.sessao.send('segunda')
  await ate(() => conversa.pids.length === 2)
  // This one dies before it has begun anything, which counts as a failed start. The attempts are
  // the conversation, the conversation again and then none, so the third agent still resumes it
  // and knows 'primeira'.
  process.kill(conversa.pids[1]!, 'SIGKILL')
  await ate(() => conversa.fins.length === 2)
  expect(ouvidas()).toContain('primeira')
  expect([dito(conversa), tipos(conversa).includes('erro')]).toEqual(['um|dois|', false])
})

test('a conversation of an earlier session goes on without being paid twice', async () => {
  modelo.responder = () => ({ texto: 'sim' })
  const antes = abrir()
  await perguntar(antes, 'a cor é azul')
  const { sessionId } = await perguntar(antes, 'e o tom é claro')
  // Waits until the first process is gone, so that two agents don't work on one conversation at
  // the same time.
  await antes.sessao.dispose()

  const depois = abrir({}, sessionId)
  for (const texto of ['que cor?', 'que tom?']) {
    const { resultado, consumos } = await perguntar(depois, texto)
    expect(ouvidas()).toContain('a cor é azul')
    // The new session starts from the totals recorded for the conversation. Without them the first
    // answer here could be booked with the two before it, as 0.0012 and 300 tokens in.
    expect(resultado.custoDoTurnoUsd).toBeCloseTo(PRECO, 6)
    expect(consumos).toMatchObject([{ entrada: 100 }])
  }
})

test('where the earlier conversation is gone a new one begins, and nobody notices', async () => {
  modelo.roteiro.push({ texto: 'olá' })
  // No conversation has this id, so the attempts to resume it fail and the last attempt, with
  // null, begins a new one. The failed starts must not reach `eventos`.
  const sumida = randomUUID()
  const conversa = abrir({}, sumida)
  await perguntar(conversa, 'oi')
  expect(tipos(conversa)).toEqual(['inicio', 'delta', 'fimDoBloco'])
  expect(conversa.retomadas.at(-1)).toBe(null)
  expect(conversa.sessao.sessionId).not.toBe(sumida)
})

test('requests that no agent takes go back to the person, who hears why once, and are never done later', async () => {
  // The working folder doesn't exist yet, which keeps each of the attempts from starting.
  const conversa = abrir({ cwd: join(pasta, 'depois') }, randomUUID())
  for (const pedido of ['primeiro', 'segundo']) conversa.sessao.send(`do Mivo: ${pedido}`, pedido)
  conversa.sessao.send('o que ninguém escreveu')
  await ate(() => conversa.eventos.length)
  expect(conversa.eventos).toEqual([{ type: 'erro', mensagem: expect.stringContaining('não começou') }])
  expect(conversa.sessao.running).toBe(false)
  // What comes back is the second argument of `send`, not the text meant for the agent. All of it
  // arrives in one call, joined by an empty line, and the message without words of the person's is
  // left out.
  expect(conversa.devolvidos).toEqual(['primeiro\n\nsegundo'])

  await mkdir(join(pasta, 'depois'))
  modelo.roteiro.push({ texto: 'pronto' })
  await perguntar(conversa, 'terceiro')
  expect(ouvidas()).not.toContain('primeiro')
})

test('a request goes back when its agent ends before the first word, and not once it was answered', async () => {
  const conversa = abrir()
  modelo.responder = () => ({ texto: ['um', 'dois'], demora: 500 })
  const enviar = (pedido: string) => conversa.sessao.send(pedido, pedido)
  const acabar = () => process.kill(conversa.pids.at(-1)!, 'SIGKILL')

  enviar('sem resposta')
  // The request has reached the model but no text has come back. The turn has begun and is
  // unanswered, so its request is returned along with the error.
  await ate(() => modelo.pedidos.length === 1)
  acabar()
  await ate(() => conversa.eventos.at(-1)?.type === 'erro')
  enviar('respondido')
  // From the first visible text on, the turn counts as answered, and its request stays with the
  // session when the agent dies.
  await ate(() => dito(conversa) === 'um')
  acabar()
  await ate(() => conversa.eventos.filter(({ type }) => type === 'erro').length === 2)
  expect(conversa.devolvidos).toEqual(['sem resposta'])

  // A change of the settings ends an agent too.
  for (const pedido of ['em curso', 'na fila']) enviar(pedido)
  await ate(() => modelo.pedidos.length === 3)
  await conversa.sessao.dispose()
  // The running request and the waiting one come back together, and once: `dispose` returns them
  // before it marks the session as ended, after which `devolver` gives nothing more.
  expect(conversa.devolvidos.slice(1)).toEqual(['em curso\n\nna fila'])
})

test('a conversation that is too long even for a summary ends, and the next request begins another', async () => {
  const conversa = abrir()
  // The refusal depends on the whole history. If the second request resumed the old conversation,
  // 'segredo' would be in it and it would be refused as well.
  modelo.responder = () =>
    ouvidas().includes('segredo')
      ? { erro: { status: 400, mensagem: 'prompt is too long' } }
      : { texto: 'oi' }
  const { resultado } = await perguntar(conversa, 'segredo')
  expect([conversa.sessao.sessionId, resultado.erro]).toEqual([
    null,
    expect.stringContaining('mande de novo'),
  ])
  expect((await perguntar(conversa, 'de novo')).resultado.erro).toBeNull()
})

test('options that can not be made cost no conversation', async () => {
  const anterior = randomUUID()
  const conversa = abrir(() => {
    throw new Error('o disco está cheio')
  }, anterior)
  conversa.sessao.send('oi')
  await ate(() => conversa.eventos.length)
  expect(conversa.eventos).toEqual([{ type: 'erro', mensagem: 'o disco está cheio' }])
  // A single attempt: without an agent, `viver` doesn't go down its list, whose last entry would
  // give up the conversation.
  expect(conversa.retomadas).toEqual([anterior])
})

const SEM_CHAVE = { ANTHROPIC_API_KEY: undefined }
const COM_LOGIN = { ...SEM_CHAVE, CLAUDE_CODE_OAUTH_TOKEN: 'login-de-teste' }
/** With as many attempts as the agent makes for a person: ten, in some minutes. */
const COM_TENTATIVAS = { CLAUDE_CODE_MAX_RETRIES: undefined }

// Each row gives the answer to every request, the options and the sentence expected. The refused
// key has the agent's own number of attempts, so the test would run out of time if it were retried
// to the end. The budget is half the price of one answer, so the first one exceeds it.
test.each<[string, Resposta, Options, RegExp]>([
  ['a refused key', { erro: { status: 401 } }, { env: COM_TENTATIVAS }, /^a chave da Anthropic foi recusada/],
  ['a refused login', { erro: { status: 403 } }, { env: COM_LOGIN }, /^seu login no Claude expirou/],
  ['nobody signed in', {}, { env: SEM_CHAVE }, /não está conectado/],
  ['no credit', { erro: { status: 400, mensagem: 'Your credit balance is too low' } }, {}, /^o crédito/],
  ['too many requests', { erro: { status: 429 } }, {}, /limite de uso/],
  ['an unknown model', { erro: { status: 404 } }, {}, /este modelo/],
  [
    'too long a conversation',
    { erro: { status: 400, mensagem: 'prompt is too long' } },
    {},
    /^a conversa ficou/,
  ],
  ['an overloaded service', { erro: { status: 529 } }, {}, /sobrecarregado/],
  ['a broken service', { erro: { status: 500 } }, {}, /^o serviço do Claude falhou/],
  [
    'an answer that isn’t Claude’s',
    { estranha: '<html>entre na rede do hotel</html>' },
    {},
    /não é do Claude/,
  ],
  ['no network', {}, { env: { ANTHROPIC_BASE_URL: 'http://127.0.0.1:9' } }, /confira sua internet/],
  ['a spent budget', { texto: 'oi' }, { maxBudgetUsd: PRECO / 2 }, /^o teto de gasto/],
])('%s is told once, in a sentence for the person', async (_, resposta, opcoes, frase) => {
  modelo.responder = () => resposta
  const conversa = abrir(opcoes)
  const { resultado } = await perguntar(conversa, 'oi')
  expect(resultado.erro).toMatch(frase)
  expect(tipos(conversa)).not.toContain('erro')
})

test('a plan that is used up says when it comes back', async () => {
  const volta = new Date(Date.now() + 3 * 3600_000)
  const cabecalhos = {
    'anthropic-ratelimit-unified-status': 'rejected',
    'anthropic-ratelimit-unified-reset': String(Math.floor(volta.getTime() / 1000)),
    'anthropic-ratelimit-unified-representative-claim': 'five_hour',
  }
  modelo.responder = () => ({ erro: { status: 429 }, cabecalhos })
  const { resultado } = await perguntar(abrir({ env: COM_LOGIN }), 'oi')
  expect(resultado.erro).toContain(`o limite do seu plano acabou`)
  expect(resultado.erro).toContain(volta.toTimeString().slice(0, 5))
})

test('a login that the agent can renew is no error', async () => {
  modelo.roteiro.push({ erro: { status: 401 } }, { texto: 'oi' })
  const { resultado } = await perguntar(abrir({ env: { ...COM_LOGIN, ...COM_TENTATIVAS } }), 'oi')
  expect(resultado.erro).toBeNull()
})

test('who waits for a service in trouble hears of it once, and then has the answer or stops at once', async () => {
  const conversa = abrir({ env: COM_TENTATIVAS })
  const tentativas = (quantas: number) => Array.from({ length: quantas }, () => ({ erro: { status: 529 } }))
  // One failure before 'logo' passes in silence, while three before 'enfim' bring a single
  // sentence.
  modelo.roteiro.push(...tentativas(1), { texto: 'logo' }, ...tentativas(3), { texto: 'enfim' })
  await perguntar(conversa, 'um soluço')
  expect(conversa.esperas).toEqual([])
  await perguntar(conversa, 'uma pane')
  expect([dito(conversa), conversa.esperas]).toEqual([
    'logo|enfim|',
    ['esperando o Claude, que está sobrecarregado'],
  ])

  modelo.fechar()
  conversa.sessao.send('sem rede', 'sem rede')
  await ate(() => conversa.esperas.length === 2)
  expect(conversa.esperas[1]).toContain('internet')
  conversa.sessao.interrupt()
  // An agent that took its time would be ended by force, and tell of no end.
  await ate(() => conversa.fins.length === 3)
  // A turn stopped after it began normally keeps its request. This one was only waiting, as
  // `esperando` records, so it is given back.
  expect([conversa.fins[2]!.resultado.erro, conversa.devolvidos]).toEqual([null, ['sem rede']])
})

test('a reply that had to be sent again in one piece is shown all the same', async () => {
  // Refusing the streamed request makes the agent ask again without streaming. The text then
  // arrives whole, with no pieces before it.
  modelo.responder = ({ stream }) => (stream ? { erro: { status: 404 } } : { texto: 'inteira' })
  const conversa = abrir()
  await perguntar(conversa, 'oi')
  expect(dito(conversa)).toBe('inteira|')
})

test('stop ends a turn at any moment, without an error and without holding up the next message', async () => {
  modelo.responder = () => ({ texto: ['um', 'dois'], demora: 200 })
  const conversa = abrir()
  const { sessao, fins } = conversa
  // With no turn and nothing waiting, this must do nothing. The single 'resultado' expected below
  // belongs to the stop that follows.
  sessao.interrupt()

  sessao.send('antes do agente')
  // The agent library and the options are still loading. The turn ends at once, and no request
  // reaches the model.
  sessao.interrupt()
  await ate(() => !sessao.running)
  expect([tipos(conversa), modelo.pedidos]).toEqual([['resultado'], []])

  for (const texto of ['no meio', 'na fila']) sessao.send(texto, texto)
  await ate(() => dito(conversa) === 'um')
  sessao.interrupt()
  expect(conversa.devolvidos).toEqual(['na fila'])
  sessao.send('depois')
  await ate(() => fins.length === 2)
  expect(fins.map(({ resultado }) => resultado.erro)).toEqual([null, null])
  expect(fins[0]!.resultado.custoDoTurnoUsd).toBeGreaterThan(0)
  expect(dito(conversa)).toBe('um|umdois|')
})

test('who stops an agent that is still starting waits for nothing, and the request is never sent', async () => {
  // A connector that doesn't answer keeps the agent from beginning.
  const mudo = { command: process.execPath, args: ['-e', 'setInterval(() => {}, 1000)'], alwaysLoad: true }
  // `retomadas` already counts the agent being started, so the first one gets the mute connector
  // and later ones don't.
  const conversa = abrir(() => (conversa.retomadas.length > 1 ? {} : { mcpServers: { mudo } }))
  const { sessao, fins } = conversa
  modelo.responder = () => ({ texto: 'oi' })
  sessao.send('faça', 'faça')
  await ate(() => conversa.pids.length)
  sessao.interrupt()
  expect([tipos(conversa), sessao.running, conversa.devolvidos]).toEqual([['resultado'], false, ['faça']])

  // The next one waits until that agent is gone, and can be stopped as well.
  sessao.send('de novo')
  // The message still waits in the queue, as the old agent isn't gone. There is no turn to stop,
  // yet the page needs an end for it, hence the second 'resultado'.
  sessao.interrupt()
  expect([tipos(conversa), sessao.running]).toEqual([['resultado', 'resultado'], false])
  sessao.send('outra coisa')
  await ate(() => fins.length)
  expect([modelo.pedidos.length, ouvidas().includes('outra coisa')]).toEqual([1, true])
  expect(ouvidas()).not.toContain('faça')
})

const vive = (pid: number) => {
  try {
    // Signal 0 sends nothing and just checks that the process exists; it throws when there is
    // none.
    return process.kill(pid, 0)
  } catch {
    return false
  }
}

test('a session that is disposed of at work still tells the cost, and leaves no process', async () => {
  const conversa = abrir()
  modelo.roteiro.push({ texto: Array(50).fill('um'), demora: 100 })
  conversa.sessao.send('conte')
  await ate(() => dito(conversa) === 'um')
  await conversa.sessao.dispose()
  conversa.sessao.send('tarde demais')
  // The interrupted turn has time to bring its result before the agent is ended, so its usage is
  // booked. The message sent after `dispose` is ignored.
  expect(conversa.fins).toMatchObject([{ resultado: { erro: null }, consumos: [{ entrada: 100 }] }])
  expect(conversa.pids.map(vive)).toEqual([false])
})

test('an agent that listens to nothing is ended by force', async () => {
  const surdo = join(pasta, 'surdo.js')
  await writeFile(surdo, 'setInterval(() => {}, 1000)')
  const [parada, encerrada] = [0, 1].map(() => abrir({ pathToClaudeCodeExecutable: surdo })) as [
    Conversa,
    Conversa,
  ]
  for (const { sessao, pids } of [parada, encerrada]) {
    sessao.send('oi')
    await ate(() => pids.length)
  }
  parada.sessao.interrupt()
  await Promise.all([encerrada.sessao.dispose(), ate(() => !parada.sessao.running)])
  expect([tipos(parada), tipos(encerrada)]).toEqual([['resultado'], ['resultado']])
  // `interrupt` doesn't wait for the process to go, unlike `dispose`, so its end has to be polled
  // for.
  await expect.poll(() => [...parada.pids, ...encerrada.pids].some(vive)).toBe(false)
})

const chamar = (name: string, input: Record<string, unknown>) => ({ ferramentas: [{ name, input }] })
/**
 * In the background, so the turn that asks can end before the helper reports. The type has to
 * match the key under `agents` in `abrirComAjudante`.
 */
const PEDIR_AJUDA = chamar('Agent', {
  description: 'x',
  prompt: 'x',
  subagent_type: 'ajudante',
  run_in_background: true,
})
/** While a tool runs, an agent would take another message into the same turn. */
const DEMORAR = chamar('Bash', { command: 'sleep 0.3' })

function abrirComAjudante(): Conversa {
  // The helper is told by its system prompt and gets a fixed answer. Undefined leaves the other
  // requests to `roteiro`, so the helper doesn't use up answers meant for the main agent.
  modelo.responder = ({ system }) =>
    JSON.stringify(system).includes('você ajuda') ? { texto: 'relato' } : undefined
  return abrir({ agents: { ajudante: { description: 'ajuda', prompt: 'você ajuda' } } })
}

test('a helper that reports gets a turn of its own, and who writes meanwhile is answered after it', async () => {
  const conversa = abrirComAjudante()
  modelo.roteiro.push(PEDIR_AJUDA, { texto: 'pedi' }, DEMORAR, { texto: 'li' }, { texto: 'dois' })
  await perguntar(conversa, 'peça ajuda')
  // Nothing was sent, so it is the helper's report that has set the agent to work. 'segunda' has
  // to wait in the session's queue: handed over during the tool call, it would be taken into this
  // turn.
  await ate(() => conversa.sessao.running)
  conversa.sessao.send('segunda')
  await ate(() => conversa.fins.length === 3)
  expect(dito(conversa)).toBe('|pedi||li|dois|')
})

test('a helper that reports while messages wait takes no answer from them', async () => {
  const conversa = abrirComAjudante()
  // The slow 'pedi' lets the report arrive before the first turn ends. 'segunda' is then handed
  // over just as the agent turns to the report, and the result of 'li' must not count as its
  // answer. `terminar` keeps it as the current turn, so 'terceira' isn't handed over during the
  // tool call that follows.
  modelo.roteiro.push(PEDIR_AJUDA, { texto: 'pedi', demora: 300 }, { texto: 'li' }, DEMORAR)
  modelo.roteiro.push({ texto: 'dois' }, { texto: 'três' })
  for (const texto of ['peça ajuda', 'segunda', 'terceira']) conversa.sessao.send(texto)
  await ate(() => conversa.fins.length === 4)
  expect(dito(conversa)).toBe('|pedi|li||dois|três|')
})

test('a connector that did not start is reported', async () => {
  modelo.roteiro.push({ texto: 'oi' })
  const conversa = abrir({ mcpServers: { mudo: { command: join(pasta, 'nada') } } })
  await perguntar(conversa, 'oi')
  // The command doesn't exist. The turn is answered all the same, and the list of connectors
  // arrives once, with the beginning of the turn.
  expect(conversa.servidores).toEqual([[{ nome: 'mudo', status: 'failed', ferramentas: 0, erro: null }]])
})
