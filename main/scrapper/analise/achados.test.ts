// The whole way from a page to what is said of it, in a real Chromium as wide as a phone. Each fixture is a page in order with
// one fault, or with one thing that looks like a fault and isn't: its owner would know.
import type { Browser, Page } from 'playwright-core'
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { leadDeTeste } from '../../../test/apoio/lead'
import { abrirNavegador } from '../../../test/apoio/navegador'
import { type Servidor, servir } from '../../../test/apoio/servidor'
import SCRIPT_MEDIR from '../pagina/medirSite.ts?script'
import { type Achado, interpretar, scoreDaAnalise } from './achados'
import type { MedidasDoSite } from './medidas'

/**
 * An opening that went well, given by hand as the test server speaks plain HTTP. It adds the merit
 * https_ok, with weight -4, to what the page itself earns.
 */
const ABRIU = { abriu: true, status: 200, url: 'https://sol.test/', soHttp: false, demorou: false }
const HTML = 'text/html; charset=utf-8'
const LETREIRO = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>'

/**
 * Keyed by the address as the request gives it, with its leading slash and any query.
 */
type Arquivos = Record<string, { corpo: string; tipo: string }>

let browser: Browser
let pagina: Page
let servidor: Servidor
/**
 * What the server hands out at this moment. Each test that loads a page puts its own files here
 * before it navigates; tests that ran at the same time would overwrite each other's.
 */
let arquivos: Arquivos = {}
beforeAll(async () => {
  browser = await abrirNavegador()
  // At 390 px wide, a page counts as too wide only beyond 414, as the rule allows 24 px of slack.
  pagina = await browser.newPage({ viewport: { width: 390, height: 844 } })
  servidor = await servir(({ url = '' }, resposta) => {
    // Looked up at each request, so the server needn't restart between tests. What isn't listed
    // gets a 404, and that is how a fixture has no icon or a contact page that can't be read.
    const arquivo = arquivos[url]
    resposta.writeHead(arquivo ? 200 : 404, { 'content-type': arquivo?.tipo ?? 'text/html' })
    resposta.end(arquivo?.corpo ?? 'Nada aqui')
  })
})
afterAll(async () => {
  await browser.close()
  servidor.fechar()
})

/**
 * The head of a page in order, one tag for each key. A fixture replaces a tag by its key, and an
 * empty string takes it out.
 */
const CABECA = {
  titulo: '<title>Padaria do Sol</title>',
  descricao: '<meta name="description" content="Pão quente em Santos">',
  viewport: '<meta name="viewport" content="width=device-width, initial-scale=1">',
  icone: '<link rel="icon" href="/letreiro.svg">',
}
/**
 * About 520 characters, 65 in each of 8 repeats, so that a page which carries it isn't taken for
 * an almost empty one.
 */
const TEXTO = `<p>${'Pão quente toda manhã, bolos por encomenda e café coado na hora. '.repeat(8)}</p>`
/**
 * A phone link also silences sem_whatsapp and sem_agendamento, which hold only without one.
 * Fixtures about other faults carry it for that reason.
 */
const TELEFONE = '<a href="tel:+551332221207">(13) 3222-1207</a>'

/**
 * What a fixture changes in the page in order. A corpo replaces the whole body, text and phone
 * link included, so a fixture has to put back what it still needs.
 */
type Loja = Partial<typeof CABECA> & { corpo?: string; outros?: Arquivos }

/**
 * The fixture's tags are spread last and win over those of CABECA. The other files are taken out
 * first, or they would be joined into the head as text.
 */
const montar = ({ corpo = TEXTO + TELEFONE, outros: _, ...cabeca }: Loja) =>
  `<!doctype html><html lang="pt-BR"><head><meta charset="utf-8">${Object.values({ ...CABECA, ...cabeca }).join('')}
    <style>body { margin: 0; overflow-wrap: anywhere } * { font-size: 16px }</style></head><body>${corpo}</body></html>`

