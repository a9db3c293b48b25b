/*
 * Checks the usage statement against a real book in a folder of the test's own: names, order,
 * size, and whether the sums are a bill or a comparison. Only the site list and the secrets are
 * faked.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../test/apoio/pasta'
import { lancamentos, registrar } from '../aplicativo/gastos/livro'
import { usarPastaDeDados } from '../base/disco/dados'
import type { HandlerDeps } from './deps'
import { uso } from './uso'

let pasta: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
  vi.stubEnv('CLAUDE_CONFIG_DIR', pasta)
  usarPastaDeDados(pasta)
})
afterEach(() => void vi.unstubAllEnvs())

test('the statement names the sites, tells a bill from a comparison, and is empty after the deletion', async () => {
  // The fake secrets read this variable at each request, so setting it later changes how the
  // account is paid without building the handlers again.
  let chave: string | undefined
  const manifest = { registros: () => [{ id: 'a', name: 'Padaria' }] }
  const secrets = { get: () => chave }
  const pedir = uso({ manifest, secrets } as unknown as HandlerDeps)
  await writeFile(join(pasta, '.credentials.json'), '')
  for (const [projeto, usd] of Object.entries({ a: 1, b: 2, '': 3 })) {
    // Asking before each entry fills the kept sums, so the final statement is right only if a
    // grown book is added up again.
    await pedir.USO_EXTRATO()
    const consumo = { modelo: 'm', entrada: 1, saida: 0, cacheLeitura: 0, cacheEscrita: 0, usd }
    await registrar(lancamentos([consumo], { projeto, origem: 'chat', sessao: '' }))
  }

  const extrato = await pedir.USO_EXTRATO()
  expect(extrato.porProjeto.map(({ nome, usd }) => [nome, usd])).toEqual([
    ['Scrapper', 3],
    ['site removido', 2],
    ['Padaria', 1],
  ])
  expect(extrato.bytes).toBeGreaterThan(0)
  expect(extrato.nocional).toBe(true)
  chave = 'sk'
  expect(await pedir.USO_APAGAR()).toMatchObject({ porProjeto: [], desde: '', bytes: 0, nocional: false })
})
