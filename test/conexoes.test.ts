// Connectors from the catalog and from the public registry, with the true npm and the true agent.
import { readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { findEntry } from '../main/claude/conexoes/catalogo'
import { type Aplicacao, abrir, apagar, conectar, criarSite, pastaNova, pedir } from './apoio/aplicacao'
import { conector, publicarPacotes } from './dubles/conectores'
import { juntarHosts, servirHosts } from './dubles/hosts'
import { Modelo, modeloLocal } from './dubles/modelo'
import { RegistroMcp } from './dubles/registroMcp'

const SEGREDO = 'segredo-da-padaria'

/** Stands in for the bridge to a service that lets the person in, and keeps them in, while the file "entrou" is in the home folder. */
const PONTE = `
  const { appendFileSync, existsSync, writeFileSync } = require('node:fs')
  const entrada = process.env.MCP_REMOTE_CONFIG_DIR + '/tokens.json'
  const entrou = () => existsSync(process.env.HOME + '/entrou')
  if (!existsSync(entrada) || !entrou()) {
    require('node:child_process').spawn(process.execPath, ['-v']) // the browser
    appendFileSync(process.env.HOME + '/abas', 'x')
  }
  const esperar = setInterval(() => {
    if (!entrou()) return
    clearInterval(esperar)
    writeFileSync(entrada, '')
    ${conector('"anotei"')}
  }, 20)`

let pasta: string
let modelo: Modelo
let app: Aplicacao
/**
 * Filled at the end of the setup and run in that order: the application goes first, so that it
 * doesn't lose the model, registry and packages while it still runs.
 */
const fechar: (() => unknown)[] = []

const pacote = (id: string) => findEntry(id)!.pkg

beforeAll(async () => {
  pasta = await pastaNova()
  modelo = await Modelo.subir()
  const registro = await RegistroMcp.subir([
    {
      name: 'example.agenda/horarios',
      description: 'Free hours.',
      remotes: [
        {
          type: 'streamable-http',
          url: 'https://agenda.example/mcp',
          headers: [{ name: 'Authorization', isRequired: true }],
        },
      ],
      websiteUrl: 'https://agenda.example/',
    },
    {
      name: 'example.agenda/clube',
      description: 'Hours of members.',
      remotes: [{ type: 'streamable-http', url: 'https://agenda.example/mcp' }],
    },
  ])
  // The root page answers 200. Any other path gives 401 without an authorization header and 405
  // with one. "clube" declares no such header and so meets the 401, while "horarios" gets past it
  // once a key has been pasted.
  const agenda = await servirHosts({
    'agenda.example': ({ url, headers }, resposta) =>
      resposta.writeHead(url === '/' ? 200 : headers.authorization ? 405 : 401).end('<h1>Horários</h1>'),
  })
  // Packages are published under the names the catalog gives, so the application installs them as
  // it would the real ones. The one for Sanity answers with the length of its token rather than
  // the token, so a test can tell that the key arrived without the key entering the conversation.
  const pacotes = await publicarPacotes(join(pasta, 'casa'), {
    [pacote('pensar')]: conector('"pensei"'),
    [pacote('memoria-mcp')]: conector('"lembrei"'),
    [pacote('notion')]: PONTE,
    [pacote('sanity')]: conector('[process.env.SANITY_API_TOKEN?.length, process.env.SANITY_PROJECT_ID]'),
  })
  const MIVO_HOSTS = await juntarHosts(pasta, [registro.arquivo, agenda.arquivo])
  app = await abrir({ pasta, env: { ...modeloLocal(modelo), MIVO_HOSTS } })
  await conectar(app)
  fechar.push(app.fechar, modelo.fechar, () => registro.fechar(), agenda.fechar, pacotes.fechar)
})
afterAll(async () => {
  for (const um of fechar) await um()
  await apagar(pasta)
})

/**
 * With exact names, "Conexões" on the list of sites and "conexões" inside a site are two different
 * buttons. Mixing up the capital opens the wrong one or finds none.
 */
const botao = (name: string | RegExp) => app.pagina.getByRole('button', { name, exact: true })
const cartao = (name: string) => app.pagina.getByRole('article', { name, exact: true })
const noCartao = (nome: string, acao: RegExp) => cartao(nome).getByRole('button', { name: acao }).click()
/**
 * The same notice can be on the page more than once, and waiting on several matches would throw,
 * so the last one is taken.
 */
const aviso = (texto: string | RegExp) => app.pagina.getByText(texto).last().waitFor()

let usos = 0

/** What connectors, by their ids and names, answer when the agent uses the tool that each of them has. */
async function usar(conexoes: Record<string, string>): Promise<string> {
  // The counter makes the closing text unique, so the wait below can't be satisfied by the end of
  // an earlier turn.
  const fim = `pronto ${++usos}`
  const ferramentas = Object.keys(conexoes).map(id => ({ name: `mcp__${id}__ver`, input: {} }))
  // Two replies are queued for one turn: the tool calls, then the closing text after their
  // results. With no connectors the first has no calls.
  modelo.roteiro.push({ ferramentas }, { texto: fim })
  await pedir(app, 'use as conexões')
  for (const nome of Object.values(conexoes)) await botao(`confirmar usar ${nome}`).click()
  await app.pagina.getByText(fim, { exact: true }).waitFor()
  // The newest request carries the tool results back to the model. Taking just its last two
  // messages keeps answers from earlier turns out of the comparison.
  return JSON.stringify(modelo.pedidos.at(-1)!.messages.slice(-2))
}

test('one connector for all sites and one for this site both answer the agent in its next turn', async () => {
  const { pagina } = app
  await botao('Conexões').click()
  await noCartao('Memória', /^ligar/)
  await aviso('Memória ligado — vale em todos os seus sites')
  await cartao('Memória').getByText('26 tokens/volta').waitFor()
  await criarSite(app, 'Padaria')
  await botao('conexões').click()
  await noCartao('Pensar por etapas', /^ligar/)
  await aviso('Pensar por etapas conectado — o agente já pode usar')
  await pagina.keyboard.press('Escape')
  // The pattern needs "lembrei" before "pensei", which follows the order of the keys in the object
  // passed here.
  expect(await usar({ 'memoria-mcp': 'Memória', pensar: 'Pensar por etapas' })).toMatch(/lembrei.*pensei/)
})

test('Claude works on while a sign-in waits in the browser, also when the service has ended the one before', async () => {
  const casa = join(pasta, 'casa')
  const abas = () => readFile(join(casa, 'abas'), 'utf8')
  const trocar = async (nome: string, acao: RegExp, dito: string) => {
    await botao('conexões').click()
    await noCartao(nome, acao)
    await aviso(dito)
    await app.pagina.keyboard.press('Escape')
  }
  const entrar = async () => {
    const entradas = app.pagina.getByText('Notion: vale no próximo pedido')
    // Counted before the file is written. This helper runs twice and the notice of the first
    // sign-in can still be on the page, so it has to wait for one more rather than for any.
    const antes = await entradas.count()
    await writeFile(join(casa, 'entrou'), '')
    await expect.poll(() => entradas.count()).toBe(antes + 1)
  }
  await trocar('Notion', /^ligar/, 'Notion conectado')
  // The file "entrou" doesn't exist yet, so the bridge is still waiting. This turn must reach its
  // closing text all the same.
  await usar({})
  await entrar()
  expect(await usar({ notion: 'Notion' })).toContain('anotei')

  // Ends the sign-in on the service's side. The token file of the bridge stays, but the bridge
  // asks again when either of the two files is missing.
  await rm(join(casa, 'entrou'))
  await trocar('Pensar por etapas', /^desligar/, 'Pensar por etapas desconectado')
  await usar({})
  // The bridge notes an "x" once per start that needs the browser, so "xx" means that it has
  // started a second time and is waiting again. The further turn below must not open a third tab.
  await expect.poll(abas).toBe('xx')
  await usar({})
  await entrar()
  expect(await usar({ notion: 'Notion' })).toContain('anotei')
  expect(await abas()).toBe('xx')
})

test('each key of a connector is stored, replaced and forgotten, and none is told to anyone else', async () => {
  const { pagina } = app
  // Fills only the fields it is given, then waits for the save button to go, which shows that the
  // form has closed.
  const guardar = async (chaves: Record<string, string>) => {
    await noCartao('Sanity', /chave/)
    for (const [nome, valor] of Object.entries(chaves)) await pagina.getByLabel(nome).fill(valor)
    await pagina.keyboard.press('Enter')
    await cartao('Sanity')
      .getByRole('button', { name: /^guardar/ })
      .waitFor({ state: 'detached' })
  }
  await botao('conexões').click()
  await guardar({ 'API token': SEGREDO, 'Project ID': 'padaria-1' })
  await noCartao('Sanity', /^ligar/)
  await aviso('Sanity conectado — o agente já pode usar')
  // Only the project changes here. The answer below must be "18,padaria-2": the token of 18
  // characters is still there next to the new project.
  await guardar({ 'Project ID': 'padaria-2' })
  expect(await pagina.content()).not.toContain(SEGREDO)
  await pagina.keyboard.press('Escape')
  expect(await usar({ sanity: 'Sanity' })).toContain(`${SEGREDO.length},padaria-2`)

  await botao('conexões').click()
  // Opens the form that holds the button for forgetting, so it has to come first even though no
  // key is replaced.
  await noCartao('Sanity', /^trocar chave/)
  await noCartao('Sanity', /^esquecer/)
  await cartao('Sanity').getByText('falta a chave').waitFor()
  expect(app.erros()).not.toContain(SEGREDO)
  // Asks the application itself which secrets remain. Exactly one name may be left, so both fields
  // of Sanity must be gone and the key for Claude untouched.
  expect(Object.keys(await pagina.evaluate(() => mivo.secrets.status()))).toEqual(['anthropic.apiKey'])
})

test('a server of the public registry is added and switched on, and its page takes the place of the site', async () => {
  const { pagina } = app
  // The search box is already there because the test before leaves the connections open.
  await pagina.getByRole('searchbox').fill('clube')
  await botao('procurar "clube" no registro público').click()
  await noCartao('Clube', /^baixar/)
  await noCartao('Clube', /^ligar/)
  await aviso(/não ligou o Clube: o serviço pede que você entre/)
  await pagina.getByRole('searchbox').fill('horarios')
  await botao('procurar "horarios" no registro público').click()
  await noCartao('Horarios', /^baixar/)
  await aviso('"Horarios" está aqui — ligue no cartão dela')
  await noCartao('Horarios', /^colar a chave/)
  // Typed straight to the keyboard, so this also requires that the button has put the focus in the
  // key field.
  await pagina.keyboard.type(SEGREDO)
  await pagina.keyboard.press('Enter')
  await aviso('chave do Horarios')
  await noCartao('Horarios', /^ligar/)
  await aviso('Horarios ligado — vale em todos os seus sites')
  await noCartao('Horarios', /^abrir a tela/)
  // The address is read from the application's views, since the server's page is shown in a view
  // of its own and not within the page under test.
  const telas = async () => (await app.vistas()).map(vista => vista.url())
  await expect.poll(telas).toContain('https://agenda.example/')
  await botao('fechar ferramenta').click()
  await expect.poll(telas).not.toContain('https://agenda.example/')

  await botao('conexões').click()
  // The connector was switched on for all sites, so it is switched off for all of them before
  // being removed from the list of sites.
  await noCartao('Horarios', /^desligar em todos/)
  await aviso('Horarios desligado')
  await pagina.keyboard.press('Escape')
  await botao('voltar para os sites').click()
  await botao('Conexões').click()
  await noCartao('Horarios', /^remover/)
  await botao('remover a conexão').click()
  await aviso('Horarios removido desta máquina')
  await cartao('Horarios').waitFor({ state: 'detached' })
})
