// From a trade to a site of the person's own that began as somebody's template.
import { access } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Aplicacao, abrir, apagar, conectar, pastaNova } from './apoio/aplicacao'
import { type Github, type Repo, servirGithub } from './dubles/github'

const html = `<!doctype html><meta charset="utf-8"><body style="background: #f3c98b; font-family: sans-serif">
  <h1 style="padding: 90px; background: #1f4a40; color: #fff; font-size: 90px">Pão quente às sete</h1>`
/**
 * The long name is there for the test that makes a site of it, where the name is cut, and the
 * stars for the card, which shows 1,234 as "★ 1.2k".
 */
const padaria: Repo = {
  repo: 'ana/bakery-with-a-very-long-name-for-the-small-towns-and-the-neighbourhoods',
  descricao: 'Website template for a bakery.',
  topicos: ['website-template'],
  licenca: 'MIT',
  estrelas: 1_234,
  demo: 'https://ana.github.io/bakery/',
  arquivos: { 'index.html': html, LICENSE: 'MIT License' },
}
/**
 * Its page exists only as a source with template syntax, and the build script copies src to dist.
 * The script uses nothing but node, so no package has to be installed for it.
 */
const oficina: Repo = {
  repo: 'caio/garage',
  descricao: 'Garage website template',
  topicos: ['website-template'],
  licenca: 'MIT',
  arquivos: {
    'package.json': JSON.stringify({
      scripts: { build: `node -e "fs.cpSync('src', 'dist', { recursive: true })"` },
    }),
    'src/index.html': '{% extends "base" %}<h1>Oficina</h1>',
  },
}
/**
 * Forty clinics fill more than one page of 24, and the language alternates with the index: the 20
 * even ones are PHP, the 20 odd ones HTML.
 */
const outros: Repo[] = Array.from({ length: 40 }, (_, i) => ({
  repo: `bia/clinic-${i}`,
  descricao: 'Clinic website template',
  topicos: ['html-template'],
  linguagem: i % 2 ? 'HTML' : 'PHP',
  licenca: 'MIT',
}))

let pasta: string
let github: Github
let app: Aplicacao

beforeAll(async () => {
  pasta = await pastaNova()
  github = await servirGithub([padaria, oficina, ...outros])
  app = await abrir({ pasta, env: { MIVO_HOSTS: github.arquivo } })
  await app.pagina.setViewportSize({ width: 1440, height: 900 })
  await conectar(app)
  // botao is declared further down as a const. That works because the hook runs only after the
  // whole module has been evaluated.
  await botao(/^Modelos/).click()
})
afterAll(async () => {
  await app.fechar()
  await github.fechar()
  await apagar(pasta)
})

const botao = (name: string | RegExp) => app.pagina.getByRole('button', { name })
/**
 * This is a function and not a fixed locator, since app has no value until beforeAll has run.
 */
const cartoes = () => app.pagina.getByRole('article')
const naTela = (texto: string) => app.pagina.getByText(texto).first().waitFor()

test('without a network the chosen templates are there, and the rest stays to be had', async () => {
  github.quebrado = () => true
  await botao('baixar o catálogo').click()
  await naTela('não consegui falar com o GitHub — verifique a conexão')
  // The button has to come back after the failure, so that the person can try again. The next test
  // clicks it.
  await botao('baixar o catálogo').waitFor()
  // The catalog couldn't be fetched, so these cards come with the app.
  expect(await cartoes().count()).toBeGreaterThan(10)
  github.quebrado = () => false
})

test('what GitHub gives before it wants a pause is kept, and the rest comes later', async () => {
  // The double has two answers left to give, too few for the whole catalog. Raising the number to
  // 100 lets "continuar" fetch the rest.
  github.restam = 2
  await botao('baixar o catálogo').click()
  await naTela('falta uma parte do catálogo')
  github.restam = 100
  await botao(/^continuar/).click()
  await naTela('o catálogo está na máquina')
  await botao(/^conferir quais sites/).waitFor()
})

