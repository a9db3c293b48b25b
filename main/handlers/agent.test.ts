import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { EMIT } from '../../shared/canais'
import { pastaDoTeste } from '../../test/apoio/pasta'
import { sitesDoTeste } from '../../test/apoio/sitesDoTeste'
import { agent } from './agent'
import type { HandlerDeps } from './deps'
import { estudio } from './estudio'

test('"parar" ends a request at once that still waits for a change of the site, and gives it back', async () => {
  const realRoot = await pastaDoTeste()
  const sites = sitesDoTeste(() => ({ realRoot }))
  const enviados: string[] = []
  const ouvidos: [string, { type: string; texto?: string }][] = []
  const runtime = { send: (texto: string) => enviados.push(texto), interrupt() {} }
  const pedir = agent({
    sites,
    manifest: { resolve: () => ({ realRoot }) },
    runtimes: { obter: async () => runtime, get: () => runtime },
    mainWindow: () => ({
      isDestroyed: () => false,
      webContents: { send: (canal: string, evento: { type: string }) => ouvidos.push([canal, evento]) },
    }),
  } as unknown as HandlerDeps)

  let acabar = () => {}
  const volta = sites.mudar('loja', () => new Promise<void>(pronto => (acabar = pronto)))
  await new Promise(setImmediate)
  const pedido = pedir.AGENT_SEND({ projectId: 'loja', text: 'mude o título' })
  await new Promise(setImmediate)
  pedir.AGENT_INTERRUPT({ projectId: 'loja' })
  await pedido
  expect(ouvidos.map(([canal, { type, texto }]) => [canal, type, texto])).toEqual([
    [EMIT.AGENT_EVENT, 'resultado', undefined],
    [EMIT.AGENT_EVENT, 'devolvido', 'mude o título'],
  ])
  acabar()
  await volta
  expect(enviados).toEqual([])

  const antes = sites.mudar('loja', () => new Promise<void>(pronto => (acabar = pronto)))
  await new Promise(setImmediate)
  const depois = pedir.AGENT_SEND({ projectId: 'loja', text: 'agora sim' })
  await new Promise(setImmediate)
  // A return that was asked for after the request finds the agent at work.
  const outraVolta = sites.mudar('loja', () => [...enviados])
  await new Promise(setImmediate)
  acabar()
  expect(await outraVolta).toEqual(['agora sim'])
  await Promise.all([antes, depois])
})

test('"parar" also ends a request for studies whose pictures are still being prepared', async () => {
  const realRoot = join(await pastaDoTeste(), 'copia')
  const runtime = { enviarComImagens: vi.fn(), interrupt() {} }
  const deps = {
    sites: sitesDoTeste(() => ({ realRoot })),
    manifest: { resolve: () => ({ realRoot }) },
    runtimes: { obter: async () => runtime, get: () => runtime },
  } as unknown as HandlerDeps
  const pedir = () => estudio(deps).ESTUDIO_GERAR({ projectId: 'loja', pedido: 'uma capa', quantas: 1 })
  const parado = pedir()
  agent(deps).AGENT_INTERRUPT({ projectId: 'loja' })
  expect(await parado).toEqual({ ok: false, motivo: 'o pedido foi parado antes de começar' })
  expect(await pedir()).toEqual({ ok: true, referencias: 0 })
  expect(runtime.enviarComImagens).toHaveBeenCalledOnce()
})
