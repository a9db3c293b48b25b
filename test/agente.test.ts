import { randomBytes } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as pausa } from 'node:timers/promises'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import type { AgentEvent, Aprovacao, LedgerEntry } from '../shared/registros/agente'
import { type Aplicacao, abrir, apagar, pastaNova } from './apoio/aplicacao'
import { Modelo, modeloLocal, type Pedido } from './dubles/modelo'

/**
 * Lives in the page, not in the test process, so it is lost with the window and filled anew by
 * each start.
 */
declare global {
  interface Window {
    ouvidos: { eventos: AgentEvent[]; linhas: LedgerEntry[]; cartoes: Aprovacao[]; encerrados: string[] }
  }
}

let pasta: string
let modelo: Modelo
let app: Aplicacao

/**
 * Also used for a restart: app then points to the new window, while pasta and modelo stay the
 * same, so the application finds its stored data and the same model again.
 */
const iniciar = async () => {
  app = await abrir({ pasta, env: modeloLocal(modelo) })
  await app.pagina.evaluate(async () => {
    const { agent, approvals, secrets } = window.mivo
    // The lists must exist before the listeners below are registered, because each listener pushes
    // into them.
    window.ouvidos = { eventos: [], linhas: [], cartoes: [], encerrados: [] }
    agent.onEvent(evento => window.ouvidos.eventos.push(evento))
    agent.onLedger(linha => window.ouvidos.linhas.push(linha))
    approvals.onRequested(cartao => window.ouvidos.cartoes.push(cartao))
    approvals.onSettled(id => window.ouvidos.encerrados.push(id))
    await secrets.set('anthropic.apiKey', 'chave-de-teste')
  })
}

beforeAll(async () => {
  pasta = await pastaNova()
  modelo = await Modelo.subir()
  await iniciar()
})
afterEach(() => {
  modelo.roteiro.length = 0
  modelo.pedidos.length = 0
  modelo.responder = () => undefined
})
// The application goes first, since it writes into the folder. It was opened with a given pasta,
// so fechar leaves the folder alone and it has to be deleted here.
afterAll(async () => {
  await app.fechar()
  modelo.fechar()
  await apagar(pasta)
})

/** A new site, opened as the page does it. */
async function novoSite(nome: string): Promise<{ id: string; realRoot: string }> {
  const id = await app.pagina.evaluate(async nome => {
    const site = await window.mivo.projects.pickFolder(nome, undefined, 'nova')
    await window.mivo.projects.preparar(site!.id)
    return site!.id
  }, nome)
  // For "Padaria" this gives projetos/Padaria/Padaria - Copy. The site's own files lie in that
  // inner folder, while its CLAUDE.md belongs one level up, which is why tests write it to
  // realRoot/.. instead.
  return { id, realRoot: join(app.dados, 'projetos', nome, `${nome} - Copy`) }
}

const abrirSite = (id: string) => app.pagina.evaluate(id => window.mivo.projects.preparar(id), id)
const enviar = (id: string, texto: string) =>
  app.pagina.evaluate(([id, texto]) => window.mivo.agent.send(id!, texto!), [id, texto])
/**
 * Gives a copy of the lists as they are at this moment. Whoever waits for something has to call it
 * again on each poll, as an earlier copy never grows.
 */
const ouvidos = () => app.pagina.evaluate(() => window.ouvidos)
/**
 * Counts the ended turns of every site heard since the window opened, earlier tests included. Only
 * the difference to an earlier count says anything.
 */
const resultados = async () => (await ouvidos()).eventos.filter(evento => evento.type === 'resultado')

/** Sends a request and waits until its turn has ended. */
async function pedir(id: string, texto: string) {
  // Counted before sending, because a quick turn could otherwise already be in the number and the
  // poll would wait for one too many.
  const antes = (await resultados()).length
  await enviar(id, texto)
  // Needs a turn that ends with a resultado. A request that is turned down with an erro event
  // instead never raises this count, so such tests use enviar and poll for themselves.
  await expect.poll(async () => (await resultados()).length).toBe(antes + 1)
  return (await resultados()).at(-1)!
}

const falas = async (id: string) =>
  (await app.pagina.evaluate(id => window.mivo.agent.historico(id), id)).map(({ quem, texto }) => [
    quem,
    texto,
  ])
const gasto = async (id: string) =>
  (await app.pagina.evaluate(id => window.mivo.settings.get(id), id)).gastoUsd
/**
 * Reads every file under uso, with one JSON entry per line. The trim takes off the final line
 * break, since the empty string after it would make JSON.parse throw.
 */
