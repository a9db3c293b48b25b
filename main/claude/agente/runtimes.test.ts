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
      await runtimes.dispose('loja')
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
