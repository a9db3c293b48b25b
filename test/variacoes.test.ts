// The Studio's road from the references to a new site, with the true agent: what it is asked, where its pages go, and what
// becomes of them.
import { mkdir, readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Aplicacao, abrir, apagar, pastaNova } from './apoio/aplicacao'
import { Modelo, modeloLocal, type Resposta } from './dubles/modelo'

/**
 * The list lives in the app's page and not in the test. It is declared here so that the functions
 * run through evaluate can use it with a type.
 */
declare global {
  interface Window {
    linhas: string[]
  }
}

let pasta: string
let modelo: Modelo
let app: Aplicacao
let id: string
let realRoot: string

beforeAll(async () => {
  pasta = await pastaNova()
  modelo = await Modelo.subir()
  await mkdir(join(pasta, 'novo'))
  // These are the answers to the folder dialogs, in order: the first is cancelled, the second
  // picks "novo". Both belong to the two calls of virarSite at the end, so no earlier step may
  // open such a dialog.
  app = await abrir({ pasta, respostas: [null, join(pasta, 'novo')], env: modeloLocal(modelo) })
  id = await app.pagina.evaluate(async () => {
    await window.mivo.secrets.set('anthropic.apiKey', 'chave-de-teste')
    window.linhas = []
    // Listens before the site is made, so that no line of the ledger is missed.
    window.mivo.agent.onLedger(({ target }) => window.linhas.push(target))
    const site = await window.mivo.projects.pickFolder('Padaria', undefined, 'nova')
    await window.mivo.projects.preparar(site!.id)
    return site!.id
  })
  realRoot = join(app.dados, 'projetos/Padaria/Padaria - Copy')
})
afterAll(async () => {
  await app.fechar()
  modelo.fechar()
  await apagar(pasta)
})

/**
 * The agent writes into a folder inside the site, but the finished pages are kept elsewhere: after
 * the run this folder must be gone from the site. The path is put together only when the function
 * is called, because realRoot is set in beforeAll.
 */
const escreve = (nome: string, content: string): Resposta => ({
  ferramentas: [{ name: 'Write', input: { file_path: join(realRoot, 'mivo-estudos', nome), content } }],
})
const estudos = async () =>
  (await app.pagina.evaluate(id => window.mivo.estudio.estudos(id), id)).map(estudo => estudo.id)

/** Answers when the agent has come to its end. */
const desenhar = (pedido: string, refinar: string[] = []) =>
  app.pagina.evaluate(
    async ([id, pedido, refinar]) => {
      // The listener stands before gerar is called, so even a very quick end is noticed. An error
      // ends the wait just as a result does, which lets a failed run show in the checks instead of
      // hanging.
      const fim = new Promise<void>(resolver => {
        const parar = window.mivo.agent.onEvent(evento => {
          if (evento.type !== 'resultado' && evento.type !== 'erro') return
          parar()
          resolver()
        })
      })
      const resposta = await window.mivo.estudio.gerar(id, pedido, 2, refinar)
      await fim
      return resposta
    },
    [id, pedido, refinar] as const,
  )

