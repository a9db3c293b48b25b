/*
 * Measures how long `insistir`, `apagarTudo` and `mover` keep trying, without any real wait: the
 * mocked timer adds each pause to `esperado` and returns at once. Refusals come from `preso`,
 * directly or through spies on the `fs` object that `insistir.ts` uses too.
 */
import fs from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { comoNo } from '../../../test/apoio/sistema'
import { apagarTudo, insistir, mover, poucaPaciencia } from './insistir'

/** Milliseconds, all pauses together. */
let esperado = 0
vi.mock('node:timers/promises', () => ({ setTimeout: async (ms: number) => void (esperado += ms) }))

let pasta: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
  esperado = 0
})
afterEach(() => void vi.restoreAllMocks())

const preso = () => Promise.reject(Object.assign(new Error('preso'), { code: 'EPERM' }))

test.each([
  ['linux', 400, 400],
  ['darwin', 400, 400],
  ['win32', 10_000, 2_000],
] as const)('on %s what others hold is waited for, and less by a person', async (sistema, ms, aPedido) => {
  comoNo(sistema)
  // Pauses of 10, 30, 90 and 270 make exactly 400, but with the longer limits the last pause
  // overshoots, to 10210 and 2210. Rounding the ratio allows for that.
  const cerca = (quanto: number) => expect(Math.round(esperado / quanto)).toBe(1)
  await expect(insistir(preso)).rejects.toThrow('preso')
  cerca(ms)
  esperado = 0
  vi.spyOn(fs, 'rm').mockImplementation(preso)
  await expect(apagarTudo(pasta, poucaPaciencia())).rejects.toThrow('preso')
  cerca(aPedido)
})

test('on Windows a file that may only be read is replaced, and a folder is no reason to wait', async () => {
  const [novo, velho, outra] = ['novo', 'velho', 'outra'].map(nome => join(pasta, nome)) as [
    string,
    string,
    string,
  ]
  await fs.writeFile(novo, 'novo')
  await fs.writeFile(velho, 'velho', { mode: 0o444 })
  await fs.mkdir(outra)
  comoNo('win32')
  const rename = fs.rename
  // Refuses as Windows does. Mode 0o444 has no write bit, so the first try fails, `mover` makes
  // the file writable and the second succeeds. A folder ends in EEXIST, which isn't retried.
  vi.spyOn(fs, 'rename').mockImplementation(async (de, para) => {
    const la = await fs.stat(para)
    await (la.isDirectory() || !(la.mode & 0o200) ? preso() : rename(de, para))
  })
  await expect(mover(novo, outra)).rejects.toThrow('já existe a pasta')
  expect(esperado).toBe(0)
  await mover(novo, velho)
  expect(await fs.readFile(velho, 'utf8')).toBe('novo')
})
