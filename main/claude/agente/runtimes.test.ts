/*
 * Tests how the registry replaces agents when something changes, both while one is being made and
 * while one is at work. Plain objects cast to `ProjectRuntime` play the agents, and arrays record
 * who was served or ended, in order.
 */
import { expect, test } from 'vitest'
import type { ProjectRuntime } from './runtime'
import { RuntimeRegistry } from './runtimes'

test('a change while a runtime is being made gives everybody the next one, in the order of asking', async () => {
  const runtimes = new RuntimeRegistry()
  const recebidos: [string, ProjectRuntime][] = []
  const pedir = async (quem: string) => recebidos.push([quem, await runtimes.obter('loja', montar)])
  let feitos = 0
  let segundo: Promise<unknown> | undefined
  const montar = async () => {
    const runtime = { feito: ++feitos } as unknown as ProjectRuntime
    if (!segundo) {
      // This marks the making that is under way as `superada`, so the registry calls `montar`
      // again: `feito` 1 is dropped and both requests get 2.
      await runtimes.dispose('loja')
      // Not awaited here: the request joins the making that this very function belongs to, so each
      // would wait for the other forever.
      segundo = pedir('segundo')
    }
    return runtime
  }

  await pedir('primeiro')
  await segundo
  expect(recebidos).toEqual([
    ['primeiro', { feito: 2 }],
    ['segundo', { feito: 2 }],
  ])
})

test('what is added waits for the end of a turn, and what is taken away ends the agents that have it', async () => {
  const runtimes = new RuntimeRegistry()
  const encerrados: string[] = []
  const agentes = { parado: [], ocupado: [], com: ['notion'], ligado: ['notion'] }
  const pedir = (id: keyof typeof agentes) =>
    runtimes.obter(id, async () => {
      const usa = (conexao: string) => agentes[id].some(dela => dela === conexao)
      const dispose = async () => void encerrados.push(id)
      const trabalhando = id !== 'parado'
      return { vencido: false, trabalhando, ocupado: trabalhando, usa, dispose } as unknown as ProjectRuntime
    })
  const [, ocupado] = await Promise.all([pedir('parado'), pedir('ocupado'), pedir('com'), pedir('ligado')])

  await runtimes.renovar()
  expect(encerrados).toEqual(['parado'])
  expect(await pedir('ocupado')).toBe(ocupado)
  Object.assign(ocupado, { trabalhando: false })
  expect(await pedir('ocupado')).not.toBe(ocupado)
  // The new runtime is made only after the old one's `dispose`, so that end is already recorded.
  expect(encerrados).toEqual(['parado', 'ocupado'])

  await runtimes.tirarConexao('notion', ['ligado'])
  expect(encerrados).toEqual(['parado', 'ocupado', 'com'])
})
