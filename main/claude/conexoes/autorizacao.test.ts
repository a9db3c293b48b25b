import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { McpServerConfig } from '@anthropic-ai/claude-agent-sdk'
import { beforeEach, expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { conector } from '../../../test/dubles/conectores'
import { usarPastaDeDados } from '../../base/disco/dados'
import { autorizar, esquecerAutorizacao } from './autorizacao'
import { findEntry } from './catalogo'
import { buildServerConfig } from './servidores'

/** Stands in for the bridge. Notion and Slack are let in, Figma takes nobody, and for Canva the person never answers. */
const PONTE = `
  const fs = require('node:fs')
  const pasta = process.env.MCP_REMOTE_CONFIG_DIR
  fs.appendFileSync(pasta + '/../janelas', process.argv[2] + ' ')
  if (process.argv[2].includes('figma')) {
    console.error('Hello\\nError: no strangers\\n    at entrar (/home/ana/ponte.js:1:1)')
    process.exit(1)
  }
  if (process.argv[2].includes('canva')) setInterval(() => {}, 1e6)
  else {
    fs.writeFileSync(pasta + '/x_tokens.json', JSON.stringify([process.argv.slice(2), process.env.SLACK_CLIENT_SECRET]))
    ${conector('1')}
  }`

let pasta: string
let ditos: string[]
beforeEach(async () => {
  pasta = await pastaDoTeste()
  ditos = []
  usarPastaDeDados(pasta)
  const ponte = join(pasta, 'mcp-servers/node_modules/mcp-remote')
  await mkdir(ponte, { recursive: true })
  await writeFile(join(ponte, 'package.json'), '{"bin":"ponte.cjs"}')
  await writeFile(join(ponte, 'ponte.cjs'), PONTE)
})

async function montar(id: string): Promise<McpServerConfig> {
  const config = await buildServerConfig(findEntry(id)!, (_, variavel) => `valor-de-${variavel}`)
  if (typeof config === 'string') throw new Error(config)
  return config
}

/** Asks for these connectors, and answers those that the agent can use. */
async function pedir(ids: string[], desistir = new AbortController().signal): Promise<string[]> {
  const servidores = Object.fromEntries(
    await Promise.all(ids.map(async id => [id, await montar(id)] as const)),
  )
  const avisar = (id: string, frase: string) => void ditos.push(`${id}: ${frase}`)
  return Object.keys(await autorizar(servidores, { avisar, desistir }))
}

const guardado = (rel: string) => readFile(join(pasta, 'mcp-autorizacoes', rel), 'utf8')

test('two sites that need the same service ask the person once, and go on without one that takes nobody', async () => {
  expect(await Promise.all([pedir(['notion', 'figma']), pedir(['notion'])])).toEqual([['notion'], ['notion']])
  expect(await pedir(['notion'])).toEqual(['notion'])
  expect((await guardado('janelas')).match(/notion/g)).toHaveLength(1)
  expect(ditos.at(-1)).toBe(
    'figma: o servidor encerrou (código 1): Error: no strangers. para tentar de novo, desligue e ligue a conexão',
  )
  await esquecerAutorizacao('notion')
  await pedir(['notion'])
  expect((await guardado('janelas')).match(/notion/g)).toHaveLength(2)
})

test('the secret of the person’s own app reaches the bridge, but no command line and no browser', async () => {
  expect(Object(await montar('slack')).args.join()).not.toContain('valor-de')
  await pedir(['slack'])
  const [args, noAmbiente] = JSON.parse(await guardado('slack/x_tokens.json'))
  expect(args.slice(0, 3)).toEqual(['https://mcp.slack.com/mcp', '33441', '--static-oauth-client-info'])
  expect(JSON.parse(args[3])).toEqual({
    client_id: 'valor-de-SLACK_CLIENT_ID',
    client_secret: 'valor-de-SLACK_CLIENT_SECRET',
  })
  expect(noAmbiente).toBeNull()
})

test('who stops the agent doesn’t wait any longer, not even for another site’s turn, and is asked again', async () => {
  const [um, outro] = [new AbortController(), new AbortController()]
  const pedidos = [pedir(['canva'], um.signal), pedir(['canva'], outro.signal)]
  await expect.poll(() => guardado('janelas').catch(() => '')).toContain('canva')
  // The agent was stopped before anybody was asked.
  expect(await pedir(['canva'], AbortSignal.abort())).toEqual(['canva'])
  outro.abort()
  expect(await pedidos[1]).toEqual(['canva'])
  um.abort()
  expect(await pedidos[0]).toEqual(['canva'])
  const seguinte = new AbortController()
  const denovo = pedir(['canva'], seguinte.signal)
  await expect.poll(async () => (await guardado('janelas')).match(/canva/g)).toHaveLength(2)
  seguinte.abort()
  await denovo
  expect(ditos.join()).not.toContain('desligue')
})
