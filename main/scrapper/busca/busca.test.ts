/*
 * Runs whole searches through `buscar` against a local double of Google Places and a scripted
 * model, and checks what reaches the base, the counts, the summary and the progress reports. The
 * Places double is started once and shared, so its counter and its failure switch are reset before
 * each test, while the model is set up anew. Each test starts its searches through `procurar`,
 * which fills in a default request and returns the result together with the progress it collected.
 * Leads stored by one search stay for the next within a test, and several tests rely on that
 * order.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { PedidoDeBusca, ProgressoDaBusca } from '../../../shared/registros/scrapper'
import { subirClaude } from '../../../test/apoio/claude'
import { desviar } from '../../../test/apoio/desviar'
import { type GooglePlacesDeTeste, servirGooglePlaces } from '../../../test/dubles/googlePlaces'
import type { Modelo } from '../../../test/dubles/modelo'
import { emDados } from '../../base/disco/dados'
import type { ClaudeDoScrapper } from '../claude/perguntar'
import { lerLeads, MAX_LEADS } from '../leads/leads'
import { buscar } from './busca'
import { gastar, lerCota } from './googlePlaces/cota'

let servicos: GooglePlacesDeTeste
let modelo: Modelo
let ia: ClaudeDoScrapper
let continua = () => true
beforeAll(async () => {
  servicos = await servirGooglePlaces()
  await desviar(servicos.arquivo)
})
afterAll(() => servicos.fechar())

// Vitest runs a function returned from `beforeEach` as the cleanup after that test, so
// `claude.fechar` needs no `afterEach`.
beforeEach(async () => {
  const claude = await subirClaude()
  ;({ modelo, ia } = claude)
  servicos.contadas = 0
  servicos.falha = () => undefined
  continua = () => true
  return claude.fechar
})

const SANTOS = { lat: -23.955, lng: -46.333, raioKm: 3, rotulo: 'Santos' }

/**
 * The defaults ask for no researched field and no required contact, so the model is left alone
 * unless a test sets `campos` or `obriga`. With `comIa` false the search gets null in place of
 * Claude.
 */
async function procurar(mais: Partial<PedidoDeBusca> = {}, comIa = true) {
  const andamento: ProgressoDaBusca[] = []
  const pedido: PedidoDeBusca = {
    fonte: 'api',
    nichos: ['Dentista'],
    pins: [SANTOS],
    alvo: 30,
    exige: [],
    obriga: [],
    campos: [],
    ...mais,
  }
  // The arrow reads `continua` at each call, so a test may reassign the variable and the search
  // will see it.
  const meios = { chave: 'chave-de-teste', ia: comIa ? ia : null, vista: null, continua: () => continua() }
  const resultado = await buscar(pedido, meios, progresso => andamento.push(progresso))
  return { ...resultado, andamento }
}

// What the second area finds again is dropped by id and not counted, which is why `repetidos`
// stays 0: it counts only what was in the base already.
test('two areas that overlap bring each business once, and the next search brings none', async () => {
  const pins = [SANTOS, { ...SANTOS, lng: -46.34 }]
  const primeira = await procurar({ pins })
  const leads = await lerLeads()
  expect(primeira).toMatchObject({
    ok: true,
    novos: leads.length,
    repetidos: 0,
    requisicoes: servicos.contadas,
  })
  expect((await lerCota()).usadas).toBe(servicos.contadas)
  expect(primeira.resumo).toBe(
    `${leads.length} novos leads. Gastou ${servicos.contadas} requisições da cota do Google.`,
  )
  expect(primeira.andamento.map(({ fase, pin, feitos, total }) => [fase, pin, feitos, total])).toEqual([
    ['buscando', 0, 1, 2],
    ['buscando', 1, 2, 2],
    ['guardando', 1, 2, 2],
    ['pronto', 1, 2, 2],
  ])
  const segunda = await procurar({ pins })
  expect(segunda).toMatchObject({ ok: true, novos: 0 })
  expect(segunda.resumo).toMatch(/^Nenhum novo — os \d+ encontrados já estavam na sua base\. Gastou/)
})

// The first search fills the base, so the second finds 30 but has at most ten left to research, in
// two batches of five. Each answer gives an address only to index 0 of its batch, hence one new
// lead per question, and 100 and 20 tokens for each. The others were researched in vain and count
// as filtered.
test('only what is new and has the required contacts is researched, and only what was found is kept', async () => {
  await procurar({ alvo: 20 })
  const conhecidos = (await lerLeads()).length
  // Claude is asked about five at a time, and finds the address of one of them.
  modelo.responder = () => ({ texto: '[{"i": 0, "email": "contato@empresa.example"}]' })
  const { novos, filtrados, tokens } = await procurar({ alvo: 30, obriga: ['telefone', 'email'] })
  expect(novos).toBe(modelo.pedidos.length)
  expect(modelo.pedidos.length).toBeLessThanOrEqual(2)
  expect(filtrados).toBeGreaterThan(0)
  expect(tokens).toEqual({ entrada: 100 * novos, saida: 20 * novos })
  const leads = await lerLeads()
  expect(leads).toHaveLength(conhecidos + novos)
  for (const lead of leads.slice(conhecidos))
    expect(lead).toMatchObject({ email: 'contato@empresa.example', enriquecido: ['email'] })
})

