/*
 * Tests starting and stopping a site together with choosing a page, on a temporary folder with two
 * empty pages. The window and the preview do nothing but record: what is sent to the window lands
 * in `ouvido`, and the addresses that the preview is told to show land in `mostrado`. The tests
 * compare these lists after a series of requests.
 */
import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { pastaDoTeste } from '../../test/apoio/pasta'
import { sitesDoTeste } from '../../test/apoio/sitesDoTeste'
import type { HandlerDeps } from './deps'
import { dev } from './dev'
import { paginas } from './paginas'

let pasta: string
let pedir: ReturnType<typeof dev> & ReturnType<typeof paginas>
let ouvido: unknown[]
let mostrado: string[]
beforeEach(async () => {
  pasta = await pastaDoTeste()
  for (const nome of ['index.html', 'sobre.html']) await writeFile(join(pasta, nome), '')
  ouvido = []
  mostrado = []
  const send = (_canal: string, carga: unknown) => ouvido.push(carga)
  const deps = {
    sites: sitesDoTeste(() => ({ realRoot: pasta, tipo: 'estatico' })),
    mainWindow: () => ({ isDestroyed: () => false, webContents: { send } }),
    preview: () => null,
    ensurePreview: () => ({
      load: async (porta: number, rel = '') => mostrado.push(`${porta}/${rel}`),
      navegar: async (porta: number, rel: string) => mostrado.push(`${porta}/${rel}`),
    }),
  } as unknown as HandlerDeps
  pedir = { ...dev(deps), ...paginas(deps) }
})
// Stops both sites, even when a test started just one or has stopped it already, so that no server
// outlives its test.
afterEach(async () => {
  for (const projectId of ['loja', 'bar']) await pedir.DEV_STOP({ projectId })
})

const iniciar = (projectId: string) => pedir.DEV_START({ projectId, port: null })
const abrir = (projectId: string) => pedir.PAGINAS_ABRIR({ projectId, rel: 'sobre.html' })

test('the page that was chosen is the one that the preview shows, whenever the site runs again', async () => {
  const aberta = async () => {
    const lista = await pedir.PAGINAS_LISTAR({ projectId: 'loja' })
    return lista.find(pagina => pagina.aberta)?.rel
  }
  expect(await abrir('loja')).toEqual({ ok: true })
  expect(mostrado).toEqual([]) // No server runs, so there is nothing to show.
  const { port } = await iniciar('loja')
  await pedir.DEV_STOP({ projectId: 'loja' })
  await iniciar('loja')
  expect(await aberta()).toBe('sobre.html')

  await rm(join(pasta, 'sobre.html'))
  await iniciar('loja')
  expect(await aberta()).toBe('index.html')
  // The port of the first start stands in all three, so the site keeps it after a stop and when
  // started while running. The deleted page gives way to the entry, shown with an empty `rel`.
  expect(mostrado).toEqual([`${port}/sobre.html`, `${port}/sobre.html`, `${port}/`])
})

test('the end of another site is no news for a page that shows a running one', async () => {
  await iniciar('bar')
  await iniciar('loja')
  // Forgets the news of the two starts, so that what follows comes from the stops alone.
  ouvido.length = 0
  await pedir.DEV_STOP({ projectId: 'bar' })
  expect(ouvido).toEqual([])
  await pedir.DEV_STOP({ projectId: 'loja' })
  expect(ouvido).toEqual([{ passo: 'parado' }])
})
