import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { pastaDoTeste } from '../../test/pasta'
import { servidoresDoSite } from '../conexoes/servidores'
import { emDados, usarPastaDeDados } from '../disco/dados'
import type { HandlerDeps } from './deps'
import { mcp } from './mcp'

test('a connector is on by the site or by the machine, and configured once each of its values is stored', async () => {
  const pasta = await pastaDoTeste()
  await writeFile(join(pasta, '.mcp.json'), '{"mcpServers":{"supabase":{},"alheia":{}}}')
  usarPastaDeDados(pasta)
  await writeFile(emDados('conexoesAtivas'), '["netlify"]')
  const deps = {
    manifest: { verify: async () => ({ realRoot: pasta }) },
    secrets: { get: (chave: string) => (chave === 'mcp.supabase.SUPABASE_ACCESS_TOKEN' ? 'valor' : null) },
  } as unknown as HandlerDeps

  const lista = await mcp(deps).MCP_LIST({ projectId: 'loja' })
  const estados = Object.fromEntries(lista.map(({ id, enabled, configured }) => [id, [enabled, configured]]))
  expect(estados).toMatchObject({
    supabase: [true, true],
    netlify: [true, false],
    heroku: [false, false],
    vercel: [false, true], // Asks for nothing.
  })
  expect(estados).not.toHaveProperty('alheia')
})

test('no server ever gets the keys of another, and one that runs elsewhere is connected only with the person’s word', async () => {
  const pasta = await pastaDoTeste()
  usarPastaDeDados(pasta)
  const segredos = new Map([['anthropic.apiKey', 'chave']])
  const pedidos = mcp({
    manifest: { verify: async () => ({ realRoot: pasta }) },
    runtimes: { dispose: async () => {} },
    secrets: {
      get: (chave: string) => segredos.get(chave) ?? null,
      clear: async (chave: string) => void segredos.delete(chave),
    },
  } as unknown as HandlerDeps)
  const servidor = (nome: string) => ({
    ...{ nome, titulo: '', descricao: '', onde: 'remoto' as const, pacote: null, logoUrl: null },
    ...{ url: `https://${nome.split('/')[1]}.example/mcp`, envKeys: ['TOKEN', 'a b'] },
  })
  const comprido = 'com.example.uma-empresa-de-nome-comprido/'
  const um = await pedidos.CATALOGO_BAIXAR_MCP(servidor(`${comprido}um`))
  const outro = await pedidos.CATALOGO_BAIXAR_MCP(servidor(`${comprido}outro`))
  expect(await pedidos.CATALOGO_BAIXAR_MCP(servidor(`${comprido}um`))).toEqual(um)
  const ids = (await pedidos.CATALOGO_MCPS_BAIXADOS()).map(({ id }) => id)
  expect(ids).toEqual([Object(um).id, Object(outro).id])
  expect(new Set(ids).size).toBe(2)

  segredos.set(`mcp.${ids[0]}.TOKEN`, 'segredo')
  await pedidos.CATALOGO_REMOVER_MCP({ id: ids[0]! })
  expect([...segredos.keys()]).toEqual(['anthropic.apiKey'])

  const pedido = { ...servidor('com.example/agenda'), projectId: 'loja' }
  expect(await pedidos.CATALOGO_CONECTAR({ ...pedido, consentiuRemoto: false })).toMatchObject({ ok: false })
  expect(await pedidos.CATALOGO_CONECTAR({ ...pedido, consentiuRemoto: true })).toEqual({
    ok: true,
    id: 'com-example-agenda',
    precisaChaves: ['TOKEN'],
  })
  const { servidores } = await servidoresDoSite(pasta, () => null)
  expect(servidores).toMatchObject({ 'com-example-agenda': { url: 'https://agenda.example/mcp' } })
})
