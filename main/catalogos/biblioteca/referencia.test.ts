/*
 * Follows one picture from data URL to stored file and request, and checks that the others are
 * refused with the right reason. `de` builds most of the data URLs, so that a case has to give
 * only a type and a size.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { salvarReferencia } from './referencia'

/**
 * The fill repeats the UTF-8 bytes of 'pão', in which ã takes two, so 3 bytes read back as 'pã'.
 */
const de = (tipo: string, bytes = 3) => `data:${tipo};base64,${Buffer.alloc(bytes, 'pão').toString('base64')}`

test('a picture for the agent gets a plain name, and a request that names it', async () => {
  const raiz = join(await pastaDoTeste(), 'site')
  const salva = await salvarReferencia(raiz, 'Logo Ação', de('image/png'))
  expect(salva).toMatchObject({ ok: true, detalhe: 'referencias/logo-a-o.png' })
  const { prompt } = salva as { prompt: string }
  expect(prompt.split('\n')).toHaveLength(9)
  expect(prompt).toMatch(/^.*`referencias\/logo-a-o\.png`.*REFERÊNCIA VISUAL/)
  expect(await readFile(join(raiz, 'referencias/logo-a-o.png'), 'utf8')).toBe('pã')
})

test('a blank picture isn’t kept', async () => {
  const salva = await salvarReferencia(await pastaDoTeste(), 'a', 'data:image/png;base64, \n')
  expect(salva).toEqual({ ok: false, motivo: 'formato inválido' })
})

test.each([
  ['image/svg+xml', 3, 'tipo de imagem não aceito'],
  ['image/png', 0, 'formato inválido'],
  ['image/png', 12 * 1024 * 1024 + 1, 'imagem grande demais'],
])('%s of %s bytes: %s', async (tipo, bytes, motivo) => {
  expect(await salvarReferencia(await pastaDoTeste(), 'a', de(tipo, bytes))).toEqual({ ok: false, motivo })
})
