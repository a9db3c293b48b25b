// From a word in Portuguese to a 3D model on this machine, with the line that its licence asks for.
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Aplicacao, abrir, apagar, conectar, criarSite, pastaNova } from './apoio/aplicacao'
import { type Colecoes3D, servirColecoes3D } from './dubles/colecoes3d'

/**
 * Each uid is the index in hexadecimal, filled up with the letter a to 32 characters: 7 gives 31
 * times a and then 7. Within 30 models no two are alike, and none can equal the table's row of b.
 */
const vasos = Array.from({ length: 30 }, (_, i) => ({
  uid: i.toString(16).padStart(32, 'a'),
  nome: `Clay Vase ${i}`,
  cor: '#c8643a',
  autor: 'Ana Lima',
  curtidas: i,
  categorias: ['furniture-home'],
}))
const mesa = { uid: 'b'.repeat(32), nome: 'Round Table', cor: '#555555' }

let pasta: string
let colecoes: Colecoes3D
let app: Aplicacao

beforeAll(async () => {
  pasta = await pastaNova()
  colecoes = await servirColecoes3D({
    sketchfab: [...vasos, mesa],
    abertos: [{ id: 'fluted_vase', nome: 'Fluted Vase', cor: '#8d9a90', baixados: 9 }],
  })
  // Set before the app opens, so that the first visit to the 3D screen already meets a failing
  // answer.
  colecoes.falha = () => 503
  app = await abrir({ pasta, env: { MIVO_HOSTS: colecoes.arquivo } })
  await app.pagina.setViewportSize({ width: 1440, height: 900 })
  await conectar(app)
  await botao(/^3D/).click()
})
afterAll(async () => {
  await app.fechar()
  await colecoes.fechar()
  await apagar(pasta)
})

/**
 * exact applies to plain strings only. Playwright ignores it for a regular expression, so those
 * patterns carry their own anchors.
 */
const botao = (name: string | RegExp) => app.pagina.getByRole('button', { name, exact: true })
const cartoes = () => app.pagina.getByRole('article')
const busca = () => app.pagina.getByRole('searchbox')
const naTela = (texto: string | RegExp) => app.pagina.getByText(texto).first().waitFor()

/** Holds back the answers from these addresses until the returned function is called. */
function segurar(enderecos: RegExp): () => void {
  // The empty function only satisfies the type. A promise runs its callback at once, so soltar
  // already holds the resolver when it is returned.
  let soltar = () => {}
  const solto = new Promise<void>(resolver => {
    soltar = resolver
  })
  // There is one espera for the whole double: a second call of segurar replaces the pattern of the
  // first. For other addresses it gives undefined, and they are answered without delay.
  colecoes.espera = url => (enderecos.test(url) ? solto : undefined)
  return soltar
}

test('without an answer nothing passes for an empty collection, and the search is there to be tried again', async () => {
  await naTela('os acervos não responderam.')
  // With 0 the double answers normally again. Only then may the screen say that the shelf is
  // empty, which it really is for notebooks.
  colecoes.falha = () => 0
  await botao('tentar de novo').click()
  await naTela('nada por aqui')
  await naTela('0 modelos · Mockups › Notebook')
})

test('a shelf shows what both collections have, page by page', async () => {
  await botao(/^Móveis & Casa/).click()
  await botao('Vaso').click()
  // The first page has 25 models: the Fluted Vase from the open collection and 24 of the 30 Clay
  // Vases. The remaining 6 come with "ver mais", which makes 31.
  await naTela('25 modelos · Móveis & Casa › Vaso')
  expect(await cartoes().first().innerText()).toContain('Fluted Vase')
  await botao('ver mais').click()
  await naTela('31 modelos')
  // Counting distinct headings shows that the second page repeats nothing from the first. A plain
  // count of cards would let a duplicate through.
  expect(new Set(await cartoes().getByRole('heading').allInnerTexts()).size).toBe(31)
  expect(await botao('ver mais').count()).toBe(0)
})

test('a word in Portuguese finds what is published in English, whatever an earlier search still answers', async () => {
  const soltar = segurar(/q=table/)
  await busca().fill('mesa')
  // The second search may be typed only once the first is really under way. Otherwise the slow
  // answer that this test is about might never have been asked for.
  await expect.poll(() => colecoes.pedidos.some(({ url }) => url.includes('q=table'))).toBe(true)
  await busca().fill('vasos')
  await naTela('procurando por vase')
  soltar()
  // Once this search is answered, the one before it is as well.
  const mesas = await app.pagina.evaluate(() => mivo.tresd.buscar({ busca: 'mesa', familia: '', sub: '' }))
  expect(mesas.itens.map(({ nome }) => nome)).toEqual(['Round Table'])
  // The table's late answer has arrived by now, yet the screen must still show the first page of
  // vases.
  expect(await cartoes().count()).toBe(25)
})

