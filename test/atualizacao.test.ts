// A new version of Mivo from the news to the restart: with the real client, signed packages, and an installed file that
// is really replaced and opened.
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { type Aplicacao, abrir, apagar, conectar, pastaNova } from './apoio/aplicacao'
import { KEYRING } from './dubles/desktop'
import { Lancamentos } from './dubles/lancamentos'
import { Modelo, modeloLocal } from './dubles/modelo'

/** The new version. It tells when it is opened, and not only installed. Its length makes percents easy. */
const NOVA = '#!/bin/sh\n[ "$APPIMAGE_EXIT_AFTER_INSTALL" ] || echo 2.0.0 > "$0.aberta"\n'.padEnd(1_000, '#')

let pasta: string
let lancamentos: Lancamentos
let modelo: Modelo
let app: Aplicacao

beforeAll(async () => {
  pasta = await pastaNova()
  await mkdir(join(pasta, 'cardapio'))
  await writeFile(join(pasta, 'cardapio/index.html'), '<title>Cardápio</title><p>Pão de queijo</p>')
  lancamentos = await Lancamentos.subir(pasta)
  await lancamentos.publicar('2.0.0', NOVA)
  modelo = await Modelo.subir()
})
beforeEach(async () => {
  app = await abrir({
    pasta,
    programas: { 'secret-tool': KEYRING },
    respostas: [join(pasta, 'cardapio')],
    env: {
      ...modeloLocal(modelo),
      MIVO_ATUALIZADOR: lancamentos.atualizador,
      APPIMAGE: lancamentos.instalada,
    },
  })
})
afterEach(async () => {
  await app.fechar()
  await rm(aberta(), { force: true })
})
afterAll(async () => {
  lancamentos.fechar()
  modelo.fechar()
  await apagar(pasta)
})

const aberta = () => `${lancamentos.instalada}.aberta`
const abriuANova = () =>
  expect.poll(() => readFile(aberta(), 'utf8').catch(() => ''), { timeout: 30_000 }).toBe('2.0.0\n')

const procurar = () => app.pagina.evaluate(() => window.mivo.atualizacao.procurar())
/** Sends a request to the agent of a site that isn't open. */
const pedirSemAbrir = () =>
  app.pagina.evaluate(async () => {
    const [site] = await window.mivo.projects.list()
    await window.mivo.agent.send(site!.id, 'oi')
  })
const faixa = () => app.pagina.getByRole('region', { name: 'atualização do Mivo' })
const botao = (nome: string | RegExp) => app.pagina.getByRole('button', { name: nome })

test('one click on the badge goes all the way, and waits for an agent, its review and what comes of that', async () => {
  const { pagina } = app
  await conectar(app)
  await procurar()
  await faixa().getByText('uma versão nova do Mivo está disponível').waitFor()

  // A download that fails can be tried again.
  let cair = () => {}
  lancamentos.entregar = (pacote, res) => {
    res.write(pacote.slice(0, 400))
    // The client tells how far it is once a second.
    setTimeout(() => res.write(pacote.slice(400, 496)), 1_100)
    cair = () => res.destroy()
  }
  await botao('baixar').click()
  await faixa().getByText('baixando a versão nova… 50% — pode continuar trabalhando').waitFor()
  await botao('baixando… 50% clique para atualizar').waitFor()
  cair()
  await pagina.getByText('não deu para baixar a versão nova. tente de novo').waitFor()
  await faixa().getByRole('button', { name: 'baixar' }).waitFor()

  lancamentos.entregar = (pacote, res) => res.end(pacote)
  await botao('dispensar').press('Enter')
  expect(await faixa().count()).toBe(0)
  expect(await pagina.evaluate(() => document.activeElement?.textContent)).toBe('Meus sites')

  modelo.responder = ({ messages }) => {
    if (!JSON.stringify(messages.at(-1)).includes('A revisão automática reprovou'))
      return { texto: ['vou ', 'ver'], demora: 1_000 }
    return { texto: 'não achei' }
  }
  await pagina.evaluate(() => window.mivo.projects.abrir('pasta', 'Cardápio'))
  await pedirSemAbrir()
  await botao('atualização disponível').click()
  await botao('atualização pronta o agente está trabalhando — o Mivo reinicia quando ele terminar').waitFor()
  expect(await faixa().count()).toBe(0)
  await abriuANova()
  // What the person asked for, and the two repairs that the reviews asked for.
  expect(modelo.pedidos).toHaveLength(3)
})

test('the banner downloads and then restarts at once, whatever an agent does', async () => {
  await procurar()
  await botao('baixar').click()
  modelo.responder = () => ({ texto: 'um dia', demora: 60_000 })
  await pedirSemAbrir()
  await botao('reiniciar agora').click()
  await app.pagina.getByText('fechando para atualizar…').waitFor()
  await abriuANova()
})