test('a template is found by its trade and by what it takes', async () => {
  await app.pagina.getByRole('tab', { name: 'catálogo' }).click()
  await naTela('mostrando 1–24')
  await botao(/^Saúde/).click()
  await botao('próxima ›').click()
  // The 40 clinics make a page of 24 and one of 16, so the second page is also the last.
  await naTela('página 2 de 2')
  await botao(/^outro motor/).click()
  // Only the 20 PHP clinics remain. The next click on the same button takes the filter off again,
  // or it would still hold for the bakery.
  await naTela('20 modelos')
  await botao(/^outro motor/).click()
  await botao(/^Alimentação/).click()
  await app.pagina.getByRole('searchbox').fill('bakery')
  // The whole list is compared, so exactly one card may be left, and its stars must be shortened.
  await expect.poll(() => cartoes().allInnerTexts()).toEqual([expect.stringContaining('★ 1.2k')])
})

test('its site is photographed for the card, and looked at before anything is downloaded', async () => {
  // The search from the test before still stands, so the bakery's card is the one on screen here.
  await app.pagina.getByAltText(/^prévia de/).waitFor()
  const demo = async () => (await app.vistas()).filter(vista => vista.url() === padaria.demo)
  // The view that took the photograph must be gone first. Otherwise the check after the click
  // could find that one instead of the preview that the person opened.
  await expect.poll(demo).toEqual([])
  await botao(/^ver o site/).click()
  // While no such view is open, the optional chain gives undefined and the poll goes on instead of
  // failing.
  await expect.poll(async () => (await demo())[0]?.locator('h1').innerText()).toBe('Pão quente às sete')
  await app.pagina.keyboard.press('Escape')
  await expect.poll(demo).toEqual([])
})

test('one click brings it here, and another makes a site of it that runs', async () => {
  await botao(/^baixar /).click()
  await botao(/^\+ novo projeto/).click()
  await botao(/^criar uma pasta nova/).click()
  await botao('rodar agora').click()
  await botao('parar o site').waitFor()
  const site = async () => (await app.vistas()).find(vista => /:\d+\/$/.test(vista.url()))
  await expect.poll(async () => (await site())?.locator('h1').innerText()).toBe('Pão quente às sete')
  const [meu] = await app.pagina.evaluate(() => window.mivo.projects.list())
  // The name is made from the repository's: hyphens become spaces, each word gets a capital, and
  // the end is cut between words, so "Neighbourhoods" is dropped whole.
  expect(meu!.name).toBe('Bakery With A Very Long Name For The Small Towns And The')
  // access rejects when the file is missing, and that fails the test. No expect is needed.
  await access(join(meu!.displayPath, 'CREDITOS.md'))
})

test('a template that its author’s programs build runs once the person has let them', async () => {
  await botao('voltar para os sites').click()
  await botao(/^Modelos/).click()
  await app.pagina.getByRole('tab', { name: 'catálogo' }).click()
  await app.pagina.getByRole('searchbox').fill('garage')
  await botao(/^baixar Garage/).click()
  await botao(/^\+ novo projeto/).click()
  await botao(/^criar uma pasta nova/).click()
  await botao('rodar agora').click()
  await naTela('Este modelo traz programas de caio, que vão rodar neste computador')
  // Cancelling must not count as consent: the next click on "rodar agora" has to bring the same
  // question again, or "deixar rodar" would never be found.
  await botao('cancelar').click()
  await botao('rodar agora').click()
  await botao('deixar rodar').click()
  await botao('parar o site').waitFor()
})

test('without a network neither a template nor its author is to blame', async () => {
  // afterAll closes the double once more, so its fechar has to bear a second call.
  await github.fechar()
  await botao('voltar para os sites').click()
  await botao(/^Modelos/).click()
  await botao(/^ver o site/)
    .first()
    .click()
  await naTela('sem internet, a prévia não abre')
})
