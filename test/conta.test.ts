/*
 * Goes through the settings of the running application: the Claude account, the Sketchfab token
 * and the disk measurement. The tests share one application and depend on their order. The first
 * ends without a key on the connecting screen, the second starts there and leaves a subscription
 * connected, and the third expects that subscription to be unaffected by the token. Besides what
 * is displayed, they check where the focus goes and that stored secrets don't come back to the
 * page.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Aplicacao, abrir, conectar } from './apoio/aplicacao'
import { KEYRING } from './dubles/desktop'

let app: Aplicacao

beforeAll(async () => {
  app = await abrir({ programas: { 'secret-tool': KEYRING } })
  await conectar(app)
  await botao('Configurações').click()
  await aba('Conta')
})
afterAll(() => app.fechar())

const botao = (name: string) => app.pagina.getByRole('button', { name, exact: true })
const aba = (name: string) => app.pagina.getByRole('tab', { name }).click()
const titulo = (name: string) => app.pagina.getByRole('heading', { name, exact: true }).waitFor()
const texto = (trecho: string) => app.pagina.getByText(trecho).waitFor()
const chave = () => app.pagina.getByLabel('chave de API da Anthropic')
const token = () => app.pagina.getByLabel('token do Sketchfab', { exact: true })
const focado = () => app.pagina.evaluate(() => document.activeElement?.ariaLabel)

/** Everything that the page shows, holds in its fields or is told. */
const naPagina = () =>
  app.pagina.evaluate(async () => {
    // What is typed into a field changes its value but not its markup, so outerHTML would miss it
    // and the values are gathered separately.
    const campos = [...document.querySelectorAll('input')].map(({ value }) => value)
    const { credentials, diagnostico, secrets } = window.mivo
    const respostas = await Promise.all([credentials.status(), secrets.status(), diagnostico.estado()])
    return JSON.stringify([document.documentElement.outerHTML, campos, respostas])
  })

test('a key is replaced and forgotten, and never comes back to the page', async () => {
  await texto('chave guardada no cofre do sistema')
  await titulo('conectado por chave de API')
  await texto('uma chave está configurada (••••este) — e ela VENCE a assinatura')
  // The spaces around the key are deliberate. The tail shown must be "9876"; with the trailing
  // space kept it would be "876 ".
  await chave().fill('  segredo-da-chave-9876 ')
  await botao('trocar a chave').click()
  await texto('uma chave está configurada (••••9876)')
  await texto('chave ••••9876')
  expect(await focado()).toBe('chave de API da Anthropic')
  // Looks for the start of the key, because its last four characters are rightly on display.
  expect(await naPagina()).not.toContain('segredo-da-chave')

  // The pressed button disappears once the key is gone, so the focus needs a new place. It must
  // land in the key field instead of being lost.
  await botao('esquecer a chave').press('Enter')
  await titulo('sem Claude conectado')
  await texto('cole uma chave para o Mivo conseguir falar com o Claude.')
  await botao('esquecer a chave').waitFor({ state: 'detached' })
  expect(await focado()).toBe('chave de API da Anthropic')
  // Without a key, this button leads back to the screen that connects Claude.
  await botao('Conectar o Claude').click()
  await titulo('A nova forma de criar sites')
})

test('a subscription shows its account, steps back for a key, and takes over again', async () => {
  const claude = (nome: string, dados: object) =>
    writeFile(join(app.pasta, 'claude', nome), JSON.stringify(dados))
  // An empty credentials object is enough for the subscription to be recognised; the address shown
  // comes from the second file. Both are written before the application is told to look again.
  await claude('.credentials.json', {})
  await claude('.claude.json', {
    oauthAccount: { displayName: 'Marina', emailAddress: 'marina@padaria.exemplo' },
  })
  await botao('procurar de novo').click()
  await aba('Conta')
  await titulo('conectado pela sua assinatura do Claude')
  await texto('marina@padaria.exemplo')
  await texto('não é preciso: sua assinatura já está conectada nesta máquina.')

  await chave().fill('outra-chave')
  await chave().press('Enter')
  await titulo('conectado por chave de API')
  // Counted without waiting, which works because the heading above has already changed to the key.
  expect(await app.pagina.getByText('marina@padaria.exemplo').count()).toBe(0)
  // The subscription's files are still in place, so forgetting the key is all it takes to return
  // to them.
  await botao('esquecer a chave').click()
  await texto('chave esquecida — o Mivo volta a usar a sua assinatura')
  await titulo('conectado pela sua assinatura do Claude')
})

test('the token of the 3D models has a life of its own, and its steps are there for the keyboard', async () => {
  // Focus alone must show the steps, and Escape must hide them, so no pointer is needed.
  await botao('como pegar o token do Sketchfab').focus()
  await texto('Passo a passo')
  await app.pagina.keyboard.press('Escape')
  await app.pagina.getByText('Passo a passo').waitFor({ state: 'hidden' })
  await token().fill('segredo-do-token-0000')
  await token().press('Enter')
  await texto('token guardado')
  await botao('trocar').waitFor()
  // The stored token is hinted at by the placeholder, with its last four characters. The button's
  // label tells the state as well: "trocar" while a token is stored and "guardar" after it is
  // forgotten.
  expect(await token().getAttribute('placeholder')).toBe('••••0000')
  expect(await naPagina()).not.toContain('segredo-do-token')
  await titulo('conectado pela sua assinatura do Claude')
  await botao('esquecer o token').click()
  await botao('guardar').waitFor()
})

test('the disk is measured once, and the keyboard goes on at what was found', async () => {
  await aba('Avançado')
  // Calls the application directly from the page, without going through the screens, so that there
  // is a project before the disk is measured.
  await app.pagina.evaluate(() => window.mivo.projects.pickFolder('Padaria', undefined, 'nova'))
  await botao('medir o disco').press('Enter')
  await app.pagina.getByRole('row', { name: /^projetos \d/ }).waitFor()
  await texto('nada apaga sozinho')
  expect(await focado()).toBe('espaço em disco')
})
