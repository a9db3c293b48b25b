// The site beside the conversation, as the person sees it: its native view has to fill the frame that the page keeps for it.
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import {
  type Aplicacao,
  abrir,
  apagar,
  conectar,
  nomesRepetidos,
  pastaNova,
  pedir,
  sobOsAvisos,
} from './apoio/aplicacao'
import { corDe } from './apoio/cor'
import { Modelo, modeloLocal } from './dubles/modelo'

/**
 * A page is told by its background alone, so a single pixel says which one is showing.
 */
const INICIO = '#204060'
const CONTATO = '#604020'
/**
 * The link covers the middle 40 per cent of the first page in both directions. A click in the
 * centre hits it, while the corners keep the plain background that the tests read.
 */
const PAGINAS = {
  'index.html': `<body style="background: ${INICIO}"><a href="contato.html" style="position: fixed; inset: 30%">contato</a>`,
  'contato.html': `<body style="background: ${CONTATO}"><section></section>`,
}

let pasta: string
let modelo: Modelo
let app: Aplicacao

beforeAll(async () => {
  pasta = await pastaNova()
  const site = join(pasta, 'site')
  await mkdir(site)
  for (const [nome, texto] of Object.entries(PAGINAS)) await writeFile(join(site, nome), texto)
  modelo = await Modelo.subir()
  // The answer whenever a test has put none of its own into `roteiro`.
  modelo.responder = () => ({ texto: 'pronto' })
  app = await abrir({ pasta, respostas: [site], env: modeloLocal(modelo) })
  await conectar(app)
  await app.pagina.getByRole('button', { name: /^abrir site pasta de deploy/ }).click()
  await app.pagina.keyboard.type('Padaria')
  await app.pagina.keyboard.press('Enter')
  await app.pagina.getByRole('heading', { name: 'Padaria' }).waitFor()
})
afterAll(async () => {
  await app.fechar()
  modelo.fechar()
  await apagar(pasta)
})

const botao = (nome: string) => app.pagina.getByRole('button', { name: nome, exact: true })
const abrirSite = () => app.pagina.getByRole('button', { name: /^Padaria.*abrir/ }).click()
/**
 * One pixel of the window, in the same coordinates that `moldura` gives.
 */
const corEm = async (x: number, y: number) =>
  corDe(await app.pagina.screenshot({ clip: { x, y, width: 1, height: 1 } }))
/**
 * Measured at each call, since the width, the divider and the panels move the frame.
 */
const moldura = async () => (await app.pagina.locator('.preview-moldura').boundingBox())!

/** The colours just inside the frame at two corners, and whether the site is seen outside of it. */
async function visto(): Promise<unknown> {
  // The last pixel inside is at x + width - 1: a frame at 100 that is 375 wide is read at 100 and
  // 474, and outside of it at 98 and 475. The upper left and the lower right corner together show
  // a view that is shifted as well as one of the wrong size.
  const { x, y, width, height } = await moldura()
  const [dentro, fora] = [
    [await corEm(x, y), await corEm(x + width - 1, y + height - 1)],
    [await corEm(x - 2, y), await corEm(x + width + 1, y + height - 1)],
  ]
  // True at the end means that a colour from inside was also found beside the frame, so the view
  // sticks out.
  return [...dentro, fora.some(cor => dentro.includes(cor))]
}
/**
 * Asked again until it holds, because the view follows the frame with some delay.
 */
const verSite = (cor: string) => expect.poll(visto).toEqual([cor, cor, false])

test('the site fills its frame at each width and beside a moved divider, and makes way for a wide panel', async () => {
  await botao('rodar agora').click()
  await verSite(INICIO)
  const divisor = app.pagina.getByRole('separator')
  for (const largura of [375, 768]) {
    await app.pagina.getByRole('radio', { name: `${largura}` }).check()
    // The frame has to have exactly the chosen width, and only then does filling it mean anything.
    expect((await moldura()).width).toBe(largura)
    await verSite(INICIO)
    await divisor.press('ArrowRight')
    await verSite(INICIO)
  }
  await app.pagina.getByRole('radio', { name: 'cheio' }).check()
  // As far as the divider goes, with the site at its full width.
  await divisor.press('End')
  await verSite(INICIO)

  await botao('conexões').click()
  const { x, y } = await moldura()
  // A point well inside the frame: the site must not lie over the panel, and it has to return when
  // the panel closes.
  await expect.poll(() => corEm(x + 9, y + 99)).not.toBe(INICIO)
  await app.pagina.keyboard.press('Escape')
  await verSite(INICIO)
})

test('a link that is followed in the site moves the mark in the page rail', async () => {
  const { x, y, width, height } = await moldura()
  // The centre of the frame lies on the link. The click goes through the window, so the site's own
  // view has to receive it.
  await app.pagina.mouse.click(x + width / 2, y + height / 2)
  await verSite(CONTATO)
  const aberta = app.pagina.getByRole('list', { name: 'páginas do site' }).locator('[aria-current]')
  // The second page in the rail is contato.html.
  await expect.poll(() => aberta.innerText()).toBe('2')
})

