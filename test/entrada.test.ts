/*
 * Takes the application through its welcome screen, from a machine without a login to the list of
 * sites, with a key for one session, the zoom keys and a missing git on the way. The tests share
 * one folder and one application and must run in this order. The first removes the claude folder,
 * the second gets in with a key, and the fourth starts the application again, which drops that key
 * and brings the welcome screen back for the last test.
 */
import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { findChromium } from '../shell/chromium'
import { type Aplicacao, abrir, apagar, pastaNova } from './apoio/aplicacao'

let pasta: string
let app: Aplicacao

beforeAll(async () => {
  pasta = await pastaNova()
  app = await abrir({ pasta })
})
afterAll(async () => {
  await app.fechar()
  await apagar(pasta)
})

const botao = (name: string | RegExp) => app.pagina.getByRole('button', { name })
const campo = () => app.pagina.getByPlaceholder('sk-ant')
const tecla = (qual: string) => app.pagina.keyboard.press(qual)

test('the welcome screen tells what this machine lacks, as it changes', async () => {
  await app.pagina.getByText('o Claude Code está instalado aqui, mas ninguém entrou nele').waitFor()
  await app.pagina.getByText(`procurei em ${join(pasta, 'claude')}`).waitFor()
  await rm(join(pasta, 'claude'), { recursive: true })
  await botao('procurar de novo').click()
  await app.pagina.getByText('o Claude Code não está instalado nesta máquina').waitFor()
  await app.pagina.getByText('ainda não achei um login do Claude aqui').waitFor()
})

test('a refused key stays in its field; one that is taken leads to what was asked for meanwhile', async () => {
  await tecla('Control+n')
  await botao(/usar chave de API/).click()
  // The field must still hold all 4,097 characters after the refusal, neither emptied nor cut.
  const longa = 'x'.repeat(4_097)
  await campo().fill(longa)
  await tecla('Enter')
  await app.pagina.getByText('a chave não foi aceita').waitFor()
  expect(await campo().inputValue()).toBe(longa)

  // The spaces around the key must not be kept: the hint below ends in 'este', the last four
  // letters of the key, where an untrimmed one would end in two spaces.
  await campo().fill('  chave-de-teste  ')
  await tecla('Enter')
  await app.pagina.getByText('vale só nesta sessão').waitFor()
  // Control+n was pressed before there was a key, and its dialog opens only now.
  await app.pagina.getByRole('dialog', { name: 'Novo site' }).waitFor()
  await botao('cancelar').press('Enter')
  await expect.poll(() => app.pagina.evaluate(() => document.activeElement?.textContent)).toBe('Meus sites')
  const { 'anthropic.apiKey': guardada } = await app.pagina.evaluate(() => window.mivo.secrets.status())
  expect(guardada?.hint).toBe('••••este')
})

test('the zoom keys stop at the ends', async () => {
  const zoom = () => app.pagina.evaluate(async () => (await window.mivo.ajustes.ler()).zoom)
  // From 145 a step of 10 gives 155, and the next stops at 160 instead of 165. Downwards the end
  // is 80.
  await app.pagina.evaluate(() => window.mivo.ajustes.set({ zoom: 145 }))
  for (const [qual, esperado] of [
    ['Control+=', 155],
    ['Control+Shift+=', 160],
    ['Control+=', 160],
    ['Control+-', 150],
    ['Control+0', 100],
    ['Control+-', 90],
    ['Control+-', 80],
    ['Control+-', 80],
    ['Control+=', 90],
  ] as const) {
    await tecla(qual)
    // A step that expects no change passes at once, but the next one shows an overshoot: from 170,
    // Control+- would give 160 and not 150.
    await expect.poll(zoom).toBe(esperado)
  }
})

test('with no site open, a notice tells that this machine has no git', async () => {
  await app.fechar()
  // With this PATH the application finds no git. The browser is looked up here, under the test's
  // own PATH, and handed over. The new application goes into app, so that the last test and
  // afterAll use it.
  app = await abrir({ pasta, env: { PATH: '/nada', MIVO_CHROMIUM: findChromium()! } })
  await app.pagina.getByText('git não encontrado').waitFor()
})

test('a login made elsewhere is found when the person comes back to the window', async () => {
  await botao('procurar de novo').waitFor()
  // Written only once the welcome screen is up, so the login can't have been found at the start.
  // writeFile makes no folders, so the claude folder has to exist again by now.
  await writeFile(join(pasta, 'claude', '.credentials.json'), '{}')
  await app.pagina.evaluate(() => window.dispatchEvent(new Event('focus')))
  await app.pagina.getByRole('heading', { name: 'Meus sites' }).waitFor()
})
