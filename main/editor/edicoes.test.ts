/*
 * Drives one `Edicoes` with a mocked `checkpoint` and a fake clock. Changes and points both write
 * into `feito`, so a single list shows which points were made and whether each came after its
 * changes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { checkpoint } from '../git/git'
import type { ProjectRecord } from '../projetos/projeto'
import { Edicoes } from './edicoes'

vi.mock('../git/git')

const site = { id: 'loja', realRoot: '/loja' } as ProjectRecord
/** What happened to the site's files, in order. */
let feito: string[]
let trabalhando = false
let edicoes: Edicoes

beforeEach(() => {
  // Only these two are faked: `mudar` relies on a real `setImmediate` to finish a change later
  // than the call that announces it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  feito = []
  vi.mocked(checkpoint).mockImplementation(async (_git, _root, label) => {
    feito.push(`ponto: ${label}`)
    return 'a1b2c3d'
  })
  edicoes = new Edicoes(
    async () => ({ gitPath: 'git' }),
    () => trabalhando,
  )
})
afterEach(() => void vi.useRealTimers())

const mudar = (rotulo: string, ok = true) =>
  edicoes.anotar(
    site,
    rotulo,
    new Promise(setImmediate).then(() => {
      // A refused change is noted here too; only its `ok` keeps its label out of the point.
      feito.push(rotulo)
      return { ok }
    }),
  )

test('a run of changes becomes one point when the person rests, and whoever follows waits for it', async () => {
  void mudar('texto alterado')
  void mudar('seção movida')
  void mudar('texto alterado')
  void mudar('recusada', false)
  // The history panel asks for two things at once.
  await Promise.all([edicoes.fechar('loja'), edicoes.fechar('loja')])
  // The repeated label appears once, as a run keeps its labels in a set.
  expect(feito.at(-1)).toBe('ponto: texto alterado, seção movida')
  // Four changes and one point: the second `fechar` waited for the first one's point and made none
  // itself.
  expect(feito).toHaveLength(5)

  await mudar('texto alterado')
  await vi.advanceTimersByTimeAsync(60_000)
  await vi.waitFor(() => expect(feito.slice(5)).toEqual(['texto alterado', 'ponto: texto alterado']))
})

test('what is changed while the agent works is left to the point that the agent leaves', async () => {
  trabalhando = true
  void mudar('texto alterado')
  // Who publishes now publishes that text as well.
  await edicoes.fechar('loja')
  expect(feito).toEqual(['texto alterado'])
  // The rest of 10 seconds passes several times here, and each time the timer starts anew because
  // the agent is still at work.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(feito).toEqual(['texto alterado'])
  trabalhando = false
  await edicoes.fecharTodas()
  expect(feito).toEqual(['texto alterado', 'ponto: texto alterado'])
})