/**
 * Goes the whole way for one fixture: serves it, loads it, measures it in the browser and
 * interprets the measurements. The opening is the same each time, so only the page makes a
 * difference.
 */
async function achados(loja: Loja): Promise<Achado[]> {
  arquivos = {
    '/': { corpo: montar(loja), tipo: HTML },
    '/letreiro.svg': { corpo: LETREIRO, tipo: 'image/svg+xml' },
    ...loja.outros,
  }
  // Has to come after the files are swapped, or the browser would get those of the test before.
  await pagina.goto(servidor.url)
  return interpretar((await pagina.evaluate(SCRIPT_MEDIR)) as Partial<MedidasDoSite>, ABRIU)
}

/**
 * The ids of the faults alone, heaviest first as interpretar sorts them. Merits such as
 * responsivo, at -10, drop out, so an empty list means that no fault was found.
 */
const ruins = async (loja: Loja) => (await achados(loja)).filter(({ peso }) => peso > 0).map(({ id }) => id)

/**
 * Far wider than the 414 px that a phone page may take, so only the scrolling box around it keeps
 * the page from being at fault.
 */
const LARGO =
  '<div style="width: 900px">Pães, bolos e tortas, tudo em uma linha só que passa da tela do celular do cliente, sem quebrar nunca</div>'
/**
 * With an empty link, the contact page can be read and offers no contact, which is a fault.
 * Without this file it answers 404, and nothing is held against the site.
 */
const contatoCom = (link: string) => ({
  '/contato': { corpo: `<p>${TEXTO}</p>${link}`, tipo: HTML },
})
/**
 * The spaces in the comment bring a tiny drawing to over 1,300,000 bytes. That passes the limit of
 * 1,200,000 for one picture but not the 3,500,000 for them all together, so the single limit is
 * what gets tested.
 */
const DA_CAMERA = { corpo: `${LETREIRO}<!--${' '.repeat(1_300_000)}-->`, tipo: 'image/svg+xml' }