test('a model is looked at before it is taken, and its credit is copied in one piece', async () => {
  // Sketchfab's viewer is a view of its own, known by this address. The Fluted Vase turns inside
  // the app's page instead, so it is looked for by its role there.
  const visores = async () => (await app.vistas()).filter(vista => vista.url().includes('/embed?autostart=1'))
  await botao('ver Fluted Vase girando').click()
  await app.pagina.getByRole('application', { name: 'Fluted Vase em 3D' }).waitFor()
  await app.pagina.keyboard.press('Escape')
  await botao('ver Clay Vase 7 girando').click()
  await expect.poll(async () => (await visores()).length).toBe(1)
  await botao('copiar o crédito').click()
  await botao('crédito copiado').waitFor()
  await app.pagina.keyboard.press('Escape')
  await expect.poll(visores).toEqual([])
  // The box still holds "vasos" from an earlier test. It is emptied so that the paste gives the
  // credit alone, which lets the app itself show what is on the clipboard.
  await busca().fill('')
  await busca().press('ControlOrMeta+v')
  expect(await busca().inputValue()).toBe(
    `"Clay Vase 7" por Ana Lima (https://sketchfab.com/analima), licença CC Attribution. Modelo em https://sketchfab.com/3d-models/${vasos[7]!.uid}`,
  )
})

test('one collection wants a token first, the other none, and a download goes on while the person is elsewhere', async () => {
  await busca().fill('vaso')
  await botao(/^baixar .* Clay Vase 7$/).click()
  await naTela('falta o token do Sketchfab — cole em Configurações, na aba Conta')
  // The token is stored while the app is running, and the next click has to pick it up without a
  // restart.
  await app.pagina.evaluate(token => mivo.secrets.set('sketchfab.token', token), colecoes.token)

  // Holding back the file's address stops the download halfway, so that "50%" stays on screen long
  // enough to be checked on both visits.
  const soltar = segurar(/amazonaws/)
  await botao(/^baixar .* Clay Vase 7$/).click()
  await botao('baixando 50% Clay Vase 7').waitFor()
  await botao(/^Assets/).click()
  await botao(/^3D/).click()
  await busca().fill('vaso')
  // The 3D screen has been left and opened again. The same progress on the button shows that the
  // download doesn't depend on the screen that started it.
  await botao('baixando 50% Clay Vase 7').waitFor()
  expect(await app.pagina.getByText('necessário token').count()).toBe(0)
  soltar()
  await naTela('Clay Vase 7 baixado — 2 arquivos, com o crédito do autor junto')
  await botao('baixar Fluted Vase').click()
  await naTela('Fluted Vase baixado — 4 arquivos, com o crédito do autor junto')

  await app.pagina.getByRole('tab', { name: 'baixados · 2' }).click()
  // The list must hold just these two. The s flag lets the dot cross line breaks, since the text
  // of one row may be spread over several lines.
  await expect
    .poll(() => app.pagina.locator('main').getByRole('listitem').allInnerTexts())
    .toEqual([expect.stringMatching(/^Clay Vase 7\s.*Sketchfab\s/s), expect.stringMatching(/CC0\s/)])
})

test('what was downloaded goes into a site, and the request for Claude stands in its chat', async () => {
  await criarSite(app, 'Loja')
  await botao('voltar para os sites').click()
  await botao(/^3D/).click()
  await app.pagina.getByRole('tab', { name: 'baixados · 2' }).click()
  await botao('usar num site Clay Vase 7').click()
  await app.pagina.getByRole('dialog').getByRole('button', { name: 'Loja' }).click()
  await app.pagina.getByRole('heading', { name: 'Loja' }).waitFor()
  const [loja] = await app.pagina.evaluate(() => window.mivo.projects.list())
  const pedido = await app.pagina.getByRole('textbox').first().inputValue()
  // Takes the path of the model out of the request in the chat. If the request names no .glb file
  // under public/modelos, exec gives null and the destructuring fails the test.
  const [caminho] = /public\/modelos\/\S+glb/.exec(pedido)!
  const bytes = await readFile(join(loja!.displayPath, caminho))
  // A binary glTF file begins with these four letters, so the model itself lies in the site and
  // not an empty file or an error page.
  expect(bytes.subarray(0, 4).toString()).toBe('glTF')
})
