// The first minutes of a person with Mivo, on the screen alone: what they see, press and type.
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Aplicacao, abrir, apagar, pastaNova, pedir } from './apoio/aplicacao'
import { atuar } from './demo/roteiro'
import { KEYRING } from './dubles/desktop'
import { Modelo, modeloLocal } from './dubles/modelo'

let pasta: string
let modelo: Modelo
let app: Aplicacao

/**
 * Also used for the restart: the same folder and the same model, so whatever is there afterwards
 * was kept on disk.
 */
const iniciar = async () => {
  app = await abrir({ pasta, env: modeloLocal(modelo), programas: { 'secret-tool': KEYRING } })
}

beforeAll(async () => {
  pasta = await pastaNova()
  modelo = await Modelo.subir()
  // The delay comes after the spread and so replaces any that `atuar` gives.
  modelo.responder = pedido => ({ ...atuar(pedido), demora: 0 })
  await iniciar()
})
afterAll(async () => {
  await app.fechar()
  modelo.fechar()
  await apagar(pasta)
})

const botao = (name: string | RegExp) => app.pagina.getByRole('button', { name, exact: true })
const texto = (procurado: string | RegExp) => app.pagina.getByText(procurado)
const caixa = () => app.pagina.getByRole('textbox', { name: 'mensagem' })

/**
 * Undefined while no view shows a local address. The title is then undefined as well, and a poll
 * simply asks again.
 */
const site = async () => (await app.vistas()).find(vista => vista.url().startsWith('http://127.0.0.1'))
/** As a visitor would read it. */
const tituloDoSite = async () => (await site())?.textContent('h1')

const CORES = ['--marca', '--marca-escura', '--marca-clara', '--marca-fraca']
/** The colours of the site in the preview. */
const coresVistas = async () =>
  (await site())!.evaluate(nomes => {
    // Read from the root element as the browser has it, so a style sheet that was written but not
    // loaded again still gives the old values.
    const estilo = getComputedStyle(document.documentElement)
    return nomes.map(nome => `${nome}: ${estilo.getPropertyValue(nome)}`)
  }, CORES)
async function coresEscritas(): Promise<string[]> {
  const css = await app.ler('projetos/Padaria do Largo/Padaria do Largo - Copy/src/style.css')
  // The colon keeps `--marca` from matching `--marca-escura`. The text has the form that
  // `coresVistas` builds, as in "--marca: #" and the digits, so both lists can be compared
  // directly. A colour that is missing makes this throw.
  return CORES.map(nome => RegExp(`${nome}: #\\w+`).exec(css)![0])
}

test('from the welcome screen to a site of one’s own, changed by a sentence', async () => {
  await texto('A nova forma de criar sites').waitFor()
  await botao('não tenho o Claude aqui — usar chave de API').click()
  await app.pagina.locator('input[type=password]').fill('chave-de-teste')
  await botao('guardar').click()

  await botao('novo site').first().click()
  await app.pagina.getByRole('textbox', { name: 'NOME DO SITE' }).fill('Padaria do Largo')
  await botao('criar uma pasta nova').click()

  await botao('rodar agora').click()
  // A longer limit than for the other polls, since the site has to be started first.
  await expect.poll(tituloDoSite, { timeout: 30_000 }).toBe('Padaria do Largo')

  await pedir(app, 'um site para uma padaria de bairro')
  await texto(/^Pronto, o topo já diz a que o site veio/).waitFor()
  await texto('editou').waitFor()
  // The chat tells what the turn has cost.
  await texto(/^\$0\.00\d\d$/).waitFor()
  await expect.poll(tituloDoSite).toBe('Padaria de bairro')

  // This request makes four edits of one file within a few milliseconds.
  const antes = await coresEscritas()
  await pedir(app, 'outra cor')
  await texto(/^Cor nova no site inteiro/).waitFor()
  // Needed beside the next check: if no edit had been written, file and preview would still agree,
  // on the old colours.
  expect(await coresEscritas()).not.toEqual(antes)
  await expect.poll(coresVistas).toEqual(await coresEscritas())
})

test('a question left waiting is there on return, and all the rest after a restart', async () => {
  await pedir(app, 'quanto pesam os arquivos?')
  await texto('rodar no terminal').waitFor()
  // Typed but not sent, so that leaving the site has both a draft and an open question to keep.
  await caixa().fill('e o telefone')
  await botao('voltar para os sites').click()
  await app.pagina.getByRole('button', { name: /^Padaria do Largo/ }).click()
  // The command is shown again, and the confirmation below still has to reach the agent that asked
  // before the person left.
  await texto('du -ah public src').first().waitFor()
  expect(await caixa().inputValue()).toBe('e o telefone')
  await botao(/^confirmar/).click()
  await texto(/^O que mais pesa vem por último/).waitFor()

  // Waits for the application to end before another one opens the same folder.
  await app.fechar()
  await iniciar()
  await app.pagina.getByRole('button', { name: /^Padaria do Largo/ }).click()
  await texto('um site para uma padaria de bairro').waitFor()
  await texto(/^O que mais pesa vem por último/).waitFor()
  await botao('rodar agora').click()
  // The title that the agent wrote in the first test, now served from the files by a new process.
  await expect.poll(tituloDoSite, { timeout: 30_000 }).toBe('Padaria de bairro')
})
