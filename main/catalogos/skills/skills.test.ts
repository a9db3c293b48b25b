/*
 * Runs the catalog from download to search against a local double of the registry, which notes the
 * requests it gets and can be told to fail for some addresses. Each test starts with its own data
 * folder, 30 published records and an empty list of requests, so it has to synchronize before it
 * can find anything in the index. The last test covers the logos, which come through the same
 * double.
 */
import sharp from 'sharp'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { ProgressoDoCatalogo } from '../../../shared/registros/skills'
import { desviar } from '../../../test/apoio/desviar'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { Registro } from '../../../test/dubles/registroDeSkills'
import { usarPastaDeDados } from '../../base/disco/dados'
import { logoDe } from '../comum/logos'
import { buscarSkills, estado, prateleiras, sincronizar } from './skills'

/**
 * 500 more than the index holds, so that the cut at 40,000 shows. Path, branch and licence,
 * without which no entry is indexed as free, have to come from `Registro`. Each description has
 * "care" and "site", which makes one question find them all.
 */
const MUITAS = Array.from({ length: 40_500 }, (_, i) => ({
  name: `skill-${i}`,
  repo: `casa${i % 700}/skills`,
  description: `Does the ${i}th thing that a site needs, with care and a long sentence about how.`,
  tags: i % 40 ? ['web'] : ['seo', 'css'],
  category: i % 3 ? 'design' : 'data',
  stars: i % 5_000,
}))

let registro: Registro
beforeAll(async () => {
  registro = await Registro.subir()
  await desviar(registro.arquivo)
})
afterAll(() => registro.fechar())
beforeEach(async () => {
  usarPastaDeDados(await pastaDoTeste())
  registro.publicar(MUITAS.slice(0, 30))
  registro.pedidos.length = 0
  registro.quebrado = () => false
})

test('before the first download there is nothing but the curated skills, and nobody asks the network', async () => {
  // With no index there is no stamp to compare, so the state is told without a request.
  expect(await estado()).toMatchObject({ temIndice: false, guardadas: 0, precisaAtualizar: true })
  expect(await prateleiras(false)).toEqual([])
  expect((await buscarSkills({ texto: 'pdf' })).total).toBe(0)
  // A blank text is no question, and `soLivres` alone doesn't make it one: the curated skills come
  // unfiltered, the first of them not free.
  const curadas = await buscarSkills({ texto: ' ', soLivres: true })
  expect(curadas.total).toBe(12)
  expect(curadas.itens[0]).toMatchObject({
    id: 'anthropics/skills|skills/docx',
    dono: 'anthropics',
    faixa: 1,
    livre: false,
  })
  expect(registro.pedidos).toEqual([])
})

test('a download tells how it goes, and the catalog when there is a newer one', async () => {
  const progresso: ProgressoDoCatalogo[] = []
  // Both calls overlap and both succeed, and the first one hears of a single run.
  const [feito, junto] = await Promise.all([sincronizar(cada => progresso.push(cada)), sincronizar(() => {})])
  expect([feito, junto]).toEqual([{ ok: true }, { ok: true }])
  expect(progresso.map(({ fase, feitos }) => `${fase} ${feitos}`)).toEqual([
    ...['resumo 0', 'manifesto 0'],
    ...Array.from({ length: 8 }, (_, i) => `fragmentos ${i + 1}`),
    ...['gravando 8', 'pronto 8'],
  ])
  expect(progresso.at(-1)).toMatchObject({ total: 8, indexadas: 30 })
  expect(await estado()).toMatchObject({
    temIndice: true,
    guardadas: 30,
    livres: 30,
    atualizadoEm: registro.carimbo,
    precisaAtualizar: false,
  })
  // Any other stamp counts as news: the two are compared as texts, not as dates.
  registro.carimbo = '2027-01-01T00:00:00Z'
  expect((await estado()).precisaAtualizar).toBe(true)
})

test('of a registry that is gone, or half of it, the old index stays', async () => {
  await sincronizar(() => {})
  // Five of the eight fragments fail, the smallest number that is more than half. With four the
  // download would go on.
  registro.quebrado = url => /shards\/[0-4]\./.test(url)
  expect(await sincronizar(() => {})).toEqual({
    ok: false,
    motivo: 'a maior parte do catálogo não baixou — verifique a conexão',
  })
  registro.quebrado = url => url.includes('summary')
  expect(await sincronizar(() => {})).toMatchObject({ motivo: 'não consegui falar com o registro de skills' })
  // The summary still fails here, and a registry out of reach counts as having no news.
  expect(await estado()).toMatchObject({ guardadas: 30, precisaAtualizar: false })
})

test('a new download takes the place of the index, of which forty thousand are kept', async () => {
  await sincronizar(() => {})
  expect((await buscarSkills({ texto: 'care site' })).total).toBe(30)
  registro.publicar(MUITAS)
  await sincronizar(() => {})
  const { itens, total } = await buscarSkills({ texto: 'care site', pagina: 1 })
  // Pages count from 0, so this is the second one; the total is of all pages.
  expect({ itens: itens.length, total }).toEqual({ itens: 30, total: 40_000 })
  const [primeira] = await prateleiras(true)
  expect(primeira).toMatchObject({ id: 'design', itens: { length: 12 } })
})

test('a logo is fetched once, made small and kept; one from elsewhere isn’t asked for', async () => {
  const avatar = 'https://avatars.githubusercontent.com/lowtide'
  // Asked for twice at once, before either answer is there: the single request checked below
  // covers this pair too.
  const [um, outro] = await Promise.all([logoDe(avatar, null), logoDe(avatar, null)])
  expect(outro).toBe(um)
  const { format, width, height } = await sharp(Buffer.from(um!.split(',')[1]!, 'base64')).metadata()
  expect({ format, width, height }).toEqual({ format: 'webp', width: 96, height: 48 })
  const avatares = () => registro.pedidos.filter(pedido => pedido === '/lowtide').length
  expect(await logoDe(avatar, null)).toBe(um)
  expect(avatares()).toBe(1)

  // The same host as above, but without encryption.
  expect(await logoDe('http://avatars.githubusercontent.com/lowtide', null)).toBeNull()
  // Whether this logo is fetched depends on who asks: the name has to begin with the domain of the
  // address, in reverse order.
  expect(await logoDe('https://logos.padaria.example/a.png', 'com.outra/agenda')).toBeNull()
  expect(await logoDe('https://logos.padaria.example/a.png', 'example.padaria/agenda')).toMatch(
    /^data:image\/webp/,
  )
})
