/*
 * Tests the review link from both ends: the requests that the app makes, and the page that a
 * client opens on a phone. The first test drives a real browser against a real development server,
 * and follows comments from a tap to the event, the list and the prompt for the agent. The second
 * does without a browser and reads a static site through the link with plain requests. Both start
 * the site through `rodar`, which also sees to stopping it, and get their handlers from `atender`.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { devices } from 'playwright-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import { abrirNavegador } from '../../test/apoio/navegador'
import { pastaDoTeste } from '../../test/apoio/pasta'
import { novoSite } from '../../test/apoio/site'
import { sitesDoTeste } from '../../test/apoio/sitesDoTeste'
import type { ProjectRecord } from '../site/projetos/projeto'
import { iniciarSite, pararSite } from '../site/servidor/servidores'
import type { HandlerDeps } from './deps'
import { revisao } from './revisao'

/**
 * Vitest moves `vi.mock` above the imports, so the function that its factory uses has to be
 * hoisted as well.
 */
const { enviar } = vi.hoisted(() => ({ enviar: vi.fn() }))
vi.mock('../base/eventos', () => ({ enviar }))

/** Stands for this machine's address on the network, another one than the site's. macOS has no second one of its own. */
const NA_REDE = process.platform === 'darwin' ? 'localhost' : '127.0.0.2'

/** A new site on the real development server, with a script that brings a style and a package. */
async function rodarSite(): Promise<ProjectRecord> {
  // The style and the package are what a server reached by another host name could fail to bring;
  // the title and the colour show later that both came.
  const site = await novoSite(await pastaDoTeste(), 'Padaria')
  await writeFile(join(site.realRoot, 'src', 'cor.css'), 'h1 { color: rgb(1, 2, 3) }')
  const script = "import './cor.css'; import { version } from 'react'; document.title = 'React ' + version"
  await writeFile(join(site.realRoot, 'src', 'form.js'), script)
  await rodar(site)
  return site
}

async function rodar(site: ProjectRecord): Promise<void> {
  // Registered before the start, so a site that fails to come up is stopped too.
  onTestFinished(() => pararSite(site.id))
  const palco = { log: () => {}, etapa: () => {}, mostrar: async () => {} }
  expect((await iniciarSite(site, null, palco)).running).toBe(true)
}

/**
 * There is no agent and no window here, which is why the events below are expected with null as
 * their first argument.
 */
const atender = (realRoot: string) =>
  revisao({
    sites: sitesDoTeste(() => ({ realRoot })),
    runtimes: { get: () => undefined },
    mainWindow: () => null,
  } as unknown as HandlerDeps)

