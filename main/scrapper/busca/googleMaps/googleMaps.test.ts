// The map's page as it comes, and as it may come one day: in a real Chromium, and read by the true agent.
import { BrowserWindow } from 'electron'
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { apagar, pastaNova } from '../../../../test/apoio/aplicacao'
import { fecharCamada, subirCamada } from '../../../../test/apoio/camada'
import { desviar } from '../../../../test/apoio/desviar'
import { type Empresa, lerComoClaude, type Mapa, servirGoogleMaps } from '../../../../test/dubles/googleMaps'
import { ambienteDoAgente, Modelo } from '../../../../test/dubles/modelo'
import { resolveClaudeBinary } from '../../../aplicativo/maquina/claude'
import { usarPastaDeDados } from '../../../base/disco/dados'
import { allEnded, killAll } from '../../../base/processos/encerrar'
import { installGlobalWebContentsGuards } from '../../../base/security/windows/windows'
import { analisarLead } from '../../analise/analise'
import type { ClaudeDoScrapper } from '../../claude/perguntar'
import { comEndereco } from '../../leads/lead'
import { juntar } from '../../leads/leads'
import { buscarNoGoogleMaps, urlDaBusca } from './googleMaps'
import { criarVistaDoMapa } from './vista'

const SANTOS = { lat: -23.5, lng: -46.3331, raioKm: 10, rotulo: 'Santos' }
const PALCO = { x: 100, y: 100, width: 1000, height: 450 }

/**
 * Odd shops have a site, and the third is an ad. Adding 10 keeps the phone's ending at four
 * digits: shop 3 gets 3222-1213.
 */
const loja = (i: number): Empresa => ({
  nome: `Pet ${i} & Cia`,
  categoria: 'Pet shop',
  endereco: `R. Bahia, ${i}`,
  telefone: `(13) 3222-12${i + 10}`,
  nota: '4,6',
  avaliacoes: '1.210',
  site: i % 2 ? `http://www.pet${i}.com.br/` : undefined,
  anuncia: i === 3,
})
/**
 * Thirty cards make two batches, of 20 and of 10, so a full search takes two turns of Claude's.
 */
const LOJAS = Array.from({ length: 30 }, (_, i) => loja(i))

let pasta: string
let mapa: Mapa
let modelo: Modelo
let janela: BrowserWindow
let ia: ClaudeDoScrapper

beforeAll(async () => {
  pasta = await pastaNova()
  usarPastaDeDados(pasta)
  mapa = await servirGoogleMaps(() => LOJAS)
  await desviar(mapa.arquivo)
  await subirCamada(pasta)
  installGlobalWebContentsGuards()
  janela = new BrowserWindow({ width: 1200, height: 800 })
  modelo = await Modelo.subir()
  // The agent's environment is made from the running model, so `Modelo.subir` has to come first.
  ia = { claudeBinary: resolveClaudeBinary(), env: ambienteDoAgente(modelo, pasta), cwd: pasta }
})
beforeEach(() => {
  modelo.responder = lerComoClaude
  modelo.pedidos.length = 0
  // Vitest calls the returned function after the test, which writes back the values that the test
  // has overwritten on the shared `mapa`.
  const deAntes = { ...mapa }
  return () => void Object.assign(mapa, deAntes)
})
afterAll(async () => {
  // The agent works in `pasta` and talks to `modelo`, so its processes must have ended before
  // either goes.
  killAll()
  await allEnded()
  modelo.fechar()
  await fecharCamada()
  await mapa.fechar()
  await apagar(pasta)
})

/**
 * Each call makes a view of its own in the shared window. `etapas` gathers the steps of all
 * searches made through the same call.
 */
function abrir() {
  const vista = criarVistaDoMapa(janela)
  onTestFinished(() => vista.view.webContents.close())
  const etapas: string[] = []
  return {
    vista,
    etapas,
    // No business counts as known here, so none is set aside in `conhecidos`.
    buscar(nicho = 'Pet shop', alvo = 60, continua = () => true) {
      const aoAndar = (etapa: string) => void etapas.push(etapa)
      const conhecido = () => false
      return buscarNoGoogleMaps(vista, ia, { nicho, pin: SANTOS, alvo, conhecido, continua, aoAndar })
    },
  }
}

