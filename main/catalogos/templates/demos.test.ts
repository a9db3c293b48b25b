/*
 * Checks where a template's demo runs and whether its site is still alive. The tables cover what
 * can be told from an address or a page's HTML; the later tests send requests to test servers.
 * These note each request in `pedidos`, which shows what was asked again, and drop connections
 * once `semRede` is set.
 */
import type { RequestListener } from 'node:http'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { custoDe } from '../../../test/apoio/custo'
import { desviar } from '../../../test/apoio/desviar'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { type Hosts, servirHosts } from '../../../test/dubles/hosts'
import { usarPastaDeDados } from '../../base/disco/dados'
import { destinoDe, ondeRodaOTemplate, vistoriar } from './demos'
import { ehSitePossivel, enderecosDoTemplate } from './enderecos'
import { demoDaFicha } from './paginaDoFabricante'

let hosts: Hosts
let pedidos: string[]
let semRede = false

/**
 * A number is answered as a bare status, a string as a page with status 200, and an unlisted path
 * as 404.
 */
const responder = (paginas: Record<string, number | string>): RequestListener => {
  return ({ url = '', headers, socket }, resposta) => {
    if (semRede) return void socket.destroy()
    pedidos.push(`${headers.host}${url}`)
    const pagina = paginas[url] ?? 404
    // The location goes out with each numeric status, even 200. So `destinoDe` is sent from
    // `/padaria/` to itself until its five hops are used up, and still ends at the same address.
    if (typeof pagina === 'number') resposta.writeHead(pagina, { location: '/padaria/' }).end()
    else resposta.end(pagina)
  }
}

beforeAll(async () => {
  hosts = await servirHosts({
    'codeload.github.com': responder({}),
    'ana.github.io': responder({ '/padaria/': 200, '/mudou/': 301 }),
    'padaria.example': responder({ '/': 'Padaria', '/velha': 404 }),
    'www.loja.example': responder({ '/oficina': '<a href="/ver?id=1&amp;x=2"><b>Live</b> Preview</a>' }),
    'demo.feira.example': responder({ '/': 200 }),
  })
  await desviar(hosts.arquivo)
})
afterAll(() => hosts.fechar())
// Found addresses are kept in the data folder, so a new one for each test stops an earlier answer
// from replacing a request.
beforeEach(async () => {
  usarPastaDeDados(await pastaDoTeste())
  pedidos = []
})

// "notx.com" merely ends in the letters of a barred domain and must pass. The numeric address and
// the name without a dot belong to local networks.
test.each([
  ['https://padaria.example', true],
  ['http://padaria.example', false],
  ['https://www.youtube.com/watch?v=1', false],
  ['https://github.com/ana/padaria', false],
  ['https://registro.example/package/padaria', false],
  ['https://notx.com', true],
  ['https://192.168.0.1/', false],
  ['https://roteador/', false],
  ['padaria', false],
])('%s may be a site: %s', (url, possivel) => {
  expect(ehSitePossivel(url)).toBe(possivel)
})

// The owner's name is lowercased in the host, but the repository keeps its case in the path.
// "ana_b" has an underscore, which no GitHub owner may have, so it gets no pages address.
test.each([
  // A homepage on a host for sites, or on a subdomain beside a shop, is the demo itself.
  ['Ana/padaria', 'https://padaria.vercel.app/', { ehVitrine: false, paginasDoRepo: '', demoDaCasa: '' }],
  ['Ana/padaria', 'https://demo.loja.example/', { ehVitrine: false, paginasDoRepo: '', demoDaCasa: '' }],
  ['Ana/Padaria', '', { ehVitrine: false, paginasDoRepo: 'https://ana.github.io/Padaria/', demoDaCasa: '' }],
  ['Ana/ana.github.io', '', { ehVitrine: false, paginasDoRepo: 'https://ana.github.io/', demoDaCasa: '' }],
  [
    'ana_b/padaria',
    ' https://www.loja.example/padaria ',
    { ehVitrine: true, paginasDoRepo: '', demoDaCasa: 'https://demo.loja.example/' },
  ],
])('where %s with the homepage "%s" may run', (repo, demo, esperados) => {
  expect(enderecosDoTemplate({ repo, demo })).toEqual({ demo: demo.trim(), ...esperados })
})