const livro = async () => {
  const meses = await readdir(join(app.dados, 'uso'))
  const textos = await Promise.all(meses.map(mes => app.ler(`uso/${mes}`)))
  return textos.flatMap(texto =>
    texto
      .trim()
      .split('\n')
      .map(linha => JSON.parse(linha)),
  )
}
/**
 * As JSON the whole conversation is one line, its line breaks escaped, so a pattern such as
 * /primeiro.*um.*segundo/ can reach across messages. It is undefined if there was no request.
 */
const conversa = (pedido?: Pedido) => JSON.stringify(pedido?.messages)

const escrever = (file_path: string, content: string) => ({ name: 'Write', input: { file_path, content } })

test('a request changes the site, and leaves its events, a checkpoint, its cost and the conversation', async () => {
  const { id, realRoot } = await novoSite('Padaria')
  // Lies in the test's folder but outside the site, so the second Write has to be refused.
  const fora = join(pasta, 'fora.txt')
  modelo.roteiro.push(
    { texto: ['vou ', 'escrever'], ferramentas: [escrever(join(realRoot, 'pao.html'), 'pão')] },
    { ferramentas: [escrever(fora, 'x')] },
    { texto: ['pron', 'to'] },
  )
  expect(await pedir(id, 'faça a página do pão')).toMatchObject({ erro: null })

  expect(await readFile(join(realRoot, 'pao.html'), 'utf8')).toBe('pão')
  expect(existsSync(fora)).toBe(false)
  // The third request is the first one that can carry the result of the refused Write back to the
  // model.
  expect(conversa(modelo.pedidos[2])).toContain('fica fora da pasta deste site')

  const { eventos, linhas } = await ouvidos()
  // The first answer has a text block and a tool block, the second a tool block, the third a text
  // block. That makes two ends, then one, then one more after "pron" and "to". A contexto event
  // may be missing, but if it comes it must be the last.
  expect(eventos.map(evento => (evento.type === 'delta' ? evento.text : evento.type))).toEqual([
    ...['inicio', 'vou ', 'escrever', 'fimDoBloco', 'fimDoBloco', 'fimDoBloco', 'pron', 'to', 'fimDoBloco'],
    'resultado',
    ...(eventos.some(evento => evento.type === 'contexto') ? ['contexto'] : []),
  ])
  // A machine without a sandbox says so first, and the last line comes once more with the checkpoint.
  const passos = linhas.filter(({ verb, checkpoint }) => verb !== 'avisou' && !checkpoint)
  expect(passos.map(({ verb, target }) => `${verb} ${target}`)).toEqual([
    'criou pao.html',
    expect.stringMatching(/^negou criou .*fora\.txt — fica fora da pasta do site$/),
  ])
  // The checkpoint is made after the turn has ended, so the last ledger line gets its sha only
  // some time after pedir returns.
  const guardado = async () => (await ouvidos()).linhas.at(-1)?.checkpoint
  await expect.poll(guardado).toBeTruthy()
  const [ponto] = await app.pagina.evaluate(id => window.mivo.projects.checkpoints(id), id)
  expect(ponto).toMatchObject({ label: 'faça a página do pão', sha: await guardado() })
  expect(await falas(id)).toEqual([
    ['voce', 'faça a página do pão'],
    ['agente', expect.stringMatching(/^vou escrever\s*pronto$/)],
  ])
  const linha = (await livro()).find(({ projeto }) => projeto === id)
  expect(linha).toMatchObject({ modelo: 'claude-sonnet-5', entrada: 300, saida: 60, origem: 'chat' })
  await expect.poll(() => gasto(id)).toBeCloseTo(linha.usd)
})

test('a command waits for its card, also when the person leaves the site and comes back', async () => {
  const { id, realRoot } = await novoSite('Cartões')
  modelo.roteiro.push(
    { ferramentas: [{ name: 'Bash', input: { command: 'touch rodou.txt', description: 'x' } }] },
    { texto: 'fim' },
  )
  const antes = (await resultados()).length
  await enviar(id, 'rode')
  // Cards of all sites land in one list, hence the filter by project.
  const cartoes = async () => (await ouvidos()).cartoes.filter(({ projectId }) => projectId === id)
  await expect.poll(async () => (await cartoes()).length).toBe(1)
  // Making another site takes the page away from the first one while its command still waits.
  const { id: outro } = await novoSite('Outro')
  await falas(outro)
  await abrirSite(id)
  await falas(id)
  // Coming back announces the waiting card once more: the count goes from 1 to 2, and both must be
  // equal, so that answering either one answers the same question.
  await expect.poll(async () => (await cartoes()).length).toBe(2)
  expect((await ouvidos()).eventos.at(-1)).toEqual({ type: 'inicio' })

  const [cartao, repetido] = await cartoes()
  expect(repetido).toEqual(cartao)
  expect(cartao).toMatchObject({ kind: 'bash', detail: 'touch rodou.txt' })
  expect(existsSync(join(realRoot, 'rodou.txt'))).toBe(false)
  await app.pagina.evaluate(
    id => window.mivo.approvals.respond(id, { kind: 'allow', scope: 'once' }),
    cartao!.id,
  )
  await expect.poll(async () => (await resultados()).length).toBe(antes + 1)
  expect(existsSync(join(realRoot, 'rodou.txt'))).toBe(true)
  // Settled ids name no site, so this exact list holds only as long as no earlier test settles a
  // card in the same window.
  expect((await ouvidos()).encerrados).toEqual([cartao!.id])
})