test('a person chooses among designs that follow what they like', async () => {
  const figura = sharp({ create: { width: 1600, height: 900, channels: 3, background: '#c33' } })
  const dados = (await figura.png().toBuffer()).toString('base64')
  for (const nome of ['azulejo.png', 'cardápio.png'])
    await app.pagina.evaluate(([id, nome, dados]) => window.mivo.estudio.adicionar(id, nome, dados), [
      id,
      nome,
      dados,
    ] as const)
  expect(await estudos()).toEqual([])

  let noMeio: Promise<string[]> | undefined
  // Called when a request reaches the model. Giving undefined leaves the answer to the queued
  // script, so this hook only watches.
  modelo.responder = () => {
    // When the second answer is asked for, one of two pages is there.
    if (modelo.pedidos.length === 2) noMeio = estudos()
    return undefined
  }
  modelo.roteiro.push(
    escreve('1.html', '<title>Mesa de domingo</title>'),
    escreve('2.html', '<title>Antes do sol</title>'),
    { texto: 'Duas prontas.' },
  )
  // The spaces and the line break around the request are there to be trimmed: the prompt and the
  // chat must both show "a home da padaria" alone.
  expect(await desenhar('  a home da padaria\n')).toEqual({ ok: true, referencias: 2 })
  // The content of a message is either plain text or a list of blocks. A plain text gives no
  // blocks here, so the checks below fail with a clear message.
  const conteudo = modelo.pedidos[0]!.messages.findLast(({ role }) => role === 'user')!.content
  const blocos = typeof conteudo === 'string' ? [] : conteudo
  const textos = blocos.flatMap(({ text }) => (typeof text === 'string' ? text : []))
  expect(textos.find(texto => texto.includes('ESTÚDIO'))).toContain(
    'O que a pessoa pediu:\na home da padaria\n\n',
  )
  // Both pictures were added as PNG and are named as WebP here, and "cardápio" has lost its
  // accent.
  expect(textos.filter(texto => texto.startsWith('[referência'))).toEqual([
    expect.stringContaining(': azulejo.webp. É MATERIAL'),
    expect.stringContaining(': cardapio.webp. É MATERIAL'),
  ])
  expect(blocos.filter(({ type }) => type === 'image')).toHaveLength(2)
  // The first page was already written at that moment, yet the list was empty: pages show only
  // when the whole run is over.
  expect(await noMeio).toEqual([])
  expect(await estudos()).toEqual(['1.html', '2.html'])
  const conversa = await app.pagina.evaluate(id => window.mivo.agent.historico(id), id)
  // The chat keeps what the person typed, not the long instructions that went to the agent with
  // it.
  expect(conversa.map(({ texto }) => texto)).toEqual(['a home da padaria', 'Duas prontas.'])
  expect(await readdir(realRoot)).not.toContain('mivo-estudos')

  // The page that the agent is to refine lies where it can read it.
  modelo.responder = () => undefined
  const ler = { name: 'Read', input: { file_path: join(realRoot, 'mivo-estudos/refinar/2.html') } }
  modelo.roteiro.push(
    { ferramentas: [ler] },
    escreve('1.html', '<title>Antes do sol</title><h1>O forno já está aceso</h1>'),
    {
      texto: 'Pronto.',
    },
  )
  // Emptied so that the indexes count from this run: request 0 gets the Read call as its answer,
  // and request 1 brings back what was read.
  modelo.pedidos.length = 0
  await desenhar('um forno aceso', ['2.html'])
  const lido = modelo.pedidos[1]?.messages.findLast(({ role }) => role === 'user')
  expect(JSON.stringify(lido)).toContain('<title>Antes do sol</title>')
  // The agent wrote "1.html" again. The earlier page of that name is kept and the new one becomes
  // "1-2.html".
  expect(await estudos()).toEqual(['1-2.html', '1.html', '2.html'])

  // The calls share the site and run one after the other, because the list and the checkpoints at
  // the end are to show what all of them left behind.
  const feito = await app.pagina.evaluate(async id => {
    const { estudio, projects, paginas } = window.mivo
    const posto = await estudio.aplicar(id, '1-2.html')
    const nova = await estudio.aplicar(id, '2.html', 'Página Inicial')
    // Nothing in "???" can stand in an address, so it is refused, and the list of pages below
    // shows no trace of it. "Página Inicial", on the other hand, becomes pagina-inicial.html.
    const semNome = await estudio.aplicar(id, '2.html', '???')
    const modelo = await estudio.salvarModelo(id, '1.html', 'Domingo')
    const doModelo = await estudio.usarModelo(id, 'domingo.html', 'domingo')
    // The same call twice: the first meets the cancelled dialog and must leave the name "Mesa"
    // free for the second.
    const cancelado = await estudio.virarSite(id, '1.html', 'Mesa')
    const site = await estudio.virarSite(id, '1.html', 'Mesa')
    const pontos = (await projects.checkpoints(id)).map(({ label }) => label)
    const lista = (await paginas.listar(id)).map(({ rel }) => rel)
    return { posto, nova, semNome, modelo, doModelo, cancelado, site, pontos, lista }
  }, id)
  expect(feito).toMatchObject({
    posto: { ok: true, pagina: 'index.html' },
    nova: { ok: true, pagina: 'pagina-inicial.html' },
    semNome: { ok: false, motivo: 'esse nome não vira endereço' },
    modelo: { ok: true, id: 'domingo.html' },
    doModelo: { ok: true, pagina: 'domingo.html' },
    cancelado: { ok: false, motivo: 'cancelado' },
    site: { ok: true, projeto: { name: 'Mesa', tipo: 'estatico' } },
  })
  // The page keeps the title that search engines know it by.
  expect(await readFile(join(realRoot, 'index.html'), 'utf8')).toBe(
    '<title>Padaria</title><h1>O forno já está aceso</h1>',
  )
  expect(feito.lista).toEqual(['index.html', 'domingo.html', 'pagina-inicial.html'])
  // Other checkpoints may exist as well, so these two only have to be among them. The labels use
  // the titles of the pages, not their file names.
  expect(feito.pontos).toEqual(
    expect.arrayContaining([
      'estúdio: Antes do sol em index.html',
      'modelo do estúdio: Mesa de domingo em domingo.html',
    ]),
  )
  // A chosen variation is no turn of the agent's, so no review sends it back.
  const linhas = await app.pagina.evaluate(() => window.linhas)
  expect(linhas).toContain('index.html (variação “Antes do sol” do Estúdio)')
  expect(linhas.join()).not.toContain('revisão automática')
  // The new site is made from "1.html", the untouched page of the first run, and not from the
  // refined one.
  const novo = join(app.dados, 'projetos/Mesa/Mesa - Copy/index.html')
  expect(await readFile(novo, 'utf8')).toContain('Mesa de domingo')
})
