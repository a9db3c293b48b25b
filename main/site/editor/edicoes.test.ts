/*
 * Plays changes made by hand against `Edicoes` and reads their order from `feito`, where the
 * changes and the mocked `checkpoint` both write. What goes through the helpers `mudar` and
 * `mudarComPonto` lands only after a `setImmediate`, so a right order shows that somebody waited.
 * `beforeEach` renews the list, the mock and the instance, but not `trabalhando`, which a test has
 * to set back itself.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { checkpoint } from '../../base/git/checkpoints'
import { naFilaDoSite } from '../projetos/fila'
import type { ProjectRecord } from '../projetos/projeto'
import { Edicoes } from './edicoes'

vi.mock('../../base/git/checkpoints')

const site = { id: 'loja', realRoot: '/loja' } as ProjectRecord
/** What happened to the site's files, in order. */
let feito: string[]
/**
 * Asked anew through the callback given to `Edicoes`, so a test can let the agent begin or end
 * midway.
 */
let trabalhando = false
let edicoes: Edicoes

beforeEach(() => {
  // Only the timeouts are faked, for the rest after a run. `setImmediate` stays real, as the
  // changes and the tests wait by it.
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
      feito.push(rotulo)
      return { ok }
    }),
  )

test('a run of changes becomes one point when the person rests, and whoever follows waits for it', async () => {
  // Labels are kept in a set, so the second “Bolo” adds nothing: four names remain, three are told
  // and the last becomes “e mais 1”.
  for (const texto of ['“Pão”', '“Bolo”', '“Bolo”']) void mudar(`texto alterado: ${texto}`)
  void mudar('seção movida: Equipe')
  for (const texto of ['“Torta”', '“Café”']) void mudar(`texto alterado: ${texto}`)
  void mudar('recusada', false)
  // The history panel asks for two things at once.
  await Promise.all([edicoes.fechar('loja'), edicoes.fechar('loja')])
  const ponto = 'ponto: texto alterado: “Pão”, “Bolo”, “Torta” e mais 1, seção movida: Equipe'
  expect(feito.splice(0).slice(-2)).toEqual(['recusada', ponto])

  await mudar('texto alterado')
  await vi.advanceTimersByTimeAsync(60_000)
  await vi.waitFor(() => expect(feito).toEqual(['texto alterado', 'ponto: texto alterado']))
})

const mudarComPonto = (rotulo: string, mudou = true) =>
  edicoes.comPonto(site, rotulo, async () => {
    await new Promise(setImmediate)
    feito.push(rotulo)
    return { resposta: rotulo, mudou }
  })

test('a change with a point of its own is answered before it, and all that follows comes after it', async () => {
  // Holds the first point open until `marcar` is called, which shows that the answer doesn't wait
  // for it while the later steps do.
  let marcar = () => {}
  vi.mocked(checkpoint).mockImplementationOnce(async (_git, _root, label) => {
    await new Promise<void>(pronto => (marcar = pronto))
    feito.push(`ponto: ${label}`)
    return 'a1b2c3d'
  })
  expect(await mudarComPonto('seção movida')).toBe('seção movida')
  const seguintes = [mudarComPonto('estilo alterado'), mudarComPonto('nada', false)]
  // Typed in the site meanwhile: a step of the same queue.
  void edicoes.anotar(
    site,
    'texto alterado',
    naFilaDoSite(site, async () => ({ ok: feito.push('texto alterado') > 0 })),
  )
  const publicar = edicoes.fechar('loja').then(() => feito.push('publicado'))
  await new Promise(setImmediate)
  expect(feito).toEqual(['seção movida'])
  marcar()
  await Promise.all([...seguintes, publicar])
  // The typed text was asked for after “estilo alterado” but comes before it: `comPonto` waits for
  // the earlier point, then closes the run that is open by then.
  expect(feito).toEqual([
    ...['seção movida', 'ponto: seção movida', 'texto alterado', 'ponto: texto alterado'],
    ...['estilo alterado', 'ponto: estilo alterado', 'nada', 'publicado'],
  ])
})

test('a change that fails is told to who asked, and keeps nobody waiting', async () => {
  const falha = edicoes.comPonto(site, 'a', () => Promise.reject(new Error('disco cheio')))
  await expect(falha).rejects.toThrow('disco cheio')
  await mudarComPonto('b')
  await edicoes.fecharTodas()
  expect(feito).toEqual(['b', 'ponto: b'])
})

test('what is changed while the agent works is left to the point that the agent leaves', async () => {
  trabalhando = true
  void mudar('texto alterado')
  void mudarComPonto('seção movida')
  // Who publishes now publishes both as well.
  await edicoes.fechar('loja')
  const mudancas = ['texto alterado', 'seção movida']
  expect(feito).toEqual(mudancas)
  // Time for six rests passes, but while the agent works the timer just starts again.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(feito).toEqual(mudancas)
  trabalhando = false
  await edicoes.fecharTodas()
  expect(feito).toEqual([...mudancas, 'ponto: texto alterado, seção movida'])
})
