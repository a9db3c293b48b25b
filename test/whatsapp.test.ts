// The person's own WhatsApp over the Scrapper's screen: it is seen only where it belongs, and connected until they say otherwise.
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Aplicacao, abrir, conectar } from './apoio/aplicacao'
import { servirWhatsapp, type WhatsappDeTeste } from './dubles/whatsapp'

let whatsapp: WhatsappDeTeste
let app: Aplicacao
beforeAll(async () => {
  whatsapp = await servirWhatsapp()
  app = await abrir({ env: { MIVO_HOSTS: whatsapp.arquivo } })
  await conectar(app)
  // botao is declared below as a const, which is fine since the hook runs after the module has
  // been evaluated.
  await botao('Scrapper').click()
})
afterAll(async () => {
  await app.fechar()
  await whatsapp.fechar()
})

const botao = (name: string) => app.pagina.getByRole('button', { name, exact: true })
const aba = (name: string) => app.pagina.getByRole('tab', { name })
const naTela = (texto: string) => app.pagina.getByText(texto).first().waitFor()
/**
 * Asks the app whether the view is visible, as the page of WhatsApp lies over the app's own and
 * can't be found among its elements.
 */
const seVe = () => app.pagina.evaluate(async () => (await window.mivo.scrapper.zapEstado()).visivel)

test('a page that can’t be reached is tried again by itself', async () => {
  // Set before the tab is opened, so that the very first attempt fails.
  whatsapp.foraDoAr = true
  await aba('WhatsApp').click()
  await naTela('não abriu')
  // Nothing is clicked from here on. The QR can only appear if the app tries again on its own.
  whatsapp.foraDoAr = false
  await naTela('leia o QR abaixo')
})

test('the page is there as it was after another tab and a dialog', async () => {
  await whatsapp.escanear()
  await naTela('a campanha manda por aqui')
  // Counted after the login, so that any later loading of the page shows as an extra visit at the
  // end.
  const visitas = whatsapp.visitas.length
  await aba('Buscar').click()
  await expect.poll(seVe).toBe(false)
  await aba('WhatsApp').click()
  await expect.poll(seVe).toBe(true)
  // The shortcut opens a dialog, and the view has to make way for it and come back when it is
  // cancelled.
  await app.pagina.keyboard.press('Control+n')
  await expect.poll(seVe).toBe(false)
  await botao('cancelar').click()
  await expect.poll(seVe).toBe(true)
  expect(whatsapp.visitas).toHaveLength(visitas)
})

test('who disconnects has to read the QR again, also after the phone has ended the login', async () => {
  await botao('desconectar').click()
  await naTela('conta desconectada')
  await naTela('leia o QR abaixo')
  await whatsapp.escanear()
  await naTela('a campanha manda por aqui')
  // This time the login ends on the side of WhatsApp, without a click in the app, and the app has
  // to notice it and ask for the QR again.
  whatsapp.sair()
  await naTela('leia o QR abaixo')
})
