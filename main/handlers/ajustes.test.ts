import { expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../test/apoio/pasta'
import { usarPastaDeDados } from '../base/disco/dados'
import { ajustes } from './ajustes'
import type { HandlerDeps } from './deps'

const { enviar } = vi.hoisted(() => ({ enviar: vi.fn() }))
vi.mock('../base/eventos', () => ({ enviar }))

test('a change that takes long never brings back what was changed meanwhile', async () => {
  usarPastaDeDados(await pastaDoTeste())
  let pararam = () => {}
  const agentes = new Promise<void>(resolver => (pararam = resolver))
  const aplicarPreferencias = vi.fn()
  const pedir = ajustes({
    runtimes: { disposeAll: () => agentes },
    mainWindow: () => null,
    aplicarPreferencias,
  } as unknown as HandlerDeps)

  const longa = pedir.AJUSTES_SET({ instrucoesPermanentes: 'com humor' })
  await pedir.AJUSTES_SET({ zoom: 120 })
  pararam()
  const agora = { instrucoesPermanentes: 'com humor', zoom: 120 }
  expect(await longa).toMatchObject(agora)
  expect(enviar).toHaveBeenLastCalledWith(null, 'AJUSTES_MUDOU', expect.objectContaining(agora))
  expect(aplicarPreferencias).toHaveBeenLastCalledWith(expect.objectContaining(agora))
})
