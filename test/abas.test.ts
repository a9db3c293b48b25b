// The tabs beside a chosen element: what the person changes there is in the site's files, once, and on the right element.
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { TEXTO_LONGO } from '../shared/limites'
import { type Aplicacao, abrirNoEditor, apagar, clicarNoSite, pastaNova } from './apoio/aplicacao'

/**
 * The `source` and `srcset` would win over a new `src` alone, and the square 80 by 80 would
 * distort a photograph of another shape. The link wraps its words in a `b`, so the words and the
 * address belong to different elements.
 */
const PAGINA = `<!doctype html>
<meta charset="utf-8">
<title>Padaria</title>
<section><h1>Pão quente</h1><p>Todo dia</p><a href="/a"><b>Pedir</b></a></section>
<section><figure><picture>
  <source srcset="/velha.avif" type="image/avif">
  <img src="/velha.png" srcset="/velha.png 800w" width="80" height="80" alt="Broa">
</picture></figure></section>
`

let pasta: string
let app: Aplicacao

// One application and one site serve all the tests, which therefore run in order on what the
// earlier ones left behind.
beforeAll(async () => {
  pasta = await pastaNova()
  app = await abrirNoEditor(pasta, PAGINA)
})
afterAll(async () => {
  await app.fechar()
  await apagar(pasta)
})

/**
 * A file that isn't written yet reads as empty, so that a poll goes on asking instead of failing.
 */
const ler = (arquivo: string) =>
  readFile(join(app.dados, 'projetos/Padaria/Padaria - Copy', arquivo), 'utf8').catch(() => '')
const botao = (name: string) => app.pagina.getByRole('button', { name, exact: true })
const campo = (name: string) => app.pagina.getByRole('textbox', { name, exact: true })
const aba = (name: string) => app.pagina.getByRole('tab', { name }).click()
const escolher = (nome: string) => app.pagina.getByRole('treeitem', { name: nome }).click()
/**
 * The site's own view is told from the others by an address that ends in a port and a bare slash.
 */
const noSite = async () => (await app.vistas()).find(vista => /:\d+\/$/.test(vista.url()))!

test('what is still being typed reaches its element, however the person leaves it', async () => {
  await escolher('Pão quente h1')
  await campo('TEXTO').fill('Pão & broa')
  await clicarNoSite(app, 'p')
  await app.pagina.getByRole('treeitem', { name: 'Todo dia p', selected: true }).waitFor()
  await aba('estilo')
  // The field takes a decimal comma, while the stylesheet has to have a point: 33,5 becomes
  // 33.5px.
  await campo('TAMANHO').fill('33,5')
  await aba('avançado')
  await campo('COR DE FUNDO').fill('tomato')
  await botao('sair').click()
  // `[^}]*` can't cross a closing brace, so both declarations have to stand in the same rule,
  // though they were typed under different tabs.
  await expect.poll(() => ler('mivo-estilos.css')).toMatch(/font-size: 33\.5px[^}]*background-color: tomato/)
  const html = await ler('index.html')
  expect(html).toContain('<h1>Pão &amp; broa</h1>')
  // Only the paragraph was styled, so only it may carry the mark. The heading had nothing but its
  // text changed and stays bare.
  expect(html.match(/<\w+ data-mivo/g)).toEqual(['<p data-mivo'])
  await botao('editar').click()
})

test('a text goes on in the column as it was typed in the site, and in the site as it was typed in the column', async () => {
  const { keyboard } = app.pagina
  const diz = (texto: string) => expect.poll(() => ler('index.html')).toContain(`<h1>${texto}</h1>`)
  await clicarNoSite(app, 'h1')
  await keyboard.type('Bolo')
  await expect.poll(() => campo('TEXTO').inputValue()).toBe('Bolo')
  await campo('TEXTO').press('End')
  // Typed behind what the site already sent over: "Bolo" and " de mel" have to come out as one
  // text, with neither side overwriting the other.
  await keyboard.type(' de mel')
  await clicarNoSite(app, 'h1')
  await diz('Bolo de mel')
  const titulo = (await noSite()).locator('h1')
  await expect.poll(() => titulo.innerText()).toBe('Bolo de mel')
  // End puts the caret behind the text, so that " quente" is added. Typing straight after the
  // click, as with "Broa" below, is expected to replace the whole heading.
  await keyboard.press('End')
  await keyboard.type(' quente')
  // A copy that is asked for at once has the new text as well.
  await aba('avançado')
  await clicarNoSite(app, 'h1')
  await keyboard.type('Broa')
  // Nothing waits between the typing and this click, so the copy is right only if the pending text
  // is taken over first. Both headings must then say "Broa".
  await botao('duplicar').click()
  await expect.poll(() => ler('index.html')).toMatch(/<h1>Broa<\/h1>\s*<h1>Broa<\/h1>/)
  await botao('excluir').click()
  await app.pagina.getByText('elemento excluído').waitFor()
})

