/*
 * Checks how a search books requests, fails and turns places into leads, against a double of
 * Google's service that is started once. Two counts run side by side: `gastas` grows when the
 * search books a request, `servicos.contadas` is the double's own. `servicos.falha` is a function,
 * so a test can let the first page through and break the next. This state is shared and set back
 * before each test.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { desviar } from '../../../../test/apoio/desviar'
import { type GooglePlacesDeTeste, servirGooglePlaces } from '../../../../test/dubles/googlePlaces'
import { estimarRequisicoes } from './divisaoDaArea'
import { buscarNoGooglePlaces, lugarParaLead, testarChave } from './googlePlaces'

let servicos: GooglePlacesDeTeste
beforeAll(async () => {
  servicos = await servirGooglePlaces()
  await desviar(servicos.arquivo)
})
afterAll(() => servicos.fechar())

/** How many requests were counted, and how many there are in the month. */
let gastas = 0
let limite = 1_000
beforeEach(() => {
  gastas = 0
  limite = 1_000
  servicos.contadas = 0
  servicos.pedidos.length = 0
  servicos.falha = () => undefined
})

const CHAVE = 'chave-de-teste'
const SANTOS = { lat: -23.955, lng: -46.333, raioKm: 3, rotulo: 'Santos' }

const buscar = (nicho: string, pin = SANTOS, alvo = 60) =>
  buscarNoGooglePlaces({
    chave: CHAVE,
    nicho,
    pin,
    alvo,
    restam: () => limite - gastas,
    gastou: async () => void (gastas += 1),
  })

test('a search costs what was said, finds nobody twice and no more than was wanted', async () => {
  const pins = [2, 4, 10, 50].map(raioKm => ({ ...SANTOS, raioKm }))
  // With hardly anything to find, a search gives up after three areas in a row with fewer than two
  // new leads.
  const noMar = { ...SANTOS, raioKm: 10, lng: -40 }
  let maior = 0
  for (const nicho of ['Dentista', 'Salão de beleza', 'Hotel'])
    for (const pin of [...pins, noMar])
      for (const alvo of [10, 60, 100, 200]) {
        // `beforeEach` runs once for the whole test, so each combination has to start its own
        // counts.
        gastas = 0
        servicos.contadas = 0
        const { leads } = await buscar(nicho, pin, alvo)
        // For 10 km and 200 leads there are the circle and seven squares, ceil((200 - 55) / 30) +
        // 2, of three pages each: `min` is 3 and `max` is 24.
        const { min, max } = estimarRequisicoes([pin], 1, alvo)
        expect(gastas).toBe(servicos.contadas)
        expect(gastas).toBeGreaterThanOrEqual(min)
        expect(gastas).toBeLessThanOrEqual(max)
        expect(new Set(leads.map(({ id }) => id)).size).toBe(leads.length)
        expect(leads.length).toBeLessThanOrEqual(alvo)
        maior = Math.max(maior, leads.length)
      }
  // A single question never brings more than 60.
  expect(maior).toBeGreaterThan(100)
})

test('only a key without access to websites does without them, and what came before keeps its own', async () => {
  // The first page comes with sites; the next request is refused for them and asked again without
  // that field.
  servicos.falha = () => (servicos.contadas ? 'sites' : undefined)
  const { leads, erros } = await buscar('Dentista')
  expect(erros).toEqual([expect.stringMatching(/não dá acesso aos sites/)])
  const antes = leads.slice(0, 20).map(({ temSite, site }) => [temSite, site !== ''])
  expect(antes).toContainEqual([true, true])
  expect(antes).toContainEqual([false, false])
  // Of the others nobody knows.
  const depois = leads.slice(20)
  // An unknown site is marked as there but without an address, so that the lead doesn't pass for
  // one that has none.
  expect(depois).toMatchObject(depois.map(() => ({ temSite: true, site: '' })))
  expect(depois.length).toBeGreaterThan(0)
  expect(gastas).toBe(servicos.contadas)
})

