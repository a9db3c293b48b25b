import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { pastaDoTeste } from '../../test/pasta'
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
