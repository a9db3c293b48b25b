// Twenty businesses a day, from the person's own WhatsApp: connected with the phone, started by hand, stopped by anything odd.
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Aplicacao, abrir, apagar, conectar, pastaNova } from './apoio/aplicacao'
import { leadDeTeste } from './apoio/lead'
import { Modelo, modeloLocal } from './dubles/modelo'
import { fusoDoMeioDia, servirWhatsapp, type WhatsappDeTeste } from './dubles/whatsapp'

/**
 * Falling scores, from 90 for Pedra to 87 for Duna, and numbers that differ in the last digit,
 * from 7170 to 7173.
 */
const LEADS = ['Pedra', 'Areia', 'Concha', 'Duna'].map((nome, i) =>
  leadDeTeste(nome, { telefone: `(13) 90294-717${i}`, cidade: 'Santos', temWhatsapp: true, score: 90 - i }),
)
// A text meant for e-mail, which must not be what Pedra gets on WhatsApp.
LEADS[0]!.abordagemPorEmail = 'Prezados, bom dia.'
// 800 characters, which is too long for the campaign. This is why four leads give a count of three
// below.
LEADS[3]!.abordagem = 'Oi! '.repeat(200)

let pasta: string
let whatsapp: WhatsappDeTeste
let modelo: Modelo
let app: Aplicacao

/**
 * The time zone is worked out anew at each start, so the restart gets its own.
 */
async function iniciar(): Promise<void> {
  app = await abrir({
    pasta,
    env: { TZ: fusoDoMeioDia(), MIVO_HOSTS: whatsapp.arquivo, ...modeloLocal(modelo) },
  })
  await app.pagina.setViewportSize({ width: 1440, height: 900 })
}

beforeAll(async () => {
  pasta = await pastaNova()
  whatsapp = await servirWhatsapp()
  modelo = await Modelo.subir()
  await mkdir(join(pasta, 'dados', 'scrapper'), { recursive: true })
  // Written before the application starts, so that the leads are there when it first reads them.
  await writeFile(join(pasta, 'dados', 'scrapper', 'leads.json'), JSON.stringify(LEADS))
  await iniciar()
  await conectar(app)
  // `botao` is declared further down, which works because the hooks run only after the whole
  // module has been evaluated.
  await botao('Scrapper').click()
})
afterAll(async () => {
  await app.fechar()
  modelo.fechar()
  await whatsapp.fechar()
  await apagar(pasta)
})

const botao = (name: string | RegExp) => app.pagina.getByRole('button', { name, exact: true })
const aba = (name: string | RegExp) => app.pagina.getByRole('tab', { name })
const naTela = (texto: string | RegExp) => app.pagina.getByText(texto).first().waitFor()

test('nothing is sent before the phone has read the code', async () => {
  await aba('Campanha').click()
  await naTela('o WhatsApp não está conectado')
  await botao('conectar na aba WhatsApp').click()
  await naTela('não conectado')
  await whatsapp.escanear()
  await naTela('a campanha manda por aqui')
})

test('the first message leaves as the template says, and the next one waits', async () => {
  await aba('Campanha').click()
  await app.pagina.getByPlaceholder(/^Olá \{\{nome\}\}/).fill('Oi, {{nome}}! Posso mostrar um site?')
  await naTela('Oi, Pedra! Posso mostrar um site?')
  await naTela('1 mensagem longa demais para a campanha: Duna.')
  await botao('disparar campanha').click()
  await naTela('1 de 3')
  await naTela(/^próximo em/)
  // The list has to match in length too, so this also proves that nobody else was written to. The
  // number is stripped of its punctuation and has 55 in front.
  expect(whatsapp.enviadas).toMatchObject([
    { numero: '5513902947170', texto: 'Oi, Pedra! Posso mostrar um site?' },
  ])
})

test('after a restart it waits for the person, and nobody is written to twice', async () => {
  // The file is changed while nothing is running, so the application cannot write its own state
  // over it.
  await app.fechar()
  // The second one has turned out to have no WhatsApp.
  const arquivo = join(pasta, 'dados', 'scrapper', 'campanha.json')
  const campanha = JSON.parse(await readFile(arquivo, 'utf8'))
  // Index 1 is Areia, the next one after Pedra.
  campanha.alvos[1].estado = 'sem-whatsapp'
  await writeFile(arquivo, JSON.stringify(campanha))
  await iniciar()
  await conectar(app)
  await botao('Scrapper').click()
  await aba('Campanha').click()
  await naTela('a campanha parou — o Mivo foi fechado antes do fim')
  await aba(/^já enviados/).click()
  await naTela('Pedra')
  await botao('devolver Areia à fila').click()
  await aba(/^a enviar 2/).click()
  // Areia comes back at the end of the queue. Duna is listed as well, though the tab counts only
  // the two that can be sent.
  expect(await app.pagina.locator('.alvo strong').allTextContents()).toEqual(['Concha', 'Duna', 'Areia'])
  await aba('WhatsApp').click()
  // No code is read this time: the connection has to survive the restart, and the campaign needs
  // it before it can go on.
  await naTela('a campanha manda por aqui')
  await aba('Campanha').click()
  await botao('continuar com os 2 que faltam').click()
  await naTela('0 de 2')
  // Still the one message from before the restart. The count above begins at 0 of 2, without
  // Pedra.
  expect(whatsapp.enviadas).toHaveLength(1)
  // The next test begins with a stopped campaign and the same two left.
  await botao('parar a campanha').click()
  await naTela('a campanha parou — você parou a campanha')
})

test('when WhatsApp restricts the account, nothing offers to go on before the person says that it is over', async () => {
  await botao('continuar com os 2 que faltam').click()
  await naTela('0 de 2')
  whatsapp.restringir({ onde: 'dialogo', texto: 'Sua conta está restrita no momento' })
  await naTela('a campanha parou — o WhatsApp restringiu a sua conta')
  await naTela('conta restrita')
  // `count` does not wait, so the two notices above have to be on the screen first. Otherwise it
  // could be zero only because nothing had been drawn yet.
  expect(await botao(/^(continuar|disparar)/).count()).toBe(0)
  await botao('o WhatsApp já me liberou').click()
  await botao('disparar campanha').waitFor()
  // One message in all three runs: the restriction came before any other had left.
  expect(whatsapp.enviadas).toHaveLength(1)
})