// Each row holds the failure, its message and the requests booked: none for a refusal, one for an
// answer that is unreadable or never comes, as Google may have counted it.
test.each([
  [
    'chave',
    'esta chave não vale. copie-a inteira no Google Cloud e cole de novo — API key not valid. Please pass a valid API key.',
    0,
  ],
  // Google's own sentence names the key.
  ['suspensa', "esta chave não pode buscar lugares — Consumer 'api_key:[redigido]' has been suspended.", 0],
  ['limite', 'o projeto desta chave chegou ao limite dele — Quota exceeded for SearchTextRequest.', 0],
  ['desconhecida', 'o Google recusou a busca — The circle is out of range.', 0],
  ['ilegivel', 'a resposta do Google não deu para ler', 1],
  ['muda', 'o Google demorou demais para responder', 1],
] as const)(
  'when Google fails ("%s"), its reason is told, and booked is what it may have counted',
  async (falha, motivo, contadas) => {
    // The search's own deadline is 20 seconds; the silent case gets 200 ms, for the search and the
    // key test alike.
    vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => {
      const prazo = new AbortController()
      setTimeout(() => prazo.abort(), falha === 'muda' ? 200 : 10_000)
      return prazo.signal
    })
    servicos.falha = () => falha
    await expect(buscar('Dentista')).rejects.toThrow(motivo)
    expect(gastas).toBe(contadas)
    await expect(testarChave(CHAVE)).resolves.toEqual({ ok: false, motivo })
    vi.restoreAllMocks()

    // Once a page has brought leads, a failure no longer rejects: they are kept, and the reason
    // goes into `erros`.
    servicos.falha = () => (servicos.contadas ? 'limite' : undefined)
    servicos.contadas = 0
    const { leads, erros } = await buscar('Dentista')
    expect(leads, 'what was found before').toHaveLength(20)
    expect(erros).toEqual([expect.stringContaining('chegou ao limite')])
  },
)

test('the search ends with the allowance', async () => {
  // One request buys a page of 20 although 60 are wanted; the second search is turned away before
  // it asks anything.
  limite = 1
  expect((await buscar('Dentista')).leads).toHaveLength(20)
  await expect(buscar('Padaria')).rejects.toThrow('a cota gratuita do mês acabou')
  expect(servicos.contadas).toBe(1)
})

test('what Google tells of a place may lack anything but its id', () => {
  expect(lugarParaLead({ displayName: { text: 'Padaria' } }, 'Padaria')).toBeUndefined()
  expect(lugarParaLead({ id: 'a', businessStatus: 'CLOSED_PERMANENTLY' }, 'Padaria')).toBeUndefined()
  // Fields of a wrong type fall back one by one: the rating given as a string becomes 0, and the
  // unusable name gives way to the niche.
  expect(lugarParaLead({ id: 'a', rating: '5', location: null, displayName: 3 }, 'Padaria')).toMatchObject({
    id: 'gm_a',
    nome: 'Padaria',
    avaliacao: 0,
    lat: 0,
    temSite: false,
    score: 96,
  })
  const lugar = {
    id: 'b',
    displayName: { text: 'Pão\nda Praia' },
    formattedAddress: 'Av. da Praia, 5 - Gonzaga, Santos - SP, 11000-000, Brasil',
    nationalPhoneNumber: '(13) 99123-4567',
    location: { latitude: -23.9, longitude: -46.3 },
    rating: 4.5,
    userRatingCount: 20,
    websiteUri: 'http://www.pao.example/',
  }
  // A profile given as the website fills `instagram` and leaves `site` empty, so the business
  // counts as one without a site.
  const soPerfil = { ...lugar, websiteUri: 'https://www.instagram.com/paodapraia' }
  expect(lugarParaLead(soPerfil, 'Padaria')).toMatchObject({
    site: '',
    instagram: 'https://instagram.com/paodapraia',
    categoria: 'sem_site',
  })
  expect(lugarParaLead(lugar, 'Padaria')).toMatchObject({
    nome: 'Pão da Praia',
    cidade: 'Santos',
    estado: 'SP',
    telefone: '(13) 99123-4567',
    temWhatsapp: true,
    lat: -23.9,
    lng: -46.3,
    avaliacao: 4.5,
    numAvaliacoes: 20,
    site: 'https://www.pao.example',
    mapsUrl: 'https://www.google.com/maps/place/?q=place_id:b',
  })
})