// Each row has a name, the faults expected and what differs from the page in order. Faults are
// listed by falling weight: sem_telefone_clicavel, at 12, comes before sem_whatsapp, at 8.
test.each<[string, string[], Loja]>([
  ['a page in order', [], {}],
  [
    'a page in order that gives its parts names of the browser’s own',
    [],
    {
      corpo: `<img name="body" alt="Padaria" src="/letreiro.svg"><form name="querySelector"><input name="closest">
        <table><tr><td>Pães</table></form><form name="querySelectorAll"></form>${TEXTO}${TELEFONE}`,
    },
  ],

  [
    'text that passes the edge',
    ['nao_responsivo'],
    { corpo: `${TEXTO}${TELEFONE}<table><tr><td nowrap>${'Pães e bolos '.repeat(9)}</table>` },
  ],
  [
    'a wider box whose text can be read',
    [],
    { corpo: `${TEXTO}${TELEFONE}<div style="width: 900px; height: 9px"></div>` },
  ],
  [
    'a row of cards that scrolls by itself',
    [],
    { corpo: `${TEXTO}${TELEFONE}<div style="overflow-x: auto">${LARGO}</div>` },
  ],
  [
    'one word that is too long',
    [],
    {
      corpo: `${TEXTO}${TELEFONE}<p style="white-space: nowrap; letter-spacing: 60px">Panificadora</p>`,
    },
  ],
  [
    'a menu that waits beside the page',
    [],
    { corpo: `${TEXTO}${TELEFONE}<nav style="position: absolute; left: 391px; width: 300px">${TEXTO}</nav>` },
  ],
  ['no word to the phone', ['sem_viewport'], { viewport: '' }],
  [
    'a wide page without a word to the phone, which shows all of it',
    ['sem_viewport'],
    { viewport: '', corpo: `${TELEFONE}<div style="width: 900px">${TEXTO}</div>` },
  ],
  [
    'a word to the phone without a width',
    [],
    { viewport: '<meta name="viewport" content="initial-scale=1">' },
  ],
  [
    'few words that say it all',
    [],
    { corpo: `<p>${'Pão quente toda manhã em Santos. '.repeat(7)}</p>${TELEFONE}` },
  ],
  [
    'a picture that says it all',
    [],
    { corpo: 'Bem-vindo <img src="/letreiro.svg" style="width: 300px; height: 500px">' },
  ],
  ['hardly any text', ['quase_vazio'], { corpo: `Bem-vindo ${TELEFONE}` }],
  ['a page to come', ['quase_vazio'], { corpo: `Nosso site está em constru\u00e7ão ${TELEFONE}` }],
  ['a building firm with a short page', ['quase_vazio'], { corpo: `Tudo em constru\u00e7ão ${TELEFONE}` }],
  [
    'the page of a server without a site',
    ['quase_vazio'],
    { titulo: '<title>Apache2 Ubuntu Default Page: It works</title>', corpo: TEXTO.repeat(2) + TELEFONE },
  ],
  [
    'a domain for sale',
    ['estacionado'],
    { corpo: `Este domínio está à venda. Domínio à venda! ${TELEFONE}` },
  ],

  [
    'a number that is only text',
    ['sem_telefone_clicavel', 'sem_whatsapp'],
    { corpo: `${TEXTO}(13) 3222-1207` },
  ],
  [
    'a number that is only text, and WhatsApp',
    ['sem_telefone_clicavel'],
    { corpo: `${TEXTO}<a href="https://wa.me/551332221207">Zap</a> 13 3222-1207` },
  ],
  [
    'a number that leads to WhatsApp',
    [],
    { corpo: `${TEXTO}<a href="https://wa.me/551332221207">(13) 3222-1207</a>` },
  ],
  [
    'numbers that are nobody’s, and no WhatsApp',
    ['sem_whatsapp', 'sem_agendamento'],
    { corpo: `${TEXTO} Desde 2010 - 2024. Inscrição 139711` },
  ],
  [
    'a picture that may say the number',
    ['sem_whatsapp'],
    { corpo: `${TEXTO}<img src="/letreiro.svg" style="width: 300px; height: 60px">` },
  ],
  [
    'a profile that takes messages',
    ['sem_whatsapp'],
    { corpo: `${TEXTO}<a href="https://fb.com/sol">f</a>` },
  ],
  [
    'a number that a script calls',
    [],
    { corpo: `${TEXTO}<span style="cursor: pointer">(13) 3222-1207</span>` },
  ],
  ['an address for letters', ['sem_whatsapp'], { corpo: `${TEXTO} padaria@sol.test` }],
  ['a form of another service', ['sem_whatsapp'], { corpo: `${TEXTO}<iframe src="/forms/sol"></iframe>` }],
  [
    'a button for WhatsApp that is still to come',
    [],
    { corpo: `${TEXTO}<script type="late">{ "whatsapp": "+551332221207" }</script>` },
  ],
  [
    'a button that a script leads to WhatsApp',
    [],
    { corpo: `${TEXTO}<div class="btn-whatsapp" onclick="abrir()"></div>` },
  ],
  [
    'a page for contacts that has none',
    ['sem_whatsapp', 'sem_agendamento'],
    { corpo: `${TEXTO}<a href="/contato">Contato</a>`, outros: contatoCom('') },
  ],
  [
    'a page for contacts that has one, by an address of old',
    [],
    {
      corpo: `${TEXTO}<a href="https://127.0.0.1/contato">Contato</a>`,
      outros: contatoCom('<a href="https://wa.me/551332221207">WhatsApp</a>'),
    },
  ],
  ['a page for contacts that can’t be read', [], { corpo: `${TEXTO}<a href="/contato">Contato</a>` }],
  [
    'a form without encryption',
    ['form_em_http'],
    { corpo: `${TEXTO}${TELEFONE}<form action="http://sol.test/envia"><textarea></textarea></form>` },
  ],

  [
    'a form that the browser encrypts all the same',
    [],
    {
      icone: `${CABECA.icone}<meta http-equiv="Content-Security-Policy" content="upgrade-insecure-requests">`,
      corpo: `${TEXTO}${TELEFONE}<form action="http://sol.test/envia"><textarea></textarea></form>`,
    },
  ],

  [
    'an old jQuery',
    ['jquery_velho'],
    { corpo: `${TEXTO}${TELEFONE}<script src="/js/jquery-1.12.4.min.js"></script>` },
  ],
  [
    'the old jQuery of a WordPress',
    ['jquery_velho'],
    {
      corpo: `${TEXTO}${TELEFONE}<script src="/wp-includes/js/jquery/jquery.min.js?ver=1.12.4"></script>`,
    },
  ],
  [
    'a new jQuery with old add-ons',
    [],
    {
      corpo: `${TEXTO}${TELEFONE}<script src="/jquery-ui-1.12.1.js"></script><script src="/jqueryui/1.12.1/x.js"></script><script src="/jquery/3.6.0/jquery.js"></script>`,
    },
  ],
  ['Flash', ['flash'], { corpo: `${TEXTO}${TELEFONE}<embed src="/abertura.swf">` }],
  [
    'a layout of tables',
    ['tabelas_de_layout'],
    { corpo: `<table width="100%"><tr><td>${TEXTO}<table border="0"><tr><td>${TELEFONE}</table></table>` },
  ],
  [
    'prices in tables',
    [],
    { corpo: `${TELEFONE}${`<table border="1"><tr><td>${TEXTO}<td>R$ 7</table>`.repeat(3)}` },
  ],
  [
    'a program that nobody sells',
    ['builder_velho'],
    { icone: `${CABECA.icone}<meta name="generator" content="Microsoft FrontPage 5.0">` },
  ],

  [
    'a picture straight from the camera',
    ['imagens_pesadas'],
    { corpo: `${TEXTO}${TELEFONE}<img src="/forno.png">`, outros: { '/forno.png': DA_CAMERA } },
  ],
  [
    'a large picture that phones get small',
    [],
    {
      corpo: `${TEXTO}${TELEFONE}<img srcset="/forno.png 4000w, /forno-400.png 400w">`,
      outros: { '/forno.png': DA_CAMERA, '/forno-400.png': DA_CAMERA },
    },
  ],
  ['no title', ['sem_titulo'], { titulo: '' }],
  ['no description', ['sem_descricao'], { descricao: '' }],
  [
    'an empty description and another one',
    [],
    { descricao: `<meta name="description" content="">${CABECA.descricao}` },
  ],
  ['no icon', ['sem_favicon'], { icone: '' }],
  [
    'an icon where browsers look for it',
    [],
    { icone: '', outros: { '/favicon.ico': { corpo: LETREIRO, tipo: 'image/x-icon' } } },
  ],
  ['an old footer', ['copyright_velho'], { corpo: `${TEXTO}${TELEFONE}© 2010-2019 Padaria do Sol` }],
  [
    'years that speak of something else',
    [],
    { corpo: `${TEXTO}${TELEFONE}© Padaria do Sol, desde 1998. (13) 2019-4455. Lei 13.709/2018` },
  ],
])('%s: %j', async (_, esperados, loja) => {
  // The lists have to be equal, so a fixture also fails when a rule that it isn't about speaks up.
  expect(await ruins(loja)).toEqual(esperados)
})