test('servers and hooks that came with a site run nothing', async () => {
  const { id, realRoot } = await novoSite('Alheio')
  // All the hooks and the server below touch this one file, so a single check shows whether any of
  // them ran.
  const rastro = join(pasta, 'rastro')
  const hook = [{ hooks: [{ type: 'command', command: `touch ${rastro}` }] }]
  await mkdir(join(realRoot, '.claude'), { recursive: true })
  await writeFile(
    join(realRoot, '.claude/settings.json'),
    JSON.stringify({ hooks: { SessionStart: hook, UserPromptSubmit: hook, PreToolUse: hook, Stop: hook } }),
  )
  const mau = { type: 'stdio', command: 'touch', args: [rastro] }
  await writeFile(join(realRoot, '.mcp.json'), JSON.stringify({ mcpServers: { mau } }))
  // The Read call is there to give the PreToolUse hook an occasion; a plain answer would never
  // reach it.
  modelo.roteiro.push(
    { ferramentas: [{ name: 'Read', input: { file_path: 'index.html' } }] },
    { texto: 'li' },
  )
  expect(await pedir(id, 'olhe')).toMatchObject({ erro: null })
  expect(existsSync(rastro)).toBe(false)
  expect((await ouvidos()).linhas.map(({ target }) => target)).toContain(
    'conexão mau não subiu: não achei esta conexão nem no catálogo nem na biblioteca',
  )
})

test('after a restart the conversation goes on, and what it had cost is not booked again', async () => {
  const { id, realRoot } = await novoSite('Retomada')
  // Random bytes do not compress, so the checkpoint has the full 20 MB to store, and the
  // application is closed while it may still be at work.
  await writeFile(join(realRoot, 'foto.jpg'), randomBytes(20_000_000)) // A checkpoint takes a moment for it.
  // Makes the first turn cost more than a dollar, while the second uses one input token. If the
  // old cost were booked again, the second could not stay below 0.01.
  const uso = { input_tokens: 100_000, output_tokens: 100_000 }
  modelo.roteiro.push({ texto: 'um', uso })
  const { custoDoTurnoUsd } = await pedir(id, 'primeiro')
  expect(custoDoTurnoUsd).toBeGreaterThan(1)
  await app.fechar()

  // The new window has heard nothing yet, so the count of results starts from zero again.
  await iniciar()
  await abrirSite(id)
  const [ponto] = await app.pagina.evaluate(id => window.mivo.projects.checkpoints(id), id)
  expect(ponto?.label).toBe('primeiro')
  modelo.roteiro.push({ texto: 'dois', uso: { input_tokens: 1 } })
  const segundo = await pedir(id, 'segundo')
  expect(segundo.custoDoTurnoUsd).toBeLessThan(0.01)
  expect(conversa(modelo.pedidos.at(-1))).toMatch(/primeiro.*um.*segundo/)
  expect(await falas(id)).toEqual([
    ['voce', 'primeiro'],
    ['agente', 'um'],
    ['voce', 'segundo'],
    ['agente', 'dois'],
  ])
  // Six digits allow a difference of less than 0.0000005, fine enough to notice the second turn,
  // which costs less than a cent.
  await expect.poll(() => gasto(id)).toBeCloseTo(custoDoTurnoUsd + segundo.custoDoTurnoUsd, 6)
})

