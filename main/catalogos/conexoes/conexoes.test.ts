/*
 * Searches run from buscarConexoes down to a test double that plays both the registry and GitHub
 * and lists the requests it gets. Stars come by a background request that no search waits for, so
 * tests repeat a search until they show. The double, the cache of answers and GitHub's pause
 * outlive a single test, hence the new folder, the later date and the emptied list before each.
 */
import { setTimeout as pausa } from 'node:timers/promises'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { desviar } from '../../../test/apoio/desviar'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { RegistroMcp } from '../../../test/dubles/registroMcp'
import { usarPastaDeDados } from '../../base/disco/dados'
import { buscarConexoes } from './conexoes'

const HORA = 60 * 60_000
const DIA = 24 * HORA

let registro: RegistroMcp
let agora = Date.now()
beforeAll(async () => {
  registro = await RegistroMcp.subir()
  await desviar(registro.arquivo)
})
afterAll(() => registro.fechar())
beforeEach(async () => {
  usarPastaDeDados(await pastaDoTeste())
  // A year later, what an earlier test has searched for is no longer remembered.
  agora += 365 * DIA
  // Only Date is faked: ages are set by hand, while timeouts and requests go on in real time.
  vi.useFakeTimers({ toFake: ['Date'], now: agora })
  registro.pedidos.length = 0
})
afterEach(() => void vi.useRealTimers())

const passar = (ms: number) => vi.setSystemTime(Date.now() + ms)
/**
 * One list holds both kinds: a path under /repos/ was meant for GitHub, any other for the
 * registry.
 */
const pedidosAo = (qual: 'registro' | 'github') =>
  registro.pedidos.filter(url => url.startsWith('/repos/') === (qual === 'github'))
const estrelas = async () => (await buscarConexoes({ texto: 'cms' })).itens.map(({ estrelas }) => estrelas)

test('stars come with a later search, and stay when GitHub has nothing newer to say', async () => {
  expect(await estrelas()).toEqual([null, null, null, null])
  const conhecidas = [null, 2_300, null, 140]
  await vi.waitFor(async () => expect(await estrelas()).toEqual(conhecidas))
  // Only the two servers with stars have a repository that is asked about; the nulls cost no
  // request.
  expect(pedidosAo('github')).toHaveLength(2)

  // Too many questions from here: GitHub answers again in half an hour.
  passar(31 * DIA)
  Object.assign(registro, { restam: 0, renovaEm: Date.now() + HORA / 2 })
  expect(await estrelas()).toEqual(conhecidas)
  await vi.waitFor(() => expect(pedidosAo('github')).toHaveLength(4))
  // Five steps of 5 minutes make 25, still within the half hour of the pause. The real 20 ms give
  // an unwanted request time to reach the list.
  for (let vez = 0; vez < 5; vez++) {
    await pausa(20)
    passar(5 * 60_000)
    expect(await estrelas()).toEqual(conhecidas)
  }
  expect(pedidosAo('github')).toHaveLength(4)

  passar(HORA / 2)
  const { repos } = registro
  // The other repository is no longer there, so it brings no new data: its 2,300 stays, dated to
  // expire after 6 hours instead of 30 days.
  Object.assign(registro, { restam: 60, repos: { 'rita-campos/markdown-cms': { estrelas: 150 } } })
  await vi.waitFor(async () => expect(await estrelas()).toEqual([null, 2_300, null, 150]))
  passar(5 * HORA)
  await estrelas()
  await pausa(20)
  expect(pedidosAo('github')).toHaveLength(6)
  registro.repos = repos
  // With this, 5 + 1 = 6 hours have passed, so the repository that failed is asked about again.
  // The one that answered is good for 30 days, so 6 requests become 7, not 8.
  passar(HORA)
  await estrelas()
  await vi.waitFor(() => expect(pedidosAo('github')).toHaveLength(7))
})

test('the same search asks the registry once in half a minute', async () => {
  // Both texts become "headless-cms" and so one address; the second search gets the promise that
  // is still pending.
  const textos = ['headless cms', ' headless  cms ']
  const [um, outro] = await Promise.all(textos.map(texto => buscarConexoes({ texto })))
  expect(um).toMatchObject({ ok: true, itens: [{ nome: 'io.github.maredigital/headless-cms-mcp' }] })
  expect(outro).toEqual(um)
  passar(29_000)
  await buscarConexoes({ texto: 'headless cms' })
  expect(pedidosAo('registro')).toEqual(['/v0.1/servers?version=latest&limit=60&search=headless-cms'])
  // 29 + 2 = 31 seconds is past the 30 for which an answer is kept.
  passar(2_000)
  await buscarConexoes({ texto: 'headless cms' })
  expect(pedidosAo('registro')).toHaveLength(2)
})

test('a registry that is gone is told of, and asked again the next time', async () => {
  registro.quebrado = true
  const motivo = 'não consegui falar com o registro de MCP'
  expect(await buscarConexoes({})).toEqual({ ok: false, motivo, itens: [] })
  // The clock hasn't moved, so a failed answer left in the cache would be given out again here.
  registro.quebrado = false
  expect(await buscarConexoes({})).toMatchObject({ ok: true, itens: { length: 5 } })
})

test('what people ask for besides decides who is among the answers', async () => {
  await buscarConexoes({})
  // Bands of stars are null until the background requests are answered, and the filters below need
  // them.
  await vi.waitFor(async () =>
    expect((await buscarConexoes({})).itens.filter(({ faixa }) => faixa)).toHaveLength(3),
  )
  const achados = async (criterios: Parameters<typeof buscarConexoes>[0]) =>
    (await buscarConexoes(criterios)).itens.map(({ nome }) => nome.split('/')[1]).join(' ')
  expect(await achados({ soLocais: true, semCredencial: true })).toBe('markdown-cms booking-calendar')
  expect(await achados({ origem: 'dominio' })).toBe('cms folha-viva-cms')
  expect(await achados({ origem: 'github', estrelasMin: 3, estrelasMax: 3 })).toBe('headless-cms-mcp')
  // A server whose stars aren't known has no band, so even an upper limit alone leaves it out.
  expect(await achados({ estrelasMax: 2 })).toBe('markdown-cms')
  expect(await achados({ soCertificados: true, publicador: ' FolhaViva.example ' })).toBe('folha-viva-cms')
})
