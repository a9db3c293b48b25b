import { afterAll, beforeAll, expect, test } from 'vitest'
import { INSTRUCAO_PADRAO } from '../shared/ajustes'
import { type Aplicacao, abrir, apagar, conectar, criarSite, pastaNova, pedir } from './apoio/aplicacao'
import { KEYRING } from './dubles/desktop'
import { Modelo, modeloLocal } from './dubles/modelo'

let pasta: string
let modelo: Modelo
let app: Aplicacao

/**
 * Opening again on the same pasta is a restart. conectar is called only before the first test, so
 * afterwards the application has to manage with what it stored, with the KEYRING script in place
 * of secret-tool.
 */
const iniciar = async () => {
  app = await abrir({ pasta, env: modeloLocal(modelo), programas: { 'secret-tool': KEYRING } })
}

beforeAll(async () => {
  modelo = await Modelo.subir()
  pasta = await pastaNova()
  await iniciar()
  await conectar(app)
})
afterAll(async () => {
  await app.fechar()
  modelo.fechar()
  await apagar(pasta)
})

/**
 * The exact match applies to plain strings; Playwright ignores it for a pattern such as
 * /^Padaria/, which may match just the start of a name.
 */
const botao = (nome: string | RegExp) => app.pagina.getByRole('button', { name: nome, exact: true })
const lista = (nome: string) => app.pagina.getByRole('combobox', { name: nome })
const texto = (nome: string) => app.pagina.getByRole('textbox', { name: nome })
const chave = (nome: string) => app.pagina.getByRole('switch', { name: nome })
/** Waits for a notice and sends it away. */
const aviso = (texto: string) => app.pagina.getByRole('status').getByRole('button', { name: texto }).click()
const comFoco = () => app.pagina.evaluate(() => document.activeElement?.textContent)

test('what is set by hand holds for the next message, and after a restart', async () => {
  await app.pagina.keyboard.press('Control+,')
  await lista('tema').selectOption('claro')
  // Options are chosen here by their label, but inputValue gives their value: this one reads back
  // as claude-opus-5, and "claro" as light.
  await lista('modelo com que um site novo nasce').selectOption('Opus 5 — tarefa longa. mais caro')
  await aviso('modelo padrão salvo')
  await app.pagina.keyboard.press('Control+=')
  await app.pagina.keyboard.press('Control+=')
  expect(await lista('zoom da interface').inputValue()).toBe('120')

  // The settings are left by the keyboard alone, by making a new site.
  await texto('instruções permanentes para o Claude').focus()
  // The spaces around the text are typed on purpose: after the restart the field must hold it
  // without them.
  await app.pagina.keyboard.type(' escreva com humor ')
  await criarSite(app, 'Padaria')
  await aviso('instruções permanentes salvas — valem já na próxima mensagem, em todo site')
  modelo.responder = () => ({ texto: 'certo' })
  await pedir(app, 'oi')
  // This pedir returns as soon as Enter is pressed, so the request may reach the model only later.
  await expect.poll(() => modelo.pedidos.at(-1)?.model).toBe('claude-opus-5')
  expect(JSON.stringify(modelo.pedidos.at(-1)?.system)).toContain('escreva com humor')

  // The window is closed as a person does it, in the middle of a sentence.
  await app.pagina.keyboard.press('Control+,')
  await texto('a instrução da primeira mensagem').fill('conte de quem é')
  // Set up before the window is closed, or the disconnection could come and go unheard.
  const fim = new Promise(resolver => app.navegador.on('disconnected', resolver))
  // With runBeforeUnload, Playwright lets the page's own closing handlers run and does not wait
  // for the page to be gone. The field still has the focus, so its text must be stored on the way
  // out.
  await app.pagina.close({ runBeforeUnload: true })
  await fim
  // The connection can end before the process does. This waits for its exit, so that two
  // applications never work on the same folder.
  await app.fechar()
  await iniciar()

  await app.pagina.keyboard.press('Control+,')
  expect(await texto('instruções permanentes para o Claude').inputValue()).toBe('escreva com humor')
  expect(await texto('a instrução da primeira mensagem').inputValue()).toBe('conte de quem é')
  expect(await lista('tema').inputValue()).toBe('light')
  expect(await lista('zoom da interface').inputValue()).toBe('120')
  expect(await lista('modelo com que um site novo nasce').inputValue()).toBe('claude-opus-5')

  // When the zoom changes, everything moves; the list stays where the next size can be chosen.
  await lista('zoom da interface').focus()
  // Puts the list at the lower edge of the window, where growing to 150% would push it out of
  // view.
  await lista('zoom da interface').evaluate(zoom => zoom.scrollIntoView({ block: 'end' }))
  await lista('zoom da interface').selectOption('150%')
  // Measuring earlier could still find the old layout, with the list in view for the wrong reason.
  await app.pagina.waitForFunction(() => devicePixelRatio === 1.5)
  const emVista = () =>
    app.pagina.evaluate(() => document.activeElement!.getBoundingClientRect().bottom < innerHeight)
  await expect.poll(emVista).toBe(true)
})

