// The site as its first visitor meets it: made by the scaffold, untouched, in a real browser.
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Browser, Page, Route } from 'playwright-core'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { abrirNavegador } from '../../../test/apoio/navegador'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { auditar } from '../qualidade/auditorias'
import { normalizar, SCRIPT_QUALIDADE } from '../qualidade/medidas'
import { scaffoldProject } from './scaffold'

/** Pages have a local address in the preview, too. */
const EM_CASA = 'http://localhost'
/**
 * Each page opens at this size; tests that need another one resize it, before opening the site
 * when the first layout matters.
 */
const COMPUTADOR = { width: 1280, height: 900 }
const CELULAR = { width: 375, height: 812 }

/**
 * One browser serves the whole run, as starting it is slow. The folder and the page are replaced
 * before each test, so neither files nor routes pass from one test to the next.
 */
let navegador: Browser
let raiz: string
let pagina: Page

beforeAll(async () => {
  navegador = await abrirNavegador()
})
afterAll(() => navegador.close())

beforeEach(async () => {
  raiz = await pastaDoTeste()
  pagina = await navegador.newPage({ viewport: COMPUTADOR })
})
afterEach(async () => {
  await pagina.close()
})

/** Files of "public" are served at the root, as the site's own server does. */
async function servir(rota: Route) {
  // Only the path counts, so any host given to `abrir` is served from the same folder. "/" becomes
  // index.html and "/src/style.css" is read from "src", while "/favicon.svg" comes from
  // "public/favicon.svg".
  const caminho = new URL(rota.request().url()).pathname
  const pasta = /^\/(src\/|$)/.test(caminho) ? '' : 'public'
  await rota.fulfill({ path: join(raiz, pasta, caminho === '/' ? 'index.html' : caminho) })
}

/**
 * The files must exist and the route must be set before `goto`, as `servir` reads from the disk at
 * each request. The scaffold skips files that it finds, so a test may prepare its own index.html
 * first and then call this. `onde` changes the host name, by which form.js decides whether to show
 * a form without an endpoint.
 */
async function abrir(nome: string, onde = EM_CASA) {
  await scaffoldProject(raiz, nome)
  await pagina.route(`${onde}/**`, servir)
  await pagina.goto(onde)
}

/**
 * Measures at the present width first, then at the phone's, and nests the second reading as
 * `movel`. The page is left at the phone's size. If `normalizar` answers nothing, that value is
 * passed on, so `toEqual([])` fails instead of taking an unread page for a good one.
 */
async function revisar() {
  const medidas: object = await pagina.evaluate(SCRIPT_QUALIDADE)
  await pagina.setViewportSize(CELULAR)
  const lidas = normalizar({ ...medidas, movel: await pagina.evaluate(SCRIPT_QUALIDADE) })
  return lidas && auditar(lidas)
}

test.each(['Lia', 'Clínica Odontológica Doutora Maria Aparecida dos Santos'])(
  'our own review finds nothing to say about the site of %s',
  async nome => {
    await abrir(nome)
    expect(await revisar()).toEqual([])
  },
)

test('nor about the plainest additions to it', async () => {
  await abrir('Padaria')
  // The additions are made in the open page and not in the file, so a reload would lose them. The
  // parser closes the first `<li>` by itself when it meets the second.
  await pagina.evaluate(() => {
    document.querySelector('.cartao')!.insertAdjacentHTML('beforeend', '<a href="#equipe">Saiba mais</a>')
    document.querySelector('main')!.insertAdjacentHTML(
      'afterend',
      `<footer><div class="env">
        <p><a href="tel:+554333330000">(43) 3333-0000</a></p>
        <ul><li><a href="#servicos">Serviços</a><li><a href="#equipe">Equipe</a></ul>
      </div></footer>`,
    )
  })
  expect(await revisar()).toEqual([])
})