test('a client taps a part of the site on their phone and says what to change', async () => {
  const { id: projectId, realRoot } = await rodarSite()
  const pedir = atender(realRoot)
  // Puts the other address into the link and keeps port, path and query, so the browser comes in
  // as a phone on the network would.
  const abrir = async () => {
    const aberta = await pedir.REVISAO_ABRIR({ projectId, minutos: 5 })
    if (!aberta.ok) throw new Error(aberta.motivo)
    return Object.assign(new URL(aberta.url), { hostname: NA_REDE }).href
  }
  onTestFinished(() => pedir.REVISAO_PARAR({ projectId }))

  const navegador = await abrirNavegador()
  onTestFinished(() => navegador.close())
  // The phone's profile has touch, without which `tap` would throw.
  const celular = await navegador.newContext(devices['iPhone 13'])
  const pagina = await celular.newPage()
  const link = await abrir()
  await pagina.goto(link)
  const site = pagina.frameLocator('iframe')
  const titulo = site.getByRole('heading', { name: 'Padaria' })
  const campo = pagina.getByPlaceholder('o que mudar aqui?')
  const enviarComentario = () => pagina.getByRole('button', { name: 'enviar' }).tap()
  // Tried again for up to 10 seconds, as script and style arrive after the page itself.
  await vi.waitFor(async () => {
    expect(await titulo.evaluate(({ ownerDocument }) => ownerDocument.title)).toMatch(/^React \d/)
    expect(await titulo.evaluate(titulo => getComputedStyle(titulo).color)).toBe('rgb(1, 2, 3)')
  }, 10_000)
  expect(await campo.isVisible()).toBe(false)

  await titulo.tap()
  await campo.fill(' maior ')
  // A comment that can't be sent has to stay in the field, as typed and with its spaces, so that a
  // second tap sends it.
  await celular.setOffline(true)
  await enviarComentario()
  await pagina.getByText('não foi enviado').waitFor()
  expect(await campo.inputValue()).toBe(' maior ')
  await celular.setOffline(false)
  await enviarComentario()
  await pagina.getByText('comentário enviado').waitFor()
  expect(await campo.isVisible()).toBe(false)

  // A tap on the section itself, beside what is in it.
  await site.locator('#servicos').tap({ position: { x: 2, y: 2 } })
  await campo.fill('sem isto')
  await enviarComentario()
  await campo.waitFor({ state: 'hidden' })
  // A link leads nowhere while the site is looked through.
  await site.getByRole('link', { name: 'Ver serviços' }).tap()
  // The tap on the link opens the comment field, as any other tap does. Following an anchor would
  // have left its hash in one of the two frames, the page and the site within it.
  await campo.waitFor()
  expect(pagina.frames().map(quadro => new URL(quadro.url()).hash)).toEqual(['', ''])
  await campo.fill('nada')
  await pagina.getByRole('button', { name: 'cancelar' }).tap()
  expect(await campo.isVisible()).toBe(false)

  // A heading is named by its tag and text, a section by its id and a shortened text. The spaces
  // around `maior` are gone by now.
  const comentarios = [
    { seletor: 'h1 “Padaria”', texto: 'maior' },
    { seletor: expect.stringMatching(/^#servicos “.+…”$/), texto: 'sem isto' },
  ]
  // Lists of different length don't match, so this also shows that neither the failed sending nor
  // the cancelled comment led to an event.
  expect(enviar.mock.calls).toMatchObject(
    comentarios.map(dito => [null, 'REVISAO_COMENTARIO', { ...dito, projectId }]),
  )
  expect((await pedir.REVISAO_COMENTARIOS({ projectId })).comentarios).toMatchObject(comentarios)

  // A new link ends the old one, whose address no longer answers at all: `fetch` rejects instead
  // of giving a status. The comments made through the old link stay.
  const novo = await abrir()
  await expect(fetch(link)).rejects.toThrow()
  expect((await fetch(novo)).status).toBe(200)
  const lida = await pedir.REVISAO_COMENTARIOS({ projectId })
  // The query is compared rather than the whole address, as `abrir` has changed the host name.
  expect(lida).toEqual({
    link: { url: expect.stringContaining(new URL(novo).search), expiraEm: expect.any(String) },
    comentarios: [expect.objectContaining(comentarios[0]), expect.objectContaining(comentarios[1])],
    prompt: expect.stringMatching(/\n1\. em h1 “Padaria”: maior\n2\. em #servicos .*: sem isto$/),
  })

  // What the person has seen to stays readable, and isn't asked of the agent again.
  const ids = [lida.comentarios[0]!.id]
  await pedir.REVISAO_TRATAR({ projectId, ids, tratado: true })
  const depois = await pedir.REVISAO_COMENTARIOS({ projectId })
  expect(depois.comentarios).toMatchObject([{ texto: 'maior', tratado: true }, { texto: 'sem isto' }])
  // The comment that was seen to is gone from the prompt, and the numbering starts at 1 again with
  // the one that is left.
  expect(depois.prompt).toMatch(/\n\n1\. em #servicos .*: sem isto$/)
}, 60_000)

test('a site of plain pages has a link too, while it’s on air', async () => {
  const realRoot = await pastaDoTeste()
  await writeFile(join(realRoot, 'sobre.html'), '<h1>Clínica</h1>')
  const projectId = 'clinica'
  const pedir = atender(realRoot)
  const abrir = () => pedir.REVISAO_ABRIR({ projectId, minutos: 5 })
  // The link needs a running site, and the refusal says what to do first.
  expect(await abrir()).toEqual({ ok: false, motivo: 'rode o preview antes de gerar o link' })

  await rodar({ id: projectId, realRoot, tipo: 'estatico' } as ProjectRecord)
  const aberta = await abrir()
  if (!aberta.ok) throw new Error(aberta.motivo)
  // The page behind the link names the entrance to the site in `data-entrada`. Just the host name
  // is added in front of it, so the port comes from there too.
  const [, entrada] = /data-entrada="(.+?)"/.exec(await (await fetch(aberta.url)).text())!
  const site = `http://${new URL(aberta.url).hostname}${entrada}`
  // The redirect isn't followed, as the cookie is on this first answer. Of `a=1; Path=/` just
  // `a=1` is sent back.
  const cookie = (await fetch(site, { redirect: 'manual' })).headers.get('set-cookie')!.split(';')[0]!
  // The root address gives `sobre.html`, the one page there is, with its text unchanged.
  expect(await (await fetch(new URL('/', site), { headers: { cookie } })).text()).toBe('<h1>Clínica</h1>')

  pedir.REVISAO_PARAR({ projectId })
  // Stopping takes the link away, while the comments can still be asked for.
  expect((await pedir.REVISAO_COMENTARIOS({ projectId })).link).toBeNull()
})
