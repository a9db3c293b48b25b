// The blocks as a client's visitors meet them, in a real browser.
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Browser, BrowserContextOptions, Page } from 'playwright-core'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { abrirNavegador, abrirSite } from '../../../test/apoio/navegador'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import type { ProjectRecord } from '../../site/projetos/projeto'
import { auditar } from '../../site/qualidade/auditorias'
import { normalizar, SCRIPT_QUALIDADE } from '../../site/qualidade/medidas'
import { scaffoldProject } from '../../site/scaffold/scaffold'
import { acharAsset, SECOES_ASSETS, TODOS } from './blocos'
import { inserirEmbutido } from './inserir'

/**
 * One browser serves all tests, as starting it is slow; what must not be shared, the site, is made
 * anew before each test.
 */
let navegador: Browser
beforeAll(async () => {
  navegador = await abrirNavegador()
})
afterAll(() => navegador.close())

let site: ProjectRecord
// Only realRoot is filled in, and the cast hides that the other fields are absent. A helper that
// reads one of them would get undefined here.
beforeEach(async () => {
  site = { realRoot: join(await pastaDoTeste(), 'site') } as ProjectRecord
  await scaffoldProject(site.realRoot, 'Padaria')
})

/**
 * These values win over the site's own because abrir puts them at the end of the stylesheet, where
 * the later of two equally specific rules counts.
 */
const ESCURO =
  ':root { --papel: #12110f; --papel-2: #191816; --tinta: #f0eadd; --tinta-2: #bdb6a8; --tinta-3: #9d978a; --linha: #34312c; --marca: #ef6a5b; --marca-escura: #ff7a6b; --marca-fraca: #2a1614; --raio: 0px }'

/**
 * Puts the blocks into the site one after another, since each insertion changes the same files,
 * and then opens it. The extra styles are appended last, after whatever the insertions wrote.
 * Options given by a test are spread last, so they replace the viewport set here.
 */
async function abrir(ids: readonly string[], css = '', opcoes: BrowserContextOptions = {}): Promise<Page> {
  for (const id of ids) await inserirEmbutido(site, acharAsset(id)!)
  const folha = join(site.realRoot, 'src/style.css')
  await writeFile(folha, (await readFile(folha, 'utf8')) + css)
  return abrirSite(navegador, site.realRoot, {
    publica: 'public',
    viewport: { width: 1280, height: 900 },
    ...opcoes,
  })
}

/**
 * Gives the raw measurements of the page at its present width; normalizar has to turn them into
 * the form that the checks read.
 */
const medir = (pagina: Page): Promise<object> => pagina.evaluate(SCRIPT_QUALIDADE)

// Comparing sorted lists, not sets, also catches a block that stands on two shelves, besides one
// on no shelf and a shelf that names an unknown id.
test('each block stands on one shelf', () =>
  expect(SECOES_ASSETS.flatMap(({ itens }) => itens).sort()).toEqual(TODOS.map(({ id }) => id).sort()))

// All blocks stand on one page together, so styles or scripts that disturb each other show up too.
test.each([
  ['light', ''],
  ['dark', ESCURO],
])(
  'in a %s site all of them pass our own review, begin where its text begins, and break nothing',
  async (_, css) => {
    const pagina = await abrir(
      TODOS.map(({ id }) => id),
      css,
    )
    const erros: string[] = []
    pagina.on('pageerror', erro => erros.push(erro.message))
    // The listener was added after the page had opened, so errors thrown while loading are only
    // heard on a second load.
    await pagina.reload()
    const naMesa = await medir(pagina)
    // 375 has to stay the last width: the measurement after the loop is taken at whatever width
    // the loop ends with, and it is passed on as the mobile one.
    for (const width of [1280, 768, 375]) {
      await pagina.setViewportSize({ width, height: 812 })
      const lados = await pagina.evaluate(() =>
        ['#servicos h2', '.patamar', '.responde', '.cifras', '.cotejo', '.arremate', '.fecho-marca'].map(um =>
          Math.round(document.querySelector(um)!.getBoundingClientRect().left),
        ),
      )
      // The left edges are rounded to whole pixels, so seven equal ones leave a single value in
      // the set. The width is the message, to tell which one failed.
      expect(new Set(lados), `${width}`).toHaveLength(1)
    }
    const medidas = normalizar({ ...naMesa, movel: await medir(pagina) })
    expect(medidas && auditar(medidas)).toEqual([])
    expect(erros).toEqual([])
  },
)

test('what is written on the brand or in it can be read, whatever its colour', async () => {
  // The main part is emptied down to a heading before the blocks go in, so that the texts measured
  // there are theirs and not those of the starting page.
  const html = await readFile(join(site.realRoot, 'index.html'), 'utf8')
  await writeFile(
    join(site.realRoot, 'index.html'),
    html.replace(/<main>.*<\/main>/s, '<main><h1>Padaria</h1></main>'),
  )
  const pagina = await abrir(
    TODOS.map(({ id }) => id),
    ':root { --marca-escura: initial }',
  )
  for (const cor of ['#000', '#1d4ed8', '#e8483f', '#808080', '#2bb673', '#f2c230', '#9fe0d3']) {
    // The colour is set on the root element itself, which outweighs the stylesheet's rules, so one
    // open page can go through all the colours. The dark shade was set to initial, so a var() that
    // reads it takes its fallback.
    await pagina.evaluate(marca => document.documentElement.style.setProperty('--cor-marca', marca), cor)
    const medidas = await medir(pagina)
    const { textos } = normalizar({ ...medidas, movel: medidas })!
    // Small text needs a contrast of 4.5, text from 24 pixels a contrast of 3. With a ratio of
    // 3.2, a text of 23 pixels is reported and one of 24 is not.
    const fracos = textos.filter(({ razao, tamanho }) => razao < (tamanho < 24 ? 4.5 : 3))
    // The colour stands in both lists only so that a failure names it.
    expect([cor, ...fracos]).toEqual([cor])
  }
})