test('a text that is too long for the column stays in its field, whole, and the person hears of the limit', async () => {
  await escolher('Todo dia p')
  // Four characters 1,001 times make 4,004.
  const longo = 'pão '.repeat(1_001)
  await campo('TEXTO').fill(longo)
  // Moving the focus elsewhere is what makes the column take the field's text, and here refuse it.
  await botao('estrutura').focus()
  await app.pagina.getByText(TEXTO_LONGO).waitFor()
  expect(await campo('TEXTO').inputValue()).toBe(longo)
  await campo('TEXTO').press('Escape')
})

test('what can’t be a colour is refused with a word, once, and stays to be mended', async () => {
  await escolher('Pedir a')
  await aba('estilo')
  const avisos = app.pagina.getByText('não é uma cor')
  await campo('TEXTO').fill('azulão')
  await app.pagina.keyboard.press('Enter')
  await avisos.waitFor()
  // Enter has already had the word refused. Leaving the field offers the same word a second time,
  // which must not bring a second notice.
  await app.pagina.keyboard.press('Tab')
  expect([await avisos.count(), await campo('TEXTO').inputValue()]).toEqual([1, 'azulão'])
  await campo('TEXTO').press('Escape')
})

test('a slider’s movement is one point in the history, however many steps it had', async () => {
  // Counts the history's points from inside the page, through the application's own interface. A
  // failed answer counts as 0.
  const pontos = () =>
    app.pagina.evaluate(async () => {
      const [site] = await mivo.projects.list()
      const estado = await mivo.publicar.estado(site!.id)
      return estado.ok ? estado.pontos.length : 0
    })
  await escolher('Pedir a')
  await aba('estilo')
  const antes = await pontos()
  const { mouse } = app.pagina
  const { x, y } = (await app.pagina.getByRole('slider', { name: 'TAMANHO' }).boundingBox())!
  await mouse.move(x + 20, y + 9)
  await mouse.down()
  // Thirty movements with the button held down must leave a single point, written once the button
  // is released.
  await mouse.move(x + 120, y + 60, { steps: 30 })
  await mouse.up()
  await expect.poll(pontos).toBe(antes + 1)
  // Two key presses in quick succession also count as one movement, hence two points more than at
  // the start and not three.
  await app.pagina.keyboard.press('ArrowRight')
  await app.pagina.keyboard.press('ArrowRight')
  await expect.poll(pontos).toBe(antes + 2)
  expect(await ler('mivo-estilos.css')).toContain(`font-size: ${await campo('TAMANHO').inputValue()}px`)
})

test('what the person did last holds, however soon it follows', async () => {
  await escolher('Pedir a')
  await aba('conteúdo')
  // Runs in the page in one go, so no time passes between the two changes. The address ends as it
  // began, at "/a": a late write of "/b", or a comparison with the old value that skips the second
  // change, would show. `insertText` raises the input events that real typing does.
  await campo('ENDEREÇO').evaluate((campo: HTMLInputElement) => {
    for (const endereco of ['/b', '/a']) {
      campo.select()
      document.execCommand('insertText', false, endereco)
      campo.blur()
    }
  })
  await aba('estilo')
  // Leaving "auto" by Tab and at once choosing "forte" gives two events close together, of which
  // the later one has to win.
  await app.pagina.getByRole('radio', { name: 'auto' }).press('Tab')
  await app.pagina.getByRole('radio', { name: 'forte' }).click()
  await expect.poll(() => ler('mivo-estilos.css')).toContain('font-weight: 700')
  expect(await ler('index.html')).toContain('href="/a"')
})

test('a photograph sent for a figure is what the site then shows, undistorted', async () => {
  await escolher('figure')
  const buffer = await sharp({ create: { width: 300, height: 150, channels: 3, background: '#c8643a' } })
    .png()
    .toBuffer()
  await app.pagina
    .locator('input[type=file]')
    .setInputFiles({ name: 'Broa nova.png', mimeType: 'image/png', buffer })
  // `currentSrc` is what the browser really chose, so it shows that the old `source` and `srcset`
  // no longer have a say.
  const visto = async () =>
    (await noSite()).evaluate(() => {
      const { currentSrc, naturalWidth, width, height } = document.querySelector('img')!
      return [new URL(currentSrc).pathname, naturalWidth, width, height]
    })
  // The space in the name has become a hyphen. A picture of 300 by 150 in a width of 80 has to be
  // 40 high, where the page had said 80.
  await expect.poll(visto).toEqual(['/public/img/Broa-nova.png', 300, 80, 40])
})

test('the words in a link lead to its address', async () => {
  // The element chosen is the `b` inside the link, yet the address field has to be there and
  // change the `a` around it.
  await escolher('Pedir b')
  await campo('ENDEREÇO').fill('/pedidos')
  await aba('estilo')
  await expect.poll(() => ler('index.html')).toContain('href="/pedidos"')
})

test('a key that leads to another screen takes nothing of what was typed', async () => {
  await escolher('Pedir a')
  await campo('ENDEREÇO').fill('/encomendas')
  // The shortcut takes the whole editor away while the field still has the focus, so the address
  // must be saved without an ordinary change of field.
  await app.pagina.keyboard.press('Control+,')
  await app.pagina.getByRole('tab', { name: 'Geral' }).waitFor()
  await expect.poll(() => ler('index.html')).toContain('href="/encomendas"')
})