test('a search is asked for as a person would, with the whole circle in sight', () => {
  const url = (nicho: string, mais = {}) => urlDaBusca({ nicho, pin: { ...SANTOS, ...mais } })
  expect(url('Pet  shop & café')).toBe(
    'https://www.google.com/maps/search/Pet+shop+%26+caf%C3%A9+Santos/@-23.500000,-46.333100,12.12z?hl=pt-BR&gl=BR',
  )
  // Each doubling of the radius takes one off the zoom: 15.44 at 1 km less log2(10), 3.32, is
  // 12.12 at 10 km. At 50 km that would be 9.80, but 10 is expected.
  expect(url('Padaria', { rotulo: '', raioKm: 1 })).toContain('/Padaria/@-23.500000,-46.333100,15.44z?')
  expect(url('Padaria', { raioKm: 50 })).toContain(',10z?')
})

test('the list is scrolled to its end, and each business becomes one lead with the site that its card links', async () => {
  const { vista, buscar, etapas } = abrir()
  vista.mover(PALCO)
  const { leads, ...resto } = await buscar()
  expect(leads.map(({ nome }) => nome)).toEqual(LOJAS.map(({ nome }) => nome))
  expect(leads[3]).toMatchObject({
    nicho: 'Pet shop',
    telefone: '(13) 3222-1213',
    site: 'https://www.pet3.com.br',
    avaliacao: 4.6,
    numAvaliacoes: 1210,
    cidade: 'Santos',
    fonte: 'local',
  })
  // The shops with even numbers count as having no site, because other cards of their trade do
  // name one.
  expect(leads.filter(({ temSite }) => temSite)).toHaveLength(15)
  expect(resto).toMatchObject({
    conhecidos: [],
    gasto: { entrada: 200, saida: 40 },
    erros: [],
    falha: '',
    barrado: false,
  })
  // The whole list is compared, so a step that is told twice or out of order fails too.
  expect(etapas).toEqual([
    'abrindo o mapa em Santos',
    ...[8, 16, 24, 30].map(n => `${n} encontrados no mapa`),
    'lendo 1 de 2',
    'lendo 2 de 2',
  ])
})

test('where cards never name a site, the business’s own page on the map is asked', async () => {
  // `calaOSite` keeps the site off the card. As no bar's card names one, `semResposta` can't rule
  // out a site for any of the three.
  const bar = (i: number, mais: Partial<Empresa>): Empresa => ({
    nome: `Bar ${i}`,
    categoria: 'Bar',
    endereco: `R. Bahia, ${i}`,
    calaOSite: true,
    ...mais,
  })
  const bares = [
    bar(0, { site: 'http://www.bar0.com.br/' }),
    bar(1, { site: 'https://linktr.ee/bar1' }),
    bar(2, {}),
  ]
  mapa.achar = () => bares
  const { buscar, vista } = abrir()
  const { leads } = await buscar('Bar')
  expect(leads).toMatchObject([
    { site: 'https://www.bar0.com.br', temSite: true },
    { site: '', perfil: 'https://linktr.ee/bar1', temSite: false, categoria: 'sem_presenca' },
    { site: '', perfil: '', temSite: false },
  ])

  // One that is stored, and of which nobody knows, is asked about before anything is said to it.
  const [, comPerfil] = leads.map(lead => comEndereco(lead, undefined))
  await juntar([comPerfil!])
  expect(comPerfil).toMatchObject({ temSite: true, perfil: '' })
  expect(await analisarLead(comPerfil!.id)).toMatchObject({
    temSite: false,
    perfil: 'https://linktr.ee/bar1',
  })

  // Nobody knows, so nothing is claimed.
  mapa.semFichas = true
  // Here `temSite: true` stands for not knowing: even the third bar, which has no site, isn't said
  // to lack one.
  expect((await buscar('Bar')).leads).toMatchObject(bares.map(() => ({ site: '', temSite: true })))
  vista.esconder()
})

