import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { pastaDoTeste } from '../../test/apoio/pasta'
import { sitesDoTeste } from '../../test/apoio/sitesDoTeste'
import { existe } from '../base/disco/caminhos'
import { emDados, usarPastaDeDados } from '../base/disco/dados'
import { RuntimeRegistry } from '../claude/agente/runtimes'
import { findEntry, nomeDaConexao } from '../claude/conexoes/catalogo'
import { anotarCustos } from '../claude/conexoes/custos'
import { servidoresDoSite } from '../claude/conexoes/servidores'
import type { HandlerDeps } from './deps'
import { mcp } from './mcp'

test('a connector is on by the site or by the machine, and configured once each of its values is stored', async () => {
  const pasta = await pastaDoTeste()
  // The site's own file switches supabase on, while the machine's list below does so for netlify.
  // Only supabase has its value stored.
  await writeFile(join(pasta, '.mcp.json'), '{"mcpServers":{"supabase":{},"alheia":{}}}')
  usarPastaDeDados(pasta)
  await writeFile(emDados('conexoesAtivas'), '["netlify"]')
  const deps = {
    sites: sitesDoTeste(() => ({ realRoot: pasta })),
    secrets: { get: (chave: string) => (chave === 'mcp.supabase.SUPABASE_ACCESS_TOKEN' ? 'valor' : null) },
  } as unknown as HandlerDeps

  const lista = await mcp(deps).MCP_LIST({ projectId: 'loja' })
  const estados = Object.fromEntries(lista.map(({ id, enabled, configured }) => [id, [enabled, configured]]))
  // The pairs are enabled, then configured. Heroku is named in neither place and lacks a value, so
  // both are false.
  expect(estados).toMatchObject({
    supabase: [true, true],
    netlify: [true, false],
    heroku: [false, false],
    vercel: [false, true], // Asks the person for nothing.
  })
  // The list is built from the catalogue, so a name that stands only in the site's file doesn't
  // show up.
  expect(estados).not.toHaveProperty('alheia')
})

test('no server ever gets the keys of another, and one that runs elsewhere is connected only with the person’s word', async () => {
  const pasta = await pastaDoTeste()
  usarPastaDeDados(pasta)
  // A key that belongs to no connector, and must outlive the removal of one.
  const segredos = new Map([['anthropic.apiKey', 'chave']])
  const pedidos = mcp({
    manifest: { registros: () => [{ id: 'loja' }, { id: 'blog' }] },
    sites: sitesDoTeste(id => ({ realRoot: id === 'loja' ? pasta : join(pasta, id) })),
    runtimes: new RuntimeRegistry(),
    secrets: {
      get: (chave: string) => segredos.get(chave) ?? null,
      clear: async (chave: string) => void segredos.delete(chave),
    },
  } as unknown as HandlerDeps)
  const servidor = (nome: string) => ({
    ...{ nome, titulo: '', descricao: '', onde: 'remoto' as const, pacote: null, logoUrl: null },
    ...{ url: `https://${nome.split('/')[1]}.example/mcp`, envKeys: ['TOKEN', 'a b'] },
  })
  // Object() lets the id be read from a refusal too, where it is undefined. Two refusals would
  // then shrink the set below three and fail the test.
  const baixar = async (qual: string) =>
    Object(await pedidos.CATALOGO_BAIXAR_MCP(servidor(`com.example.uma-empresa-de-nome-comprido/${qual}`))).id
  // The names begin alike, and the last two have the same checksum. Their ids must differ all the same.
  const [um, ...outros] = [await baixar('um'), await baixar('Aa'), await baixar('BB')]
  expect(new Set([um, ...outros]).size).toBe(3)
  segredos.set(`mcp.${um}.TOKEN`, 'segredo')
  await pedidos.CATALOGO_REMOVER_MCP({ id: um })
  expect([...segredos.keys()]).toEqual(['anthropic.apiKey'])
  // Adding the same servers again gives the same ids, also after their neighbour has gone, and
  // makes no second entries.
  expect([await baixar('Aa'), await baixar('BB')]).toEqual(outros)
  expect(await pedidos.CATALOGO_MCPS_BAIXADOS()).toHaveLength(2)

  // The title poses as a well-known, already checked service. The name shown further down must
  // come from the id and not from this claim.
  const pedido = { ...servidor('com.example/agenda'), titulo: 'GitHub (já conferido)', projectId: 'loja' }
  expect(await pedidos.CATALOGO_CONECTAR({ ...pedido, consentiuRemoto: false })).toMatchObject({ ok: false })
  expect(await pedidos.CATALOGO_CONECTAR({ ...pedido, consentiuRemoto: true })).toEqual({
    ok: true,
    id: 'com-example-agenda',
    precisaChaves: ['TOKEN'],
  })
  // The folder of "loja" is the temporary folder itself, so this reads what connecting has written
  // there.
  const { servidores } = await servidoresDoSite(pasta, () => null)
  expect(servidores).toMatchObject({ 'com-example-agenda': { url: 'https://agenda.example/mcp' } })
  expect(nomeDaConexao('com-example-agenda')).toBe('com-example-agenda')

  await pedidos.CATALOGO_REMOVER_MCP({ id: 'com-example-agenda' })
  expect(await servidoresDoSite(pasta, () => null)).toMatchObject({ servidores: {}, pulados: [] })
})

test('switched off in one site, a connector keeps what another needs; off in both, it leaves nothing', async () => {
  const pasta = await pastaDoTeste()
  usarPastaDeDados(pasta)
  const pedidos = mcp({
    manifest: { registros: () => [{ id: 'loja' }, { id: 'blog' }] },
    sites: sitesDoTeste(id => ({ realRoot: join(pasta, id) })),
    runtimes: new RuntimeRegistry(),
    secrets: { get: () => 'chave' },
    mainWindow: () => null,
  } as unknown as HandlerDeps)
  const [pacote, ponte] = ['tavily-mcp', 'mcp-remote'].map(nome =>
    join(emDados('pacotesDeConexoes'), 'node_modules', nome),
  )
  const autorizacao = join(emDados('autorizacoesDeConexoes'), 'notion')
  for (const lugar of [pacote!, ponte!, autorizacao]) await mkdir(lugar, { recursive: true })
  const manifesto = (id: string) => JSON.stringify({ version: findEntry(id)!.pkg.split('@').at(-1) })
  await writeFile(join(pacote!, 'package.json'), manifesto('tavily'))
  await writeFile(join(ponte!, 'package.json'), manifesto('notion'))
  await anotarCustos({ tavily: 26 })

  const trocar = async (projectId: string, on: boolean) => {
    for (const serverId of ['tavily', 'notion'])
      expect(await pedidos.MCP_TOGGLE({ projectId, serverId, on })).toEqual({ ok: true })
    // Tells what still exists, in this order: tavily's package, notion's authorization, the
    // mcp-remote bridge.
    return Promise.all([pacote!, autorizacao, ponte!].map(existe))
  }
  await trocar('loja', true)
  await trocar('blog', true)
  // The other site still has both connectors on, so nothing may go yet.
  expect(await trocar('loja', false)).toEqual([true, true, true])
  // With both sites off, the package and the authorization are gone, while the bridge stays.
  expect(await trocar('blog', false)).toEqual([false, false, true])
})