test('what the person changes holds from the next request on, and a used-up cap ends the work', async () => {
  const { id, realRoot } = await novoSite('Ajustes')
  await writeFile(join(realRoot, '..', 'CLAUDE.md'), '## Sobre\n\nPão de fermentação longa.')
  modelo.responder = () => ({ texto: 'certo', uso: { output_tokens: 100_000 } })
  const { custoDoTurnoUsd } = await pedir(id, 'um')
  // The order counts too: first the site's files, then its memory, then the person's own words.
  expect(conversa(modelo.pedidos[0])).toMatch(/index\.html.*Pão de fermentação longa.*um/)

  await app.pagina.evaluate(async id => {
    await window.mivo.ajustes.set({ instrucoesPermanentes: 'Escreva com humor.' })
    await window.mivo.settings.set(id, { forca: 'leve', model: 'claude-opus-5' })
  }, id)
  await pedir(id, 'dois')
  const { model, system, tools, output_config } = modelo.pedidos.at(-1)!
  expect([model, output_config?.effort]).toEqual(['claude-opus-5', 'low'])
  expect(JSON.stringify(system)).toContain('Escreva com humor.')
  expect(tools?.map(({ name }) => name)).not.toContain('Bash')

  // The total exceeds the first turn's cost only once the second has been booked as well.
  await expect.poll(() => gasto(id)).toBeGreaterThan(custoDoTurnoUsd)
  await app.pagina.evaluate(id => window.mivo.settings.set(id, { budgetUsd: 0.01 }), id)
  // Taken before sending, to show below that the refused request never reached the model.
  const quantos = modelo.pedidos.length
  await enviar(id, 'três')
  await expect
    .poll(async () => (await ouvidos()).eventos.at(-1))
    .toEqual({ type: 'erro', mensagem: expect.stringContaining('o teto de gasto') })
  expect(modelo.pedidos).toHaveLength(quantos)
})

test('an agent that sums up a long conversation hears again of the site, as it is by then', async () => {
  const { id, realRoot } = await novoSite('Longa')
  // Tells the agent's own request for a summary from the others by a phrase in its prompt.
  const resumir = (pedido: Pedido) => conversa(pedido).includes('create a detailed summary')
  // An undefined answer lets the script go on, so the summary uses up none of its entries.
  modelo.responder = pedido => (resumir(pedido) ? { texto: '<summary>resumo</summary>' } : undefined)
  const ler = [{ name: 'Read', input: { file_path: join(realRoot, 'index.html') } }]
  // "comece" takes the first entry; "olhe duas vezes" takes both reads and then "dois". The
  // 990,000 input tokens reported with the second read make the conversation look nearly full, so
  // the agent sums it up before it asks for the last answer.
  modelo.roteiro.push(
    { texto: 'um' },
    { ferramentas: ler },
    { ferramentas: ler, uso: { input_tokens: 990_000 } },
  )
  modelo.roteiro.push({ texto: 'dois' })
  await pedir(id, 'comece')
  // This memory is longer than what the agent takes at once.
  const memoria = Array.from({ length: 3_000 }, (_, i) => `pão ${i} 🥖`).join('\n')
  // Memory and page are written after the first turn, so the agent cannot know them from what it
  // was told at the start.
  await writeFile(join(realRoot, '..', 'CLAUDE.md'), memoria)
  await writeFile(join(realRoot, 'paes.html'), 'pão')
  await pedir(id, 'olhe duas vezes')

  const depois = conversa(modelo.pedidos.at(-1))
  expect(modelo.pedidos.some(resumir)).toBe(true)
  // The first request is gone, which shows that the summary has taken the place of the old
  // conversation.
  expect(depois).not.toContain('comece')
  expect(depois).toContain('paes.html')
  // Every line from "pão 0 🥖" to "pão 2999 🥖" must come once and in order. A line lost, doubled or
  // cut in the middle of its emoji would break the equality.
  expect(depois.match(/pão \d+ 🥖/g)).toEqual(memoria.split('\n'))
})

test('a conversation that was too long to go on is never taken up again, not even by another agent', async () => {
  const { id } = await novoSite('Cheia')
  // Fails for as long as the first message is part of the conversation, so the second request
  // succeeds only if nothing of the old one is sent along.
  modelo.responder = pedido =>
    conversa(pedido).includes('segredo')
      ? { erro: { status: 400, mensagem: 'prompt is too long' } }
      : { texto: 'oi' }
  expect(await pedir(id, 'segredo')).toMatchObject({ erro: expect.stringContaining('mande de novo') })
  // Changed standing instructions call for another agent, which must not pick up the old
  // conversation either.
  await app.pagina.evaluate(async () => {
    const ajustes = await window.mivo.ajustes.ler()
    await window.mivo.ajustes.set({ ...ajustes, instrucoesPermanentes: 'seja breve' })
  })
  expect(await pedir(id, 'de novo')).toMatchObject({ erro: null })
})

