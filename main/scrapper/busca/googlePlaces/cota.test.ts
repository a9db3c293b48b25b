/*
 * Spends requests at the same moment and then across a change of month, on real files; only `Date`
 * is faked.
 */
import { readFile } from 'node:fs/promises'
import { afterEach, expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../../test/apoio/pasta'
import { emDados, usarPastaDeDados } from '../../../base/disco/dados'
import { gastar, lerCota } from './cota'

afterEach(() => void vi.useRealTimers())

test('searches at the same time lose no request, and a new month begins at none', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-31T23:59:00Z') })
  usarPastaDeDados(await pastaDoTeste())
  await Promise.all(Array.from({ length: 20 }, gastar))
  expect(await lerCota()).toEqual({ mes: '2026-03', usadas: 20, limite: 1_000 })
  expect(JSON.parse(await readFile(emDados('cotaDoMapa'), 'utf8'))).toEqual(await lerCota())

  // Only a minute has passed, but the month in UTC is another, so the stored 20 is dropped and
  // this request is the first.
  vi.setSystemTime(new Date('2026-04-01T00:00:00Z'))
  expect(await gastar()).toEqual({ mes: '2026-04', usadas: 1, limite: 1_000 })
})