// Each of these texts belongs to something that a script would open, reveal or count up to; the
// markup and styles alone must already show it.
test('without scripts nothing is hidden that they would show', async () => {
  const pagina = await abrir(['abas', 'menu-celular', 'contador-animado'], '', {
    javaScriptEnabled: false,
    viewport: { width: 375, height: 812 },
  })
  for (const texto of ['Chegue com calma', 'Conte com a gente', 'Preços', '840'])
    expect(await pagina.getByText(texto, { exact: true }).last().isVisible(), texto).toBe(true)
})

test('bars keep the place of a text until its pictures are there', async () => {
  const pagina = await abrir(['esqueleto-carregando'])
  const texto = pagina.locator('.aguarda-texto')
  expect(await texto.isVisible()).toBe(false)
  await pagina.locator('.aguarda').scrollIntoViewIfNeeded()
  await texto.waitFor()
  expect(await pagina.isVisible('.aguarda-barras')).toBe(false)
})

// The days are a Friday, a Saturday and a Sunday. 18:00 sharp on the Friday already counts as
// closed, and 12:59 on the Saturday is still open.
test.each([
  ['2027-03-05T09:00', 'Aberto agora'],
  ['2027-03-05T18:00', 'Fechado agora'],
  ['2027-03-06T12:59', 'Aberto agora'],
  ['2027-03-07T12:00', 'Fechado agora'],
])('at %s the opening hours say "%s"', async (quando, dito) => {
  const pagina = await abrir(['horario-hoje'])
  // The clock is fixed before the reload, so that the block's script finds this time when it
  // starts.
  await pagina.clock.setFixedTime(quando)
  await pagina.reload()
  expect(await pagina.textContent('.expediente-agora')).toBe(dito)
})

// The last day counts in full. From 30 December 22:59, one day, one hour and one minute lead to
// midnight after the 31st. With the date moved to the 30th, the count must be gone at 00:00 on the
// 31st.
test('a countdown ends with its date', async () => {
  const pagina = await abrir(['contagem-regressiva'])
  const falta = () => pagina.innerText('.ampulheta-falta')
  await pagina.clock.setFixedTime('2027-12-30T22:59')
  await pagina.reload()
  expect((await falta()).replace(/\s+/g, ' ')).toBe('01 dia 01 hora 01 minuto')
  await pagina.evaluate(() => document.querySelector('.ampulheta')!.setAttribute('data-ate', '30/12/2027'))
  const html = await pagina.content()
  // A reload would drop a change made only in the open page, so the changed markup is written to
  // the site first.
  await writeFile(join(site.realRoot, 'index.html'), html)
  await pagina.clock.setFixedTime('2027-12-31T00:00')
  await pagina.reload()
  expect(await pagina.isVisible('.ampulheta-falta')).toBe(false)
})

test('only who makes the site sees a form that leads nowhere, and one that is connected delivers', async () => {
  const pagina = await abrir(['newsletter'])
  const assinar = async () => {
    await pagina.fill('.boletim-campo', 'ana@exemplo.com')
    await pagina.press('.boletim-campo', 'Enter')
  }
  const aviso = pagina.locator('.boletim [role="status"]')
  expect(await pagina.isVisible('.boletim')).toBe(false)
  // The same page is opened under localhost, where the maker of the site works. Only there does
  // the unconnected form appear, with a note on what it lacks.
  await pagina.goto('http://localhost/')
  expect(await aviso.textContent()).toContain('[serviço que guarda os e-mails]')
  await assinar()
  expect(await aviso.textContent()).toMatch(/não foi enviado/)

  const index = join(site.realRoot, 'index.html')
  const html = await readFile(index, 'utf8')
  // The matched class is put back by the replacement pattern, and the action is added behind it.
  // That is all that connects the form, which must now also show away from localhost.
  await writeFile(index, html.replace('class="boletim"', '$& action="/?lista"'))
  await pagina.goto('https://site.test/')
  // The wait begins before the form is sent; begun afterwards, it could miss the request.
  const enviado = pagina.waitForRequest(pedido => pedido.method() === 'POST')
  await assinar()
  expect((await enviado).postData()).toContain('ana@exemplo.com')
  await aviso.getByText('Pronto, você está na lista.').waitFor()
})

test('a picture can be seen large and left by the keyboard', async () => {
  const pagina = await abrir(['galeria-lightbox'])
  // Counting starts at 0, so this opens the second picture. Escape must then bring the focus back
  // to an opening button, or someone using the keyboard would lose their place.
  await pagina.locator('.mural-abrir').nth(1).press('Enter')
  expect(await pagina.getByRole('dialog').getByRole('img').getAttribute('src')).toBe('/img/foto-arcos.svg')
  await pagina.keyboard.press('Escape')
  expect(await pagina.evaluate(() => document.activeElement?.className)).toBe('mural-abrir')
})
