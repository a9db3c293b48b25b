// The editor's column beside a real site: what is chosen on one side is chosen on the other, whatever happens to the page.
import { readFile, rename, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Aplicacao, abrirNoEditor, apagar, clicarNoSite, pastaNova } from './apoio/aplicacao'

const TOPO = '<section id="topo"><h1>Pão quente</h1><p>Todo dia</p></section>'
const FORNO = '<section id="forno"><h2>Saindo do forno</h2><ul><li>Broa</li><li>Sonho</li></ul></section>'
/**
 * Sections are joined by one newline and the page ends with one. The first test compares the whole
 * saved file with pagina(FORNO, TOPO), so a change of white space here changes what a move must
 * leave on disk.
 */
const pagina = (...secoes: string[]) => `<!doctype html>\n<meta charset="utf-8">\n${secoes.join('\n')}\n`

/**
 * All four tests share this one application and page, and each goes on from what the one before it
 * left, so their order matters.
 */
let pasta: string
let app: Aplicacao

beforeAll(async () => {
  pasta = await pastaNova()
  app = await abrirNoEditor(pasta, pagina(TOPO, FORNO))
  await linha('seção 1').waitFor()
})
afterAll(async () => {
  await app.fechar()
  await apagar(pasta)
})

/**
 * A function, because app has no value until beforeAll has run.
 */
const arquivo = () => join(app.dados, 'projetos/Padaria/Padaria - Copy/index.html')
const botao = (nome: string) => app.pagina.getByRole('button', { name: nome, exact: true })
/**
 * Without exact, a part of the name is enough: 'seção 1' finds the row 'seção 1 · Pão quente'.
 */
const linha = (nome: string) => app.pagina.getByRole('treeitem', { name: nome })
const tecla = (nome: string) => app.pagina.keyboard.press(nome)
const focado = () => app.pagina.evaluate(() => document.activeElement?.textContent)
/**
 * Gives the second line of the chosen row's text. With no row chosen the list is empty, the joined
 * text is '' and index 1 is undefined, which is how a test sees that nothing is chosen. It doesn't
 * wait, so callers poll where the choice may come late.
 */
const escolhida = async () =>
  (await app.pagina.getByRole('treeitem', { selected: true }).allInnerTexts()).join().split('\n')[1]

test('what is clicked in the site is chosen in the column, and the keyboard goes on from there', async () => {
  await clicarNoSite(app, 'h1')
  await expect.poll(escolhida).toBe('Pão quente')
  // Pressing through the locator focuses the button first, so the Tab that follows starts from a
  // known place.
  await botao('voltar para a seção').press('Enter')
  await tecla('Tab')
  expect(await focado()).toBe('descer')
  await tecla('Enter')
  await expect.poll(escolhida).toBe('seção 2 · Pão quente')
  expect(await readFile(arquivo(), 'utf8')).toBe(pagina(FORNO, TOPO))
  // The section is at its end, so the button that had the focus is disabled, and Tab goes on from there.
  await tecla('Tab')
  expect(await focado()).toBe('subir')
  // The second click of a double click comes before the button is disabled.
  await app.pagina.evaluate(() => {
    const botao = document.activeElement as HTMLElement
    // 'ab' only makes the loop run twice. Both clicks happen inside one script in the page, with
    // no trip back to the test between them.
    for (const _ of 'ab') botao.click()
  })
  await expect.poll(escolhida).toBe('seção 1 · Pão quente')
  // An error notice could come late, and its absence can't be waited for, so it gets 300 ms to
  // appear.
  await app.pagina.waitForTimeout(300)
  expect(await app.pagina.locator('.aviso-erro').allInnerTexts()).toEqual([])
})

test('the site stands still while the person hears that a text in it has changed', async () => {
  const { pagina } = app
  const moldura = () => pagina.locator('.preview-moldura').boundingBox()
  // A notice left from the test before would already be there when the frame is measured, and the
  // comparison would prove nothing.
  await expect.poll(() => pagina.locator('.aviso').count()).toBe(0)
  const antes = await moldura()
  await clicarNoSite(app, 'h1')
  // Typed keys go to whatever has the focus, so the row must be the chosen one before typing
  // starts.
  await linha('Pão quente h1').and(pagina.locator('[aria-selected=true]')).waitFor()
  await pagina.keyboard.type('Pão de ontem')
  await tecla('Enter')
  await pagina.getByText('texto atualizado').waitFor()
  expect(await moldura()).toEqual(antes)
})

test('when somebody else changes the page, the same element is chosen, or none', async () => {
  const mudar = async (...secoes: string[]) => {
    await writeFile(arquivo(), pagina(...secoes))
    await botao('recarregar').click()
  }
  await linha('Broa li').click()
  await tecla('ArrowDown')
  // The new section in front moves FORNO from section 2 to section 3, so a choice kept by position
  // alone would land on another element.
  await mudar('<section id="novo"></section>', TOPO, FORNO)
  await linha('seção 3 · Saindo do forno').waitFor()
  expect(await escolhida()).toBe('Sonho')
  // Sonho is gone while its neighbour Broa stays, and Broa must not be chosen in its place. TOPO
  // also brings back the heading 'Pão quente', which the next test looks for.
  await mudar(TOPO, FORNO.replace('<li>Sonho</li>', ''))
  await linha('Sonho li').waitFor({ state: 'detached' })
  expect(await escolhida()).toBe(undefined)
})

test('in the structure the side arrows go out of an element and into it, and Enter to its fields', async () => {
  await linha('Pão quente h1').click()
  await tecla('ArrowLeft')
  expect(await escolhida()).toBe('seção 1 · Pão quente')
  await tecla('ArrowRight')
  expect(await escolhida()).toBe('Pão quente')
  await tecla('Enter')
  await app.pagina.keyboard.type('!')
  expect(await app.pagina.getByRole('textbox', { name: 'TEXTO' }).inputValue()).toContain('!')
})

test('a block is the chosen one wherever it is put: into a section, into the box that holds all of one, after a menu', async () => {
  const nova = `${arquivo()}.novo`
  const caixa = '<section><div><div><p>b</p></div></div></section>'
  await writeFile(nova, pagina('<section><p>a</p></section>', caixa, '<nav><a href="/">c</a></nav>'))
  // The column may be reading the page: it never sees half of it.
  await rename(nova, arquivo())
  await botao('recarregar').click()
  await linha('c a').waitFor()
  // From the last section to the first, so that a block put in doesn't renumber the sections still
  // to come. Only after the nav does it become a section of its own, the fourth; in the other two
  // it lies inside, and its row has no section number.
  for (const [secao, bloco] of [
    ['seção 3', 'seção 4 · Bem feito, no dia certo'],
    ['seção 2', 'Bem feito, no dia certo'],
    ['seção 1', 'Bem feito, no dia certo'],
  ] as const) {
    await linha(secao).click()
    await botao('hero').click()
    // The next block has to wait until the one before it has its point in the history.
    await expect.poll(escolhida).toContain(bloco)
  }
})