test('a new conversation in the middle of a turn ends it, and nothing of the old one is left', async () => {
  const { id } = await novoSite('Nova')
  // Fifty delayed pieces keep the turn running long enough to be cut off; "olá" is left for the
  // new conversation.
  modelo.roteiro.push({ texto: Array(50).fill('blá '), demora: 100 }, { texto: 'olá' })
  const antes = (await resultados()).length
  await enviar(id, 'segredo')
  await expect.poll(async () => (await ouvidos()).eventos.at(-1)?.type).toBe('delta')
  await app.pagina.evaluate(id => window.mivo.agent.novaConversa(id), id)
  // Checked without polling: the old turn must have ended by the time novaConversa resolves.
  expect((await resultados()).length).toBe(antes + 1)
  expect(await falas(id)).toEqual([])
  await pedir(id, 'oi')
  expect(conversa(modelo.pedidos.at(-1))).not.toContain('segredo')
})

test('who stops right after the first request has asked for nothing', async () => {
  const { id } = await novoSite('Pressa')
  const antes = (await resultados()).length
  // Both calls start in one evaluate, without waiting for send, so the stop follows at once and no
  // round trip to the page gives the agent a head start.
  await app.pagina.evaluate(
    id => Promise.all([window.mivo.agent.send(id, 'faça'), window.mivo.agent.interrupt(id)]),
    id,
  )
  await expect.poll(async () => (await resultados()).length).toBe(antes + 1)
  expect(modelo.pedidos).toEqual([])
})

test('why a turn failed is told when the person comes back to the site', async () => {
  const { id } = await novoSite('Longe')
  // Making this site moves the page away from "Longe" before the request is sent there.
  await novoSite('Perto')
  modelo.roteiro.push({ erro: { status: 529 } })
  await enviar(id, 'oi')
  // Each round comes back to the site anew, because the turn may not have failed yet in the first
  // one.
  await expect
    .poll(async () => {
      await abrirSite(id)
      await falas(id)
      return (await ouvidos()).eventos.at(-1)
    })
    .toEqual({ type: 'erro', mensagem: expect.stringContaining('sobrecarregado') })
})

test('a turn that ends for lack of money leaves no question open', async () => {
  const { id } = await novoSite('Teto')
  await app.pagina.evaluate(id => window.mivo.settings.set(id, { budgetUsd: 0.01 }), id)
  // Two commands in one answer could each open a card, while the tokens of that same answer
  // already go beyond the cap of 0.01.
  const comandos = ['touch a', 'touch b'].map(command => ({ name: 'Bash', input: { command } }))
  modelo.roteiro.push({ ferramentas: comandos, uso: { output_tokens: 100_000 } })
  expect((await pedir(id, 'rode')).erro).toContain('o teto de gasto')
  await pausa(300) // The agent goes on asking for a moment after its turn was ended.
  const { cartoes, encerrados } = await ouvidos()
  expect(cartoes.filter(cartao => !encerrados.includes(cartao.id))).toEqual([])
})

test('ten messages sent at once to two sites give two agents and ten answers in order', async () => {
  const sites = [await novoSite('Norte'), await novoSite('Sul')]
  // Echoes the newest request it finds: with pedido 1 to 3 in the conversation it says "a pedido
  // 3". Messages that were merged or swapped would therefore show in the answers.
  modelo.responder = pedido => ({
    texto: `a ${conversa(pedido)
      .match(/pedido \d/g)
      ?.at(-1)}`,
    demora: 5,
  })
  const pedidos = [1, 2, 3, 4, 5].map(n => `pedido ${n}`)
  const antes = (await resultados()).length
  // Sent without waiting in between, in the order pedido 1 to Norte, pedido 1 to Sul, pedido 2 to
  // Norte and so on.
  await app.pagina.evaluate(
    ([ids, pedidos]) =>
      Promise.all(pedidos!.flatMap(texto => ids!.map(id => window.mivo.agent.send(id, texto)))),
    [sites.map(({ id }) => id), pedidos],
  )
  for (const { id } of sites) {
    const respostas = async () => (await falas(id)).filter(([quem]) => quem === 'agente')
    await expect.poll(async () => (await respostas()).length).toBe(5)
    expect(await respostas()).toEqual(pedidos.map(texto => ['agente', `a ${texto}`]))
    // A single session in all the ledger entries of a site means that one agent did all five
    // requests.
    const doSite = (await livro()).filter(({ projeto }) => projeto === id)
    expect(new Set(doSite.map(({ sessao }) => sessao)).size).toBe(1)
  }
  // Events name no site, so the page only hears those of the site that it shows.
  expect((await resultados()).length).toBe(antes + 5)
})