test('the allowance ends the search, and what it has paid for is kept', async () => {
  const cota = await gastar()
  // One request is left. It brings 20 leads; the second niche is still announced, finds the
  // allowance spent and ends the loop before the other two. New leads keep `ok` true despite the
  // error.
  await writeFile(emDados('cotaDoMapa'), JSON.stringify({ ...cota, usadas: cota.limite - 1 }))
  const { ok, novos, erros, andamento } = await procurar({ nichos: ['Dentista', 'Hotel', 'Bar', 'Padaria'] })
  expect(servicos.contadas).toBe(1)
  expect(ok).toBe(true)
  expect(novos).toBe(20)
  expect(erros).toEqual(['Google: a cota gratuita do mês acabou — a busca para aqui para não gerar cobrança'])
  expect(andamento.filter(({ fase }) => fase === 'buscando')).toHaveLength(2)
})

test('what fails twice in the same way is not tried for every niche', async () => {
  servicos.falha = () => 'chave'
  // `pedidos` isn't reset between tests as `contadas` is, so only the difference counts.
  const antes = servicos.pedidos.length
  const { ok, resumo } = await procurar({ nichos: ['Dentista', 'Hotel', 'Bar', 'Padaria'] })
  expect(ok).toBe(false)
  expect(resumo).toMatch(/^Google: esta chave não vale/)
  expect(servicos.pedidos.length - antes).toBe(2)
})

// The 30 leads would make six batches, but the same error twice ends the research after two. The
// ten that were asked about in vain and the 20 never reached all lack `enriquecido`, so they are
// reported as left out for want of research, not as filtered.
test('when Claude answers nobody, nobody is told to lack what was never looked up', async () => {
  modelo.responder = () => ({ texto: 'Não consegui pesquisar agora.' })
  const { novos, filtrados, erros } = await procurar({ obriga: ['email'] })
  expect(modelo.pedidos).toHaveLength(2)
  expect({ novos, filtrados }).toEqual({ novos: 0, filtrados: 0 })
  expect(erros).toEqual([
    'a pesquisa voltou num formato que não deu para ler',
    '30 ficaram de fora sem a pesquisa do contato exigido',
  ])

  let naBase = 0
  // Reads the base while the model is being asked. When the address is merely wanted and not
  // required, the leads must already be stored by then.
  modelo.responder = () => {
    void lerLeads().then(({ length }) => (naBase = length))
    return { texto: 'Ainda não.' }
  }
  const semExigir = await procurar({ campos: ['email'] })
  expect(naBase, 'kept before the research').toBe(30)
  expect(semExigir.resumo).toMatch(/^30 novos leads\..* Nem tudo deu certo: a pesquisa voltou/)
})

test('an area counts as searched only if it was, and who stops the search ends it', async () => {
  const pins = [SANTOS, { ...SANTOS, lng: -46.389 }, { ...SANTOS, lng: -46.277 }]
  // Both niches of the first area succeed and both of the second fail alike, which ends the search
  // at step 4 of 6. The second area is therefore not in `prontas`, and the third is never begun.
  servicos.falha = () => (servicos.contadas > 1 ? 'limite' : undefined)
  const cortada = await procurar({ pins, nichos: ['Dentista', 'Hotel'], alvo: 10 })
  expect(cortada.andamento.at(-1)).toMatchObject({ fase: 'pronto', prontas: [0], feitos: 4 })
  continua = () => false
  const parada = await procurar({ pins })
  expect(parada).toMatchObject({ ok: false, resumo: 'a busca parou antes do fim.' })
  expect(parada.andamento.at(-1)).toMatchObject({ fase: 'pronto', prontas: [] })
})

test('a full base costs nothing more', async () => {
  const cheia = Array.from({ length: MAX_LEADS - 2 }, (_, i) => ({ id: `v${i}`, nome: 'velho' }))
  // `writeFile` creates no folders, and nothing has been stored yet in this test.
  await mkdir(dirname(emDados('leads')))
  await writeFile(emDados('leads'), JSON.stringify(cheia))
  // Two places are free. The first niche finds 30, of which 2 fit and 28 are left over, and that
  // stops the loop before the other niches. The search after it is refused before any request, so
  // the counter stays at 2.
  const { novos, resumo } = await procurar({ nichos: ['Dentista', 'Hotel', 'Bar'] })
  expect(novos).toBe(2)
  expect(servicos.contadas).toBe(2)
  expect(resumo).toMatch(/^2 novos leads\..* a base guarda 50 mil leads e está cheia.* 28 ficaram de fora\.$/)
  expect((await procurar()).resumo).toMatch(/^a base guarda 50 mil leads e está cheia/)
  expect(servicos.contadas).toBe(2)
})

// The refusal comes before the first step, so there is neither progress nor a request, whether it
// is the source, a wanted field or a required contact that needs Claude.
test('without Claude nothing begins that needs it', async () => {
  const pedidos: Partial<PedidoDeBusca>[] = [
    { fonte: 'local' },
    { campos: ['email'] },
    { obriga: ['instagram'] },
  ]
  for (const pedido of pedidos) {
    const { ok, resumo, andamento } = await procurar(pedido, false)
    expect(ok).toBe(false)
    expect(resumo).toContain('Conecte em Configurações — ou use o modo API, que não usa IA.')
    expect(andamento).toEqual([])
  }
  expect(servicos.contadas).toBe(0)
})
