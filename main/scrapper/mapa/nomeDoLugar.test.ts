/*
 * Asks for names through `nomeDoLugar`, with a double in place of the service, and then checks
 * `lerNome` alone on single answers. Each test starts with an empty folder and no recorded
 * requests, so `pedidos` shows which questions went out and which were answered from the file.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { desviar } from '../../../test/apoio/desviar'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { type GooglePlacesDeTeste, servirGooglePlaces } from '../../../test/dubles/googlePlaces'
import { usarPastaDeDados } from '../../base/disco/dados'
import { lerNome, nomeDoLugar } from './nomeDoLugar'

let servicos: GooglePlacesDeTeste
beforeAll(async () => {
  servicos = await servirGooglePlaces()
  await desviar(servicos.arquivo)
})
afterAll(() => servicos.fechar())
beforeEach(async () => {
  usarPastaDeDados(await pastaDoTeste())
  servicos.pedidos.length = 0
})

test('each area is asked for once, and not two within a second', async () => {
  const inicio = performance.now()
  // Rounded to two decimals, the first two pins both become -23.95,-46.33, so the second is
  // answered from the file. Only the third has to wait out the second between questions.
  const nomes = [nomeDoLugar(-23.951, -46.332), nomeDoLugar(-23.949, -46.328), nomeDoLugar(-20, -30)]
  await expect(Promise.all(nomes)).resolves.toEqual(['Santos', 'Santos', ''])
  // The sea has no name, and that is an answer too.
  await expect(nomeDoLugar(-20, -30)).resolves.toBe('')
  expect(servicos.pedidos).toHaveLength(2)
  expect(performance.now() - inicio).toBeGreaterThan(990)
})

test('a failure leaves the place without a name, until another service is asked', async () => {
  // A failure is not kept, unlike an empty name, so the same point can be asked for again below.
  // The variable is read at each question and takes effect at once.
  servicos.quebrado = url => url.startsWith('https://nominatim.')
  await expect(nomeDoLugar(-8.05, -35)).resolves.toBe('')
  vi.stubEnv('MIVO_NOMINATIM', 'https://nomes.example/')
  await expect(nomeDoLugar(-8.05, -35)).resolves.toBe('Recife')
  vi.unstubAllEnvs()
})

// Only the exact text of the error means that there is no place; any other error gives undefined,
// which must not be kept.
test.each([
  [{ address: { village: 'Trindade', municipality: 'Paraty' }, display_name: 'x' }, 'Trindade'],
  [{ address: { state: 'Acre' }, display_name: 'Gleba 5, Acre, Brasil' }, 'Gleba 5'],
  [{ address: { city: 'a'.repeat(200) } }, 'a'.repeat(120)],
  [{ error: 'Unable to geocode' }, ''],
  [{ error: { code: 500 } }, undefined],
  ['<html>', undefined],
])('the name in %j', (resposta, nome) => {
  expect(lerNome(resposta)).toBe(nome)
})