test('after a click with the inspector the person goes on writing about that element', async () => {
  await botao('inspecionar').click()
  // Another button is pressed in between, and the inspector still has to take the click that
  // follows.
  await botao('skills').click()
  const { x, y } = await moldura()
  await app.pagina.mouse.click(x + 99, y + 99)
  const caixa = app.pagina.getByRole('textbox', { name: 'mensagem' })
  // The only section on this page is empty and has no height, so the click lands on the body
  // itself.
  await expect.poll(() => caixa.inputValue()).toBe('sobre este elemento (html > body):\n')
  // Nothing is clicked before typing: the focus has to come over from the site by itself, with the
  // cursor after the line already there.
  await app.pagina.keyboard.type('azul')
  expect(await caixa.inputValue()).toBe('sobre este elemento (html > body):\nazul')
  await caixa.fill('')
})

test('beside the running site, a notice hides nothing but the site’s name, and each button has a name of its own', async () => {
  // Twenty pieces with a delay keep the agent at work while the names of the buttons are compared.
  modelo.roteiro.push({ texto: Array(20).fill('mais '), demora: 100 })
  await pedir(app, 'mais bolo')
  await botao('parar o agente').waitFor()
  expect(await nomesRepetidos(app)).toEqual([])
  await botao('Sonnet 5').click()
  // The choice is what brings up the notice, under which nothing may be hidden.
  await app.pagina.getByRole('menuitemradio', { name: /^Sonnet 5/ }).click()
  await app.pagina.getByText('modelo agora é Sonnet 5').waitFor()
  await expect.poll(() => sobOsAvisos(app)).toEqual([])
  // The turn has to be over before the next test starts another.
  await botao('enviar').waitFor()
})

test('whoever writes to the agent in the edit mode sees the conversation again', async () => {
  await botao('editar').click()
  await botao('sair').waitFor()
  await pedir(app, 'mais pão')
  await app.pagina.getByRole('log').getByText('mais pão').waitFor()
  await botao('enviar').waitFor()
})

test('what the agent changed in a site of plain files is seen once it has finished', async () => {
  const pagina = join(app.dados, 'projetos/Padaria/Padaria - Copy/contato.html')
  // Written straight to the disk in place of an edit by the agent, whose answer here is only text.
  // The open page turns to the other colour once the turn has ended, and from now on both pages
  // have the same background.
  await writeFile(pagina, `<body style="background: ${INICIO}">`)
  await pedir(app, 'outra cor')
  await verSite(INICIO)
})

test('a start that ends after the person has left shows nothing until they are back, and a refused port says why', async () => {
  // Taken now, because the frame is gone once the person is back among the sites.
  const { x, y } = await moldura()
  await botao('parar o site').click()
  await botao('rodar agora').click()
  await botao('voltar para os sites').click()
  const inicio = async () => (await app.vistas()).some(vista => /:\d+\/$/.test(vista.url()))
  // An address that ends in a port and a slash shows that the start has gone through, although
  // nobody is looking at the site.
  await expect.poll(inicio).toBe(true)
  // A fixed wait, because something is to stay away: a poll would be content with the first look,
  // before a late view could appear.
  await app.pagina.waitForTimeout(300)
  expect([INICIO, CONTATO]).not.toContain(await corEm(x + 9, y + 9))

  await abrirSite()
  await verSite(INICIO)
  await botao('parar o site').click()
  await app.pagina.getByRole('spinbutton', { name: 'porta' }).fill('80')
  await app.pagina.keyboard.press('Enter')
  await app.pagina.getByText('a porta vai de 1024 a 65535').waitFor()
  await expect.poll(() => sobOsAvisos(app)).toEqual([])
  // The site stays stopped, as the refused port has started nothing.
  await botao('rodar').waitFor()
})

test('from inside the site, the application’s keys lead out of it', async () => {
  // Takes out the 80 that the test before left in the field, which would be refused again.
  await app.pagina.getByRole('spinbutton', { name: 'porta' }).fill('')
  await botao('rodar agora').click()
  await verSite(INICIO)
  const { x, y } = await moldura()
  // Gives the keyboard to the site's own view, so that the shortcut below is pressed there and not
  // in the application's page.
  await app.pagina.mouse.click(x + 9, y + 9)
  await app.pagina.keyboard.press('Control+,')
  const titulo = app.pagina.getByRole('heading', { name: 'Configurações' })
  // The heading has the focus itself, so the keyboard has truly left the site and not only the
  // picture changed.
  await expect.poll(() => titulo.evaluate(titulo => titulo === document.activeElement)).toBe(true)
})