test('the page works on at its last size while nobody sees it, and is gone after the search', async () => {
  const { vista, buscar } = abrir()
  vista.mover(PALCO)
  // An empty rectangle hides the view, but its last real size, 1000 by 450, must be remembered for
  // the search.
  vista.mover({ x: 0, y: 0, width: 0, height: 0 })
  const { view } = vista
  expect(view.getBounds().width).toBe(0)
  const busca = buscar('Pet shop', 20)
  // At -999 and -449 a single pixel of the view stays inside the window, and the page must still
  // not count itself as hidden.
  expect(view.getBounds()).toEqual({ x: -999, y: -449, width: 1000, height: 450 })
  await vi.waitFor(async () =>
    expect(await vista.ler('[innerWidth, innerHeight, document.hidden]')).toEqual([1000, 450, false]),
  )
  vista.mover(PALCO)
  expect(view.getBounds()).toEqual(PALCO)
  // From y -500, a height of 450 ends at -50, above the window, so the view is parked just as with
  // an empty rectangle.
  vista.mover({ ...PALCO, y: -500 })
  expect(view.getBounds().x).toBe(-999)
  expect((await busca).leads).toHaveLength(20)

  vista.esconder()
  // Once the view is hidden for good, moving it must not bring it back.
  vista.mover(PALCO)
  expect(view.getBounds().width).toBe(0)
  await vi.waitFor(() => expect(view.webContents.getURL()).toBe('about:blank'))
})

test('only what Google itself calls empty is an empty result', { timeout: 30_000 }, async () => {
  const mudou = expect.stringMatching(/^a página do Google Maps mudou/)
  // For each search term, the errors expected and what is done to the page. The replacements match
  // the fake page's source word for word, so they must change along with it.
  const paginas: Record<string, [erros: string[], mudar: (pagina: string) => string]> = {
    nada: [[], pagina => pagina],
    uma: [[expect.stringMatching(/^o Google Maps abriu uma empresa só/)], pagina => pagina],
    'sem lista': [[mudou], pagina => pagina.replace("role: 'feed'", "role: 'list'")],
    'sem links': [[mudou], pagina => pagina.replace('href: link', "'data-href': link")],
    'sem texto': [[mudou], pagina => pagina.replace("class: 'texto'", "class: 'texto', hidden: ''")],
    parada: [['a lista de resultados não carregou.'], () => '<p>Google Maps</p>'],
  }
  // The map is asked for the niche together with the pin's label, which is cut off again to find
  // the row.
  const nicho = (termo: string) => termo.replace(' Santos', '')
  mapa.mudar = (pagina, termo) => paginas[nicho(termo)]![1](pagina)
  // Terms other than these two give `slice(0, undefined)`, which is all thirty shops.
  mapa.achar = termo => LOJAS.slice(0, { nada: 0, uma: 1 }[nicho(termo)])
  // All six searches run at once, each in its own view. That works because the shared `mapa` picks
  // its answer by the term.
  const lidos = Object.keys(paginas).map(async nicho => [nicho, (await abrir().buscar(nicho)).erros])
  expect(Object.fromEntries(await Promise.all(lidos))).toEqual(
    Object.fromEntries(Object.entries(paginas).map(([nicho, [erros]]) => [nicho, erros])),
  )
  // None of these pages may cost a turn of Claude's.
  expect(modelo.pedidos).toEqual([])
})

test.each([
  ['at once', 0, 0],
  ['while the list is scrolled, which keeps what was read', 1, 8],
])('taken for a robot %s, it asks nothing more', async (_quando, restam, lidos) => {
  mapa.restam = restam
  const { buscar, vista } = abrir()
  const { leads, erros, barrado } = await buscar()
  // The 8 leads are the first stretch of the list, read before the check came up. They are kept
  // although the search was stopped.
  expect(leads).toHaveLength(lidos)
  expect({ erros, barrado }).toEqual({
    erros: [expect.stringContaining('verificação antirrobô')],
    barrado: true,
  })
  expect(vista.view.webContents.getURL()).toContain('/sorry/index')
})