// The n-th entry describes the grid with n cards, and the numbers are cards per row: at 1440 px
// five cards stand as "3+2", while at 768 px each of the five has a row to itself.
test.each([
  [1440, ['1', '2', '3', '2+2', '3+2', '3+3', '3+2+2', '4+4']],
  [768, ['1', '2', '1+1+1', '2+2', '1+1+1+1+1', '2+2+2', '1+1+1+1+1+1+1', '2+2+2+2']],
])('cards are copied and removed by hand, and none is left over at %i px', async (width, esperadas) => {
  await pagina.setViewportSize({ width, height: 900 })
  await abrir('Padaria')
  const linhas = await pagina.evaluate(() => {
    const grade = document.querySelector('#servicos .grade')!
    const cartao = grade.firstElementChild!
    // Taken while the grid still has its cards; every later row is measured against this edge.
    const fim = Math.round(grade.getBoundingClientRect().right)
    grade.replaceChildren()
    return Array.from({ length: 8 }, () => {
      // `cartao` left the page with `replaceChildren` but still works as the mould. Each round
      // adds one clone, so the eight strings follow one grid as it grows.
      grade.append(cartao.cloneNode(true))
      const caixas = Array.from(grade.children, um => um.getBoundingClientRect())
      // Cards with the same top form a row. The set keeps the order of first appearance, so rows
      // come out from top to bottom.
      const alturas = [...new Set(caixas.map(({ top }) => top))]
      return alturas
        .map(altura => caixas.filter(({ top }) => top === altura))
        .map(linha => (Math.round(linha.at(-1)!.right) === fim ? linha.length : 'um buraco'))
        .join('+')
    })
  })
  expect(linhas).toEqual(esperadas)
})

test('who has no photograph is shown by the letter of their name, whoever stood there before', async () => {
  await scaffoldProject(raiz, 'Padaria')
  const arquivo = join(raiz, 'index.html')
  const html = await readFile(arquivo, 'utf8')
  const [ana = ''] = /<figure.+?<\/figure>/s.exec(html) ?? []
  const nova = ana.replace(' data-inicial="A"', '').replace('Ana', '<mark>[nome]</mark>')
  // Ana's figure is followed by two copies. The one for Élis keeps all the other markup of Ana's,
  // and the third has no `data-inicial` and a name still to be filled in. Expecting "É" and "n"
  // shows that the letter follows the name and not what was copied.
  await writeFile(arquivo, html.replace(ana, ana + ana.replace('Ana', 'Élis') + nova))
  await abrir('Padaria')
  const letras = await pagina.evaluate(async () => {
    const retratos = [...document.querySelectorAll('.retrato')]
    retratos.at(-1)!.querySelector('figcaption')!.firstChild!.replaceWith('Davi')
    // Gives up one turn, so that callbacks queued by the change of name, as those of a
    // MutationObserver are, run before the styles are read.
    await Promise.resolve()
    return retratos.map(um => getComputedStyle(um, '::before').content)
  })
  expect(letras).toEqual(['"A"', '"É"', '"n"', '"B"', '"D"'])
})

// The second name would end a script block, close an attribute, and be expanded by a replacement
// that reads `$&` or fills fields twice. The third begins with several code points that are seen
// as one character.
test.each([
  ['Café & Cia', 'C'],
  ['</script><b>"D\'Ávila" \\ $& {{inicial}}', '<'],
  ['👩‍🍳 da Lu', '👩‍🍳'],
  ['élan', 'É'],
])('the name %s arrives whole wherever it is written', async (nome, letra) => {
  await abrir(nome)
  const lido = await pagina.evaluate(async () => {
    const icone = await (await fetch('/favicon.svg')).text()
    const dados = document.querySelector('script[type="application/ld+json"]')!
    // Each place has its own escaping, so the values are read back through the parser that undoes
    // it: HTML for text and attributes, JSON for the data block, XML for the icon.
    return {
      nomes: [
        document.title,
        document.querySelector('h1')!.textContent,
        document.querySelector('.topo-logo')!.textContent,
        document.querySelector<HTMLMetaElement>('[property="og:title"]')!.content,
        JSON.parse(dados.textContent!).name,
      ],
      letra: new DOMParser().parseFromString(icone, 'image/svg+xml').querySelector('svg > text')?.textContent,
    }
  })
  expect(lido).toEqual({ nomes: Array(5).fill(nome), letra })
  expect(JSON.parse(await readFile(join(raiz, 'package.json'), 'utf8')).name).toMatch(/^[a-z0-9-]+$/)
})

test('nothing waits for the visitor to scroll before it can be read', async () => {
  await abrir('Padaria')
  // Opacity is computed as a string from "0" to "1", so comparing strings works: "0.5" < "1" holds
  // and "1" < "1" doesn't. It is polled because an entrance may still be running, and nothing here
  // scrolls.
  const apagados = () =>
    pagina.evaluate(
      () => [...document.querySelectorAll('main *')].filter(e => getComputedStyle(e).opacity < '1').length,
    )
  await expect.poll(apagados).toBe(0)
})

test('the panel of the menu gives way to the section that was chosen', async () => {
  await pagina.setViewportSize(CELULAR)
  await abrir('Padaria')
  const painel = pagina.getByRole('navigation')
  expect(await painel.isVisible()).toBe(false)
  await pagina.getByText('menu').click()
  await painel.getByText('Equipe').click()
  expect(await painel.isVisible()).toBe(false)
  const titulo = pagina.getByRole('heading', { name: 'Quem atende' })
  // The scroll may take a while, so the position is polled until the heading lies in the upper
  // half, above 406 of the 812 pixels.
  await expect.poll(async () => (await titulo.boundingBox())?.y).toBeLessThan(CELULAR.height / 2)
})