test('what a frame holds belongs to the page', async () => {
  // Written out without montar, since a frameset stands in the place of the body.
  arquivos = {
    '/': {
      corpo: `<title>Sol</title>${CABECA.descricao}<frameset cols="*"><frame src="/miolo"></frameset>`,
      tipo: HTML,
    },
    '/miolo': { corpo: TEXTO + TELEFONE, tipo: HTML },
    '/favicon.ico': { corpo: LETREIRO, tipo: 'image/x-icon' },
  }
  await pagina.goto(servidor.url)
  const medidas = (await pagina.evaluate(SCRIPT_MEDIR)) as Partial<MedidasDoSite>
  expect(medidas).toMatchObject({ frameset: true, telClicavel: true })
  // The outer page has no text of its own, so this many characters can only come from the frame.
  expect(medidas.textoVisivel).toBeGreaterThan(320)
})

test('merits count against a new site, and are told after the faults', async () => {
  // One fault, the missing title, among several merits. The year is taken from the clock so that
  // the footer stays current whenever the test runs.
  const loja = {
    titulo: '',
    icone: `${CABECA.icone}<meta property="og:image" content="/forno.png">
      <script type="application/ld+json">{"@type": "LocalBusiness"}</script>
      <script src="/gtag/js"></script>`,
    corpo: `${TEXTO}${TELEFONE}© ${new Date().getFullYear()}`,
  }
  // How fast it loads depends on the machine.
  const todos = (await achados(loja)).filter(({ id }) => !['rapido', 'lento'].includes(id))
  // Sorted by weight: 6 for the title, -3 twice, -4 three times, -10 last. Equal weights keep
  // their order, with the opening first and then the rules as REGRAS lists them.
  expect(todos.map(({ id }) => id)).toEqual([
    ...['sem_titulo', 'og_image', 'tem_analytics', 'https_ok', 'schema_localbusiness'],
    ...['atualizado', 'responsivo'],
  ])
  // The first finding is the missing title alone: 34 + 6 = 40 before the adjustment for the lead.
  // With the merits the sum is 34 - 22 = 12, and the adjustment is the same for both.
  expect(scoreDaAnalise(todos, leadDeTeste('Sol'))).toBeLessThan(
    scoreDaAnalise(todos.slice(0, 1), leadDeTeste('Sol')),
  )
})