test('whoever accepts the cookies in the view gets the list', async () => {
  mapa.pedeCookies = true
  const { buscar, vista } = abrir()
  // Not awaited yet, because the search can't go on until the link below is clicked.
  const busca = buscar()
  await vi.waitFor(async () => {
    // Until the page has a link the script fails, and `waitFor` tries again. The `, 1` gives a
    // plain value back once the click is done.
    expect(await vista.ler('document.querySelector("a").click(), 1')).toBe(1)
  })
  expect(await busca).toMatchObject({ leads: { length: 30 }, erros: [], barrado: false })
})

test('whoever leaves the question about cookies open is told why the search has ended', async () => {
  mapa.pedeCookies = true
  const { buscar, etapas } = abrir()
  const busca = buscar()
  await vi.waitFor(() => expect(etapas.at(-1)).toContain('cookies'), 20_000)
  // Only `Date` is faked, so real timers still wake the search. The jump must come after the step
  // about cookies: made earlier, it would shift the start of the wait as well.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 61_000 })
  onTestFinished(() => void vi.useRealTimers())
  expect(await busca).toMatchObject({ leads: [], barrado: true, erros: [expect.stringContaining('cookies')] })
})

test('a batch that can’t be used costs its own cards only, and is paid for', async () => {
  modelo.responder = () => undefined
  const naoLido = { texto: 'Aqui estão as empresas: Pet 0, Pet 1.' }
  // Answers are used up in this order, one per batch. The `i` counts within a batch, so 9 in the
  // second is card 20 + 9, "Pet 29 & Cia".
  modelo.roteiro.push(naoLido, { texto: JSON.stringify([{ i: 9, nome: 'Pet 29 & Cia' }]) })
  const { leads, gasto, erros } = await abrir().buscar()
  expect(leads).toMatchObject([{ nome: 'Pet 29 & Cia' }])
  expect(gasto).toEqual({ entrada: 200, saida: 40 })
  expect(erros).toEqual([expect.stringContaining('formato que não deu para ler')])

  // Failures after a find don't end the search.
  modelo.roteiro.push({ texto: JSON.stringify([{ i: 9, nome: 'Pet 9 & Cia' }]) }, naoLido)
  expect(await abrir().buscar()).toMatchObject({ leads: [{ nome: 'Pet 9 & Cia' }], falha: '' })

  // An empty list can be read, so it gets another error than prose does. With 10 wanted there is
  // one batch, and one answer is enough.
  modelo.roteiro.push({ texto: '[]' })
  expect((await abrir().buscar('Pet shop', 10)).erros).toEqual([expect.stringContaining('nenhuma empresa')])
})

test('whoever stops it keeps what Claude has read, and pays for no more', async () => {
  const { buscar, etapas } = abrir()
  // The stop is seen only after the first batch has been announced. That batch is still read to
  // its end, which gives 20 leads, and the second is never sent.
  const { leads } = await buscar('Pet shop', 60, () => !etapas.includes('lendo 1 de 2'))
  expect(leads).toHaveLength(20)
  expect(modelo.pedidos).toHaveLength(1)
})

test('a page that can’t be had is told, and so is a view that has gone', async () => {
  const { vista, buscar } = abrir()
  await buscar('Pet shop', 10)
  mapa.foraDoAr = true
  // A page that doesn't load rejects the search, whereas a page that can't be understood is told
  // in `erros`.
  await expect(buscar()).rejects.toThrow('o Google Maps não abriu')
  vista.view.webContents.close()
  // The map is still down here, so the other message shows that the closed view is noticed first.
  await expect(buscar()).rejects.toThrow('o navegador do Scrapper já foi fechado')
})