test.each([
  ['from a robot', { robo: true }, 'mensagem enviada', 0],
  ['faster than a person types', { espera: 2_000 }, 'aguarde um instante e envie de novo', 0],
  ['that has nowhere to go', { endpoint: '' }, expect.stringContaining('só você vê'), 0],
  ['that arrives', {}, 'mensagem enviada', 1],
  ['that is refused', { resposta: 500 }, 'não foi possível enviar. tente de novo', 1],
  ['sent offline', { resposta: 0 }, 'sem conexão. tente de novo', 1],
])('a message %s', async (_, caso, dito, pedidos) => {
  // A case names only what differs from a message that arrives. The form turns away what is sent
  // before 3000 ms, so a wait of 3_000 passes and 2_000 doesn't.
  const { robo, espera, endpoint, resposta } = {
    robo: false,
    espera: 3_000,
    endpoint: 'https://correio.test/',
    resposta: 200,
    ...caso,
  }
  const recebidas: string[] = []
  await pagina.route('https://correio.test/', rota => {
    recebidas.push(rota.request().postData() ?? '')
    // An aborted request makes `fetch` reject, which the form tells as being offline. The form is
    // on another origin, so without the header below even a 200 or a 500 would reject in the same
    // way.
    if (!resposta) return rota.abort()
    return rota.fulfill({ status: resposta, headers: { 'access-control-allow-origin': '*' } })
  })
  await pagina.emulateMedia({ reducedMotion: 'reduce' })
  // Installed before the page opens, so that the `performance.now()` that form.js asks is this
  // clock's.
  await pagina.clock.install({ time: 0 })
  // The clock runs until it is stopped, and can't be turned back: on a busy machine seconds may have gone by.
  await pagina.clock.pauseAt('2000-01-01')
  await abrir('Padaria')
  // Set after loading, which is enough because form.js reads the endpoint again at each submit.
  await pagina
    .locator('#contato')
    .evaluate((form, para) => form.setAttribute('data-endpoint', para), endpoint)
  await pagina.getByLabel('Nome').fill('Ana')
  await pagina.getByLabel('E-mail').fill('ana@exemplo.com')
  await pagina.getByLabel('Mensagem').fill('Tem pão de queijo?')
  // Set straight on the element, since Playwright's `fill` waits for a field to be visible and
  // this one is hidden from people.
  if (robo) await pagina.locator('[name=site]').evaluate(campo => ((campo as HTMLInputElement).value = 'x'))
  await pagina.clock.fastForward(espera)
  await pagina.getByRole('button', { name: 'enviar' }).click()

  await expect.poll(() => pagina.getByRole('status').textContent()).toEqual(dito)
  expect(recebidas).toHaveLength(pedidos)
  for (const recebida of recebidas) expect(recebida).toContain('Tem pão de queijo?')
  const resta = await pagina.getByLabel('Mensagem').inputValue()
  // Only a message that was really accepted empties the form. The robot reads "mensagem enviada"
  // too, but the form returns before the reset, so its text stays.
  expect(resta).toBe(resposta === 200 && pedidos ? '' : 'Tem pão de queijo?')
})

test('no visitor meets a form whose messages would reach nobody, but another way to get in touch', async () => {
  await abrir('Padaria', 'https://padaria.test')
  await pagina.getByRole('heading', { name: 'Fale com a gente' }).waitFor()
  expect(await pagina.locator('#contato').isVisible()).toBe(false)
  expect(await pagina.getByText('WhatsApp').isVisible()).toBe(true)
})

test('the form’s script has nothing to say where something else is called "contato"', async () => {
  const erros: string[] = []
  // Listens before the first load, so errors of both loads are collected.
  pagina.on('pageerror', ({ message }) => erros.push(message))
  await abrir('Padaria', 'https://padaria.test')
  const html = await readFile(join(raiz, 'index.html'), 'utf8')
  await writeFile(
    join(raiz, 'index.html'),
    html.replace(/<form [\s\S]*<\/form>/, '<section id="contato">Rua das Flores, 12</section>'),
  )
  // The route reads index.html from the disk again. There the id belongs to a `section`, which
  // `form#contato[data-endpoint]` doesn't match, so form.js skips all its work.
  await pagina.reload()
  expect(await pagina.locator('#contato').isVisible()).toBe(true)
  expect(erros).toEqual([])
})