// A footer is current in its own year and old from four years on. For 2026, the limit in 2029 is
// 2025, so nothing is said yet; in 2030 it is 2026, and the footer is old.
test.each([
  ['2026-06-01', 'atualizado'],
  ['2027-06-01', undefined],
  ['2029-12-31', undefined],
  ['2030-06-01', 'copyright_velho'],
])('what a footer of 2026 says in %s: %s', (hoje, id) => {
  // Only Date is replaced; timers go on running as usual.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(hoje) })
  // Registered before the expectation, so the real clock comes back even when that fails.
  onTestFinished(() => void vi.useRealTimers())
  // With one measurement given, the other rules fail for want of theirs. Besides https_ok, only
  // the footer can have a say, and undefined means that it had none.
  expect(interpretar({ anoCopyright: 2026 }, ABRIU).find(achado => achado.id !== 'https_ok')?.id).toBe(id)
})

// Each score is the base of 34 plus the weight of the one finding: 34 + 48 = 82 without
// encryption, 34 + 34 = 68 for a 503.
test.each([
  [{ soHttp: true }, 'so_http', 82],
  [{ demorou: true }, 'nao_carrega', 74],
  [{}, 'nao_abre', 84],
  [{ abriu: true, status: 503 }, 'erro_http', 68],
])('without a page, how it failed is all there is to say: %j', (como, id, nota) => {
  // The row is spread last, so the 503 can set abriu back to true while the others stay unopened.
  const achados = interpretar(null, { ...ABRIU, abriu: false, status: 0, ...como })
  // The note that a site couldn't be examined belongs to pages that opened with a status below
  // 400, so it must not show up here.
  expect(achados.map(achado => achado.id)).toEqual([id])
  // A rating and a number of reviews at which the adjustment for the lead comes to nothing, which
  // leaves the bare sum to compare. The number is picked so that the base-10 logarithm of one more
  // than it is 1.2.
  const mediano = leadDeTeste('Sol', { avaliacao: 3.8, numAvaliacoes: 10 ** 1.2 - 1 })
  expect(scoreDaAnalise(achados, mediano)).toBe(nota)
})
