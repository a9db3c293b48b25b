/*
 * Drives the real application through its page, from the list of sites to the pages, dev server,
 * panels and divider of an open site. One data folder and one application at a time serve the
 * tests in turn, so names, files and widths left by one are still there for the next. Two sites
 * are made up front; each test starts on the list, opens a site and must end inside it, because
 * the hook after it clicks the way back.
 */
import { mkdir, rename, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { type Aplicacao, abrir, apagar, conectar, criarSite, pastaNova } from './apoio/aplicacao'
import { KEYRING } from './dubles/desktop'

let pasta: string
/**
 * Replaced when the divider test restarts the application, so the helpers read it at call time
 * instead of keeping a locator of a closed page.
 */
let app: Aplicacao

const iniciar = async () => {
  app = await abrir({ pasta, programas: { 'secret-tool': KEYRING } })
}
const projeto = (nome: string) => join(app.dados, 'projetos', nome)

beforeAll(async () => {
  pasta = await pastaNova()
  await iniciar()
  await conectar(app)
  await criarSite(app, 'Padaria')
  // Together with the page the site already has, these make three; contato.html comes third in the
  // rail.
  for (const pagina of ['cardapio', 'contato'])
    await writeFile(join(projeto('Padaria'), `Padaria - Copy/${pagina}.html`), `<h1>${pagina}</h1>`)
  await botao('voltar para os sites').click()
  await criarSite(app, 'Floricultura')
  await botao('voltar para os sites').click()
})
afterEach(() => botao('voltar para os sites').click())
afterAll(async () => {
  await app.fechar()
  await apagar(pasta)
})

/**
 * Playwright ignores `exact` for a regular expression: 'subindo' must be the whole name, while
 * /^subindo o servidor/ accepts whatever follows.
 */
const botao = (nome: string | RegExp) => app.pagina.getByRole('button', { name: nome, exact: true })
/**
 * The name goes into the pattern unescaped, so it must hold no regular expression characters.
 */
const abrirSite = (nome: string) =>
  app.pagina.getByRole('button', { name: new RegExp(`^${nome}.*abrir`) }).click()
const focado = () => app.pagina.evaluate(() => document.activeElement?.getAttribute('aria-label'))

test('a site whose folder has gone says so, and opens once the folder is back', async () => {
  await rename(projeto('Floricultura'), projeto('Mudou'))
  await abrirSite('Floricultura')
  await app.pagina
    .getByRole('main')
    .getByText('não consegui preparar a cópia de trabalho deste site')
    .waitFor()

  await rename(projeto('Mudou'), projeto('Floricultura'))
  // No click comes first: Enter reaches whatever holds the focus after the failure, and that has
  // to open the site again.
  await app.pagina.keyboard.press('Enter')
  await app.pagina.getByRole('heading', { name: 'Floricultura' }).waitFor()
  expect(await focado()).toBe('mensagem para o agente')
})

test('the pages of a site are shown and named from the rail', async () => {
  await abrirSite('Padaria')
  const paginas = app.pagina.getByRole('list', { name: 'páginas do site' }).getByRole('button')
  await expect.poll(() => paginas.allInnerTexts()).toEqual(['1', '2', '3'])
  // `and` keeps the button that is also marked as current; two marked buttons would make innerText
  // throw.
  const aberta = () => paginas.and(app.pagina.locator('[aria-current]')).innerText()
  expect(await aberta()).toBe('1')

  await paginas.nth(2).dblclick()
  await app.pagina.keyboard.type('fale conosco')
  await app.pagina.keyboard.press('Enter')
  // The initials of the new name now stand above the number: "fale conosco" gives FC over 3.
  await expect.poll(() => paginas.allInnerTexts()).toEqual(['1', '2', 'FC\n3'])
  expect(await aberta()).toBe('FC\n3')
  expect(await focado()).toBe('página 3 — fale conosco (contato.html)')

  // F2 acts on the focused page button, so this relies on Enter having given the focus back.
  // Escape must drop the typed name.
  await app.pagina.keyboard.press('F2')
  await app.pagina.keyboard.type('outro nome')
  await app.pagina.keyboard.press('Escape')
  expect(await focado()).toBe('página 3 — fale conosco (contato.html)')
})

test('who comes back finds a site still starting, and a server that ends opens the output, which tells why', async () => {
  const realRoot = join(projeto('Floricultura'), 'Floricultura - Copy')
  const esperar = `setInterval(() => fs.existsSync('sem-agua') && process.exit(), 50)`
  // Once the file sem-agua exists, node exits with code 0 within about 50 ms, so `&&` goes on to
  // print the message and end with code 3.
  const dev = `node -e "${esperar}" && echo acabou a água && exit 3`
  const pacote = { scripts: { dev }, devDependencies: { vite: '*' } }
  await writeFile(join(realRoot, 'package.json'), JSON.stringify(pacote))
  await mkdir(join(realRoot, 'node_modules'))
  await abrirSite('Floricultura')
  await botao('rodar agora').click()
  await botao(/^subindo o servidor/).waitFor()
  await botao('voltar para os sites').click()
  await abrirSite('Floricultura')
  await botao(/^subindo o servidor/).waitFor()
  expect(await botao('subindo').isDisabled()).toBe(true)
  await writeFile(join(realRoot, 'sem-agua'), '')
  await app.pagina.getByRole('region', { name: 'saída' }).getByText('acabou a água').waitFor()
  // Nothing here clicked this button, so the output has opened by itself.
  expect(await botao(/^não subiu/).getAttribute('aria-expanded')).toBe('true')
  await botao('rodar agora').waitFor()
})

test('a site whose server never answers says so, and can be run again once it is mended', async () => {
  const realRoot = join(projeto('Floricultura'), 'Floricultura - Copy')
  // The text becomes the body of the request handler. A body that never ends the response accepts
  // the connection and leaves the page waiting.
  const servir = (resposta: string) =>
    writeFile(
      join(realRoot, 'servidor.cjs'),
      `const porta = process.argv[process.argv.indexOf('--port') + 1]
       require('node:http').createServer((_, resposta) => { ${resposta} }).listen(porta, '127.0.0.1')`,
    )
  const pacote = { scripts: { dev: 'node servidor.cjs' }, devDependencies: { vite: '*' } }
  await writeFile(join(realRoot, 'package.json'), JSON.stringify(pacote))
  await servir('')
  await abrirSite('Floricultura')
  // Installed before the run starts, so that the page's timers are set on this clock and 20
  // seconds can pass at once. The server process keeps real time.
  await app.pagina.clock.install()
  await botao('rodar agora').click()
  await botao('parar o site').waitFor()
  expect(await botao('subindo').isDisabled()).toBe(true)
  await app.pagina.clock.fastForward(20_000)
  await app.pagina.getByText(/a página não abriu/).waitFor()

  await servir("resposta.setHeader('content-type', 'text/html').end('<h1>Flores</h1>')")
  await botao('rodar agora').click()
  await app.pagina.locator('.preview-vao[data-coberto]').waitFor()
})

test('panels take turns, and Escape gives the focus back to the button', async () => {
  await abrirSite('Padaria')
  const painel = app.pagina.getByRole('dialog')
  await botao('histórico').click()
  await painel.and(app.pagina.getByLabel('histórico')).waitFor()
  await botao('biblioteca').click()
  await painel.and(app.pagina.getByLabel('biblioteca')).waitFor()
  await app.pagina.keyboard.press('Escape')
  // The locator matches any dialog, so this also proves that opening biblioteca closed histórico.
  await painel.waitFor({ state: 'detached' })
  expect(await focado()).toBe('biblioteca')

  // Kept as functions because each must act on a freshly opened panel: a second click on its
  // button, then a click outside it.
  const fechamentos = [() => botao('biblioteca').click(), () => app.pagina.mouse.click(5, 5)]
  for (const fechar of fechamentos) {
    await botao('biblioteca').click()
    await painel.waitFor()
    await fechar()
    await painel.waitFor({ state: 'detached' })
  }
})

test('the divider follows pointer and keyboard, and every site keeps its place', async () => {
  const divisor = () => app.pagina.getByRole('separator', { name: 'largura da coluna do chat' })
  const largura = async () => (await app.pagina.locator('.chat').boundingBox())!.width
  await abrirSite('Padaria')
  await divisor().hover()
  await app.pagina.mouse.down()
  await app.pagina.mouse.move(0, 300)
  // The pointer is at the window's left edge, yet the column stops at its minimum of 320.
  expect(await largura()).toBe(320)
  await app.pagina.mouse.move(600, 300, { steps: 3 })
  await app.pagina.mouse.up()
  const solta = await largura()
  // The column starts about 56 pixels in, so a pointer at 600 gives 600 - 56 = 544; the tolerance
  // allows for where the divider was grabbed.
  expect(Math.abs(solta - 544)).toBeLessThan(5)
  await divisor().press('ArrowRight')
  expect(await largura()).toBe(solta + 16)

  await app.fechar()
  await iniciar()
  // The width was set in Padaria. Finding it in the other site after a restart on the same folder
  // shows that it is stored and shared between sites.
  await abrirSite('Floricultura')
  await expect.poll(largura).toBe(solta + 16)
  await divisor().dblclick()
  expect(await largura()).toBe(420)
})