test('clearing the first-message instruction brings the default back, even in place of itself', async () => {
  const instrucao = texto('a instrução da primeira mensagem')
  // The first round clears the text kept from the restart, the second the default that has just
  // come back. There the stored value stays the same, yet the emptied field must be filled again.
  for (const _ of ['edited', 'default']) {
    await instrucao.fill('')
    await app.pagina.keyboard.press('Tab')
    await aviso('instrução salva')
    expect(await instrucao.inputValue()).toBe(INSTRUCAO_PADRAO)
  }
})

test('the shared memory is switched on, removed and made again with the keyboard alone', async () => {
  await chave('os sites sabem uns dos outros').press('Space')
  await aviso('memória compartilhada ligada — índice em cada CLAUDE.md e acervo montado')
  await app.pagina.getByText(/^1 site · \d+ features catalogadas$/).waitFor()
  await botao('apagar').press('Enter')
  await aviso('acervo apagado — dá para montar de novo quando quiser')
  await app.pagina.getByText('ainda não montado').waitFor()
  // The button that was pressed has nothing left to delete, so the focus must move on to this one.
  // The Enter below relies on it, as it goes to whatever has the focus.
  expect(await comFoco()).toBe('atualizar acervo')
  await app.pagina.keyboard.press('Enter')
  await aviso('acervo atualizado — 1 site')
  expect(await comFoco()).toBe('atualizar acervo')
})

/** The answers to two requests of each feature. The last one works with the feature switched off. */
const pedirDasFeatures = () =>
  app.pagina.evaluate(() => {
    const { estudio, scrapper } = window.mivo
    const pedidos = [
      estudio.gerar(crypto.randomUUID(), 'uma home', 2),
      scrapper.projeto('lead'),
      scrapper.testar(),
      scrapper.leads(),
    ]
    // A refusal by rejection becomes its message, so one failing request does not hide the answers
    // of the others.
    return Promise.all(pedidos.map(pedido => pedido.catch((erro: Error) => erro.message)))
  })

test('a feature that is switched off has no door left and refuses its requests at once', async () => {
  // Kept to compare with: leads must answer the same while switched off, and all four must once
  // the features are back.
  const ligadas = await pedirDasFeatures()
  await app.pagina.getByRole('tab', { name: 'Features' }).click()
  await app.pagina.getByRole('checkbox', { name: 'desligar Scrapper' }).press('Space')
  await aviso('Scrapper desligado')
  await app.pagina.getByRole('checkbox', { name: 'desligar Estúdio de referências' }).press('Space')
  await aviso('Estúdio de referências desligado')
  expect(await pedirDasFeatures()).toEqual([
    { ok: false, motivo: 'o Estúdio está desligado' },
    { ok: false, motivo: 'o Scrapper está desligado nas Configurações' },
    'E_FEATURE',
    ligadas.at(-1),
  ])
  expect(await botao('Scrapper').count()).toBe(0)
  await botao(/^Meus sites/).click()
  await botao(/^Padaria/).click()
  // count does not wait, so the site's screen has to be there first, or zero buttons would prove
  // nothing.
  await botao('histórico').waitFor()
  expect(await botao('Estúdio de referências').count()).toBe(0)
  // Switched on from outside the settings screen while the site is open; the button must come back
  // without a reload.
  await app.pagina.evaluate(() => window.mivo.ajustes.set({ features: { estudio: true, scrapper: true } }))
  await botao('Estúdio de referências').waitFor()
  expect(await pedirDasFeatures()).toEqual(ligadas)
})
