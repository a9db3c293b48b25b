// After each turn the site is measured as it runs, and the agent sent back to what is provably wrong.
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import {
  type Aplicacao,
  abrir,
  apagar,
  conectar,
  criarSite,
  pastaNova,
  pedir,
  trazerSite,
} from './apoio/aplicacao'
import { Modelo, modeloLocal, type Pedido, type Resposta } from './dubles/modelo'

/**
 * One application serves all the tests here, and they need their order: the second starts by
 * leaving the site that the first one opened, and the third goes on in the site that the second
 * brought in.
 */
let pasta: string
let modelo: Modelo
let app: Aplicacao

beforeAll(async () => {
  pasta = await pastaNova()
  await mkdir(join(pasta, 'cardapio'))
  await writeFile(join(pasta, 'cardapio/index.html'), '<title>Cardápio</title><p>Pão de queijo</p>')
  modelo = await Modelo.subir()
  app = await abrir({ pasta, env: modeloLocal(modelo), respostas: [join(pasta, 'cardapio')] })
  await conectar(app)
})
// Empties the array in place, so `laudos` counts just what the model was asked within one test.
afterEach(() => {
  modelo.pedidos.length = 0
})
afterAll(async () => {
  await app.fechar()
  modelo.fechar()
  await apagar(pasta)
})

/** What the chat says of the reviews. */
const revisoes = () => app.pagina.getByText(/^revisão automática/).allTextContents()
/**
 * Waits until exactly `quantas` lines have been added to those in `antes`, then gives them without
 * their common beginning: "revisão automática: passou" becomes ": passou". The list `antes` has to
 * be taken before the request, or a quick review would already be in it. An empty list fits a chat
 * that has no reviews yet.
 */
const novas = (antes: string[], quantas: number) =>
  expect
    .poll(async () => (await revisoes()).slice(antes.length), { timeout: 20_000 })
    .toHaveLength(quantas)
    .then(async () =>
      (await revisoes()).slice(antes.length).map(linha => linha.replace('revisão automática', '')),
    )

/**
 * The content is turned into JSON, so a search for a phrase works whether it is a plain string or
 * a list of blocks.
 */
const ultimaFala = ({ messages }: Pedido) =>
  JSON.stringify(messages.findLast(({ role }) => role === 'user')?.content)
const laudos = () =>
  modelo.pedidos.map(ultimaFala).filter(fala => fala.includes('A revisão automática reprovou'))

/** The agent answers the person, and does `conserto` when it's sent back. */
function atuar(conserto: () => Promise<void>, resposta: Resposta = { texto: 'feito' }): void {
  // Whose turn it is shows in the last thing said as the user: without the phrase of the review
  // the answer is a bare "pronto" and no file changes. With it, `conserto` is started and
  // `resposta` goes out.
  modelo.responder = pedido => {
    if (!ultimaFala(pedido).includes('A revisão automática')) return { texto: 'pronto' }
    void conserto()
    return resposta
  }
}

