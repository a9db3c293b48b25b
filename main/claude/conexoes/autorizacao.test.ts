/*
 * Plays whole sign-ins against a fake bridge, a script put where the data folder keeps the
 * mcp-remote package. When a run of it gets past its browser, it adds its address to the file
 * "janelas", so the tests count there how often the person was asked. A test asks through pedir as
 * a site's agent would, lets the person in by writing the file "pessoa", and awaits mudou to know
 * that the sign-in has ended.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { McpServerConfig } from '@anthropic-ai/claude-agent-sdk'
import { beforeEach, expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { conector } from '../../../test/dubles/conectores'
import { usarPastaDeDados } from '../../base/disco/dados'
import { autorizar, esquecerAutorizacao, pedirDeNovo } from './autorizacao'
import { findEntry } from './catalogo'
import { cumprimentar } from './cumprimentar'
import { configLocal } from './servidores'

/**
 * Stands in for the bridge. Notion and Slack let the person in once there is the file "pessoa", Figma takes nobody, and Canva
 * waits for ever.
 */
const PONTE = `
  const fs = require('node:fs')
  const pasta = process.env.MCP_REMOTE_CONFIG_DIR
  require('node:child_process').spawn(process.execPath, ['-v']) // the browser
  fs.appendFileSync(pasta + '/../janelas', process.argv[2] + ' ')
  if (process.argv[2].includes('figma')) {
    console.error('Hello\\nError: no strangers\\n    at entrar (/home/ana/ponte.js:1:1)')
    process.exit(1)
  }
  const esperar = setInterval(() => {
    if (process.argv[2].includes('canva') || !fs.existsSync(pasta + '/../pessoa')) return
    clearInterval(esperar)
    fs.writeFileSync(pasta + '/x_tokens.json', JSON.stringify([process.argv.slice(2), process.env.SLACK_CLIENT_SECRET]))
    ${conector('1')}
  }, 10)`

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
  // Each value names its own variable, so a test can tell where a secret has ended up.
  const config = await configLocal(findEntry(id)!, (_, variavel) => `valor-de-${variavel}`)
  if (typeof config === 'string') throw new Error(config)
  return config
}

/** What the agent of a site would be given now. `mudou` resolves when another one could have more. */
async function pedir(...ids: string[]) {
  // The order of the ids is kept, and autorizar goes by it: the first connector that isn't in yet
  // opens its sign-in and the later ones wait behind it.
  const servidores = Object.fromEntries(
    await Promise.all(ids.map(async id => [id, await montar(id)] as const)),
  )
  // A promise settles once, so only the first call counts. For Notion and Figma together that is
  // Notion's, whose callback was registered first; the null that follows for Figma changes
  // nothing.
  let aoMudar: (entrou: string | null) => void = () => {}
  const mudou = new Promise<string | null>(resolver => (aoMudar = resolver))
  const avisar = (id: string, frase: string) => void ditos.push(`${id}: ${frase}`)
  const dentro = await autorizar(servidores, { fora: new Set(), avisar, aoMudar })
  return { tem: Object.keys(dentro), dentro, mudou }
}

const aPessoaEntra = () => writeFile(join(pasta, 'mcp-autorizacoes/pessoa'), '')
const janelas = () => guardado('janelas').catch(() => '')
const guardado = (rel: string) => readFile(join(pasta, 'mcp-autorizacoes', rel), 'utf8')

test('nobody waits for the person, whose one sign-in is there for all sites from their next request on', async () => {
  const pedidos = await Promise.all([pedir('notion', 'figma'), pedir('notion'), pedir('notion')])
  expect(pedidos.map(({ tem }) => tem)).toEqual([[], [], []])
  expect(ditos).toContain('notion: autorize no navegador. até lá o agente segue sem ela')
  expect(ditos).toContainEqual(expect.stringMatching(/^figma: autorize ou desligue antes o Notion/))
  await aPessoaEntra()
  expect(await Promise.all(pedidos.map(({ mudou }) => mudou))).toEqual(['notion', 'notion', 'notion'])
  expect((await pedir('notion')).tem).toEqual(['notion'])
  // One address means one browser: the three simultaneous requests shared the same sign-in, and
  // Figma never got its turn.
  expect(await janelas()).toBe('https://mcp.notion.com/mcp ')

  await esquecerAutorizacao('notion')
  // The file "pessoa" is still there, so this second sign-in passes without further help. The
  // count survives because "janelas" lies outside the connector's own folder, which was deleted.
  await (await pedir('notion')).mudou
  expect((await janelas()).match(/notion/g)).toHaveLength(2)
})

test('a provider that ends a sign-in has the person asked once, and never by the agents that find out', async () => {
  const { mudou } = await pedir('notion')
  await aPessoaEntra()
  await mudou
  const { dentro } = await pedir('notion')
  // To this bridge, all sign-ins have ended.
  const doAgente = Object(dentro.notion)
  expect(await Promise.all([cumprimentar(doAgente), cumprimentar(doAgente)])).toMatchObject([
    { ok: false },
    { ok: false },
  ])
  // The agents' bridges end at the moment they try to start a browser, which the fake does before
  // it writes its address, so the count stays at one.
  expect((await janelas()).match(/notion/g)).toHaveLength(1)
  expect((await pedir('notion')).tem).toEqual([])
  // The bridge starts in the background after pedir has answered, hence the polling.
  await expect.poll(async () => (await janelas()).match(/notion/g)).toHaveLength(2)
})

test('one that takes nobody stays out, and asks again only once it was switched on again', async () => {
  expect(await (await pedir('figma')).mudou).toBeNull()
  expect((await pedir('figma')).tem).toEqual([])
  expect(ditos.at(-1)).toBe(
    'figma: o servidor encerrou (código 1): Error: no strangers. para tentar de novo, desligue e ligue a conexão',
  )
  // The second request had an empty "fora" of its own, so it was the remembered refusal that kept
  // the browser shut.
  expect((await janelas()).match(/figma/g)).toHaveLength(1)
  pedirDeNovo('figma')
  await (await pedir('figma')).mudou
  expect((await janelas()).match(/figma/g)).toHaveLength(2)
})

test('the secret of the person’s own app reaches the bridge, but no command line and no browser', async () => {
  expect(Object(await montar('slack')).args.join()).not.toContain('valor-de')
  const { mudou } = await pedir('slack')
  await aPessoaEntra()
  expect(await mudou).toBe('slack')
  const [args, noAmbiente] = JSON.parse(await guardado('slack/x_tokens.json'))
  expect(args.slice(0, 3)).toEqual(['https://mcp.slack.com/mcp', '33441', '--static-oauth-client-info'])
  expect(JSON.parse(args[3])).toEqual({
    client_id: 'valor-de-SLACK_CLIENT_ID',
    client_secret: 'valor-de-SLACK_CLIENT_SECRET',
  })
  // JSON writes an undefined array item as null: the variable isn't set in the bridge's
  // environment, which a browser started from there would inherit.
  expect(noAmbiente).toBeNull()
})

test('a sign-in that nobody finishes ends when its connector is switched off, and the next one can begin', async () => {
  const { mudou } = await pedir('canva', 'notion')
  // Waits until the bridge runs, so that switching off has a living process to end.
  await expect.poll(janelas).toContain('canva')
  await esquecerAutorizacao('canva')
  expect(await mudou).toBeNull()
  await aPessoaEntra()
  expect(await (await pedir('notion')).mudou).toBe('notion')
})