// Sharing "com.br" doesn't make two sites one, a link back to the page itself is no demo, and
// "democracia" doesn't count as the word. The last case is a long run of tags that never close,
// where a careless pattern would take far too long.
test.each([
  ['<a class="b" href=\'https://demo.loja.com.br/1\'>ver demo</a>', 'https://demo.loja.com.br/1'],
  ['<a href="https://outra.com.br/">Demo</a>', ''],
  ['<a href="/padaria/">Demo</a><a href="/democracia">democracia</a>', ''],
  [`${'<a href="" '.repeat(200_000)}`, ''],
])('the demo in a maker’s page: %.60s', (html, demo) => {
  const custo = custoDe(() => expect(demoDaFicha(html, 'https://www.loja.com.br/padaria')).toBe(demo))
  expect(custo).toBeLessThan(5_000)
})

test('a demo on a domain of its own is taken for its maker’s shop, unless it was chosen by hand', () => {
  // With two labels and no known host for sites, "obra.example" looks like a shop. For a
  // hand-picked template `ficha` decides instead.
  const template = { repo: 'ana/obra', demo: 'https://obra.example' }
  expect(enderecosDoTemplate(template).ehVitrine).toBe(true)
  expect(enderecosDoTemplate({ ...template, curado: true })).toMatchObject({
    ehVitrine: false,
    paginasDoRepo: '',
  })
  expect(enderecosDoTemplate({ ...template, curado: true, ficha: true }).ehVitrine).toBe(true)
})

test('a template runs where somebody answers, and that is asked only once', async () => {
  const onde = (repo: string, demo: string) => ondeRodaOTemplate({ repo, demo })
  const achados = () =>
    Promise.all([
      onde('ana/padaria', ''),
      onde('ana/loja', 'https://www.loja.example/oficina'),
      onde('ana/feira', 'https://feira.example/'),
      onde('ana/nada', ''),
      onde('ana/velha', 'https://velha.padaria.example/'),
    ])
  // The shop "loja" has no GitHub page and no "demo." host, so the link in its page is followed
  // and its `&amp;` decoded. "feira" is found at its "demo." host. "velha" has a subdomain, so its
  // homepage is taken without a request, though nobody answers there.
  const esperados = [
    { alvo: 'https://ana.github.io/padaria/', ehFicha: false },
    { alvo: 'https://www.loja.example/ver?id=1&x=2', ehFicha: false },
    { alvo: 'https://demo.feira.example/', ehFicha: false },
    { alvo: '', ehFicha: false },
    { alvo: 'https://velha.padaria.example/', ehFicha: false },
  ]
  expect(await achados()).toEqual(esperados)
  // Emptied so that the second round is measured alone. Even "nada", whose empty answer isn't
  // written to disk, must cause no request.
  pedidos = []
  expect(await achados()).toEqual(esperados)
  expect(pedidos).toEqual([])
})

test('a site that moved is alive, one that is gone isn’t, and without a network nobody is judged', async () => {
  // The video address of "mudou" is skipped and its GitHub page, a 301, counts as alive. With 3 +
  // 10 templates, one more than run at once, progress is told at 12 and again at 13.
  const templates = [
    { id: 'mudou', repo: 'ana/mudou', demo: 'https://www.youtube.com/watch?v=1' },
    { id: 'velha', repo: 'ana/velha', demo: 'https://padaria.example/velha' },
    { id: 'nada', repo: 'ana_b/nada', demo: '' },
    ...Array.from({ length: 10 }, (_, i) => ({
      id: `viva-${i}`,
      repo: 'ana/viva',
      demo: 'https://padaria.example/',
    })),
  ]
  const progresso: number[][] = []
  const vereditos = await vistoriar(templates, (...cada) => progresso.push(cada))
  expect(vereditos?.filter(({ vivo }) => !vivo).map(({ id }) => id)).toEqual(['velha', 'nada'])
  // Verdicts keep the order of the templates, whichever site answers first.
  expect(vereditos?.map(({ id }) => id)).toEqual(templates.map(({ id }) => id))
  expect(progresso).toEqual([
    [12, 13, 10],
    [13, 13, 11],
  ])
  expect(await destinoDe('https://ana.github.io/mudou/')).toBe('https://ana.github.io/padaria/')
  expect(await destinoDe('https://padaria.example/velha')).toBeNull()
  // As long as there is a network, sites that don't answer are gone.
  expect(await vistoriar([templates[1]!, templates[2]!], () => {})).toHaveLength(2)
  // Nothing sets this back, so a test added below would find no network. After 12 silent sites in
  // a row the network itself is checked, and the verdicts are dropped.
  semRede = true
  expect(await vistoriar(templates, () => {})).toBeNull()
})