test('a new site passes; a broken one goes back to the agent, and twice at most', async () => {
  await criarSite(app, 'Padaria')
  await app.pagina.getByRole('button', { name: 'rodar agora' }).click()
  await app.pagina.locator('.preview-vao[data-coberto]').waitFor()
  // This is the working copy. The test changes it directly, in the place of an agent that would
  // have done so during its turn.
  const pagina = join(app.dados, 'projetos/Padaria/Padaria - Copy/index.html')
  const boa = await readFile(pagina, 'utf8')
  // Puts in two faults at once, an image whose file doesn't exist and a paragraph 900 pixels wide.
  // They are the two that the reviews below name, imagem-quebrada and rolagem-horizontal.
  const quebrar = () =>
    writeFile(
      pagina,
      boa.replace('</main>', '<img src="/forno.jpg" alt="Forno"><p style="width: 900px">Pão</p></main>'),
    )

  // The repair puts the first content back. In this first turn it isn't needed: the page passes,
  // and the agent gets no report.
  atuar(() => writeFile(pagina, boa))
  await pedir(app, 'oi')
  expect(await novas([], 1)).toEqual([': passou'])
  expect(laudos()).toEqual([])

  let antes = await revisoes()
  await quebrar()
  await pedir(app, 'ponha uma foto do forno')
  // The first review finds both faults, its report makes `conserto` restore the page, and the
  // second review passes. That makes two lines in the chat, but just one report.
  expect(await novas(antes, 2)).toEqual([' reprovou 2: imagem-quebrada, rolagem-horizontal', ': passou'])
  expect(laudos()).toEqual([expect.stringMatching(/forno\.jpg.*rola de lado/)])

  antes = await revisoes()
  // Now the repair changes nothing. Two reviews fail and each sends the agent back; after the
  // second attempt the third line says that it stops, instead of a third report.
  atuar(async () => {})
  await quebrar()
  await pedir(app, 'ponha de novo')
  expect(await novas(antes, 3)).toEqual([
    ' reprovou 2: imagem-quebrada, rolagem-horizontal',
    ' reprovou 2: imagem-quebrada, rolagem-horizontal',
    ': parei depois de 2 tentativas — confira o site à mão',
  ])
})

test('a site that nobody runs is looked at too, and a stop ends it all', async () => {
  const { pagina } = app
  const botao = (nome: string) => pagina.getByRole('button', { name: nome }).first()
  await botao('voltar para os sites').click()
  await trazerSite(app, 'Cardápio')
  await pagina.getByRole('heading', { name: 'Cardápio' }).waitFor()

  // A long, slow answer leaves time to press the stop button while the repair is still being
  // written.
  atuar(async () => {}, { texto: Array(200).fill('vou ver '), demora: 50 })
  await pedir(app, 'oi')
  await botao('parar o agente').click() // The agent is stopped while it is still starting.
  // Though the agent was stopped, the site is reviewed once. No report follows, as the count at
  // the end of this test shows.
  expect(await novas([], 1)).toEqual([' reprovou 2: h1-ausente, sem-viewport'])
  const antes = await revisoes()
  await pedir(app, 'oi')
  await pagina.getByText(/vou ver/).waitFor()
  await botao('parar o agente').click()
  // The first line sent the agent back, the stop came in the middle of that repair, and the second
  // line is the review after it. Despite this second failure the agent isn't sent back again.
  expect(await novas(antes, 2)).toEqual([
    ' reprovou 2: h1-ausente, sem-viewport',
    ' reprovou 2: h1-ausente, sem-viewport',
  ])
  // One report for both turns together: the stopped first turn sent none, the second just the one
  // whose repair was cut off.
  expect(laudos()).toHaveLength(1)
  // The views in which the site was reviewed are closed; only the preview is left.
  await expect.poll(async () => (await app.vistas()).length).toBe(1)
  // The button for sending is back, so the application takes the turn as over.
  expect(await botao('enviar').isVisible()).toBe(true)
})

test('a repair that fails isn’t the person’s own request that failed, also when they come back', async () => {
  const { pagina } = app
  // The request of the person gets an answer, though an empty one, and just the repair that
  // follows runs into the error 500.
  modelo.responder = pedido =>
    ultimaFala(pedido).includes('A revisão automática') ? { erro: { status: 500 } } : { texto: '\n' }
  await pedir(app, 'ponha o preço do café')
  const parou = pagina.getByText('o conserto automático parou: o serviço do Claude falhou')
  await parou.waitFor()
  // The field for the message stays empty: the person's own request went through, so it isn't put
  // back to be sent again.
  expect(await pagina.getByRole('textbox', { name: 'mensagem' }).inputValue()).toBe('')

  await pagina.getByRole('button', { name: 'voltar para os sites' }).click()
  // Leaving and coming back makes the chat show again what was kept of it. Both the reason for the
  // stop and the review before it have to be there.
  await pagina.getByText('Cardápio').first().click()
  await parou.waitFor()
  expect(await revisoes()).toContain('revisão automática reprovou 2: h1-ausente, sem-viewport')
})
