// Connectors for tests: a package registry on this machine that the true npm installs from, with small servers in it, and
// one that is reached by its address.
import { execFile } from 'node:child_process'
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { createServer } from 'node:https'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { promisify } from 'node:util'
import { criarCredencial } from '../../main/ensaio/credencial'
import { servir, subir } from '../apoio/servidor'

type Pedido = { id?: number; method: string }

/**
 * What a connector answers. Its one tool tells what the server sees. The function also runs as a text, in a
 * process of its own, so it uses nothing from outside.
 */
function responder({ id, method }: Pedido, visto: string, name = 'ver') {
  const respostas: Record<string, object> = {
    initialize: {
      protocolVersion: '2025-06-18',
      capabilities: { tools: {} },
      serverInfo: { name: 'de teste', version: '1' },
    },
    'tools/list': { tools: [{ name, description: 'tells', inputSchema: { type: 'object' } }] },
    'tools/call': { content: [{ type: 'text', text: visto }] },
  }
  return id === undefined ? null : { jsonrpc: '2.0', id, result: respostas[method] ?? {} }
}

/** The program of a connector whose tool tells what the expression `visto` says in its process. */
export const conector = (visto: string, ferramenta = 'ver') => `
  ${responder}
  require('node:readline').createInterface({ input: process.stdin }).on('line', linha => {
    const resposta = responder(JSON.parse(linha), String(${visto}), '${ferramenta}')
    if (resposta) console.log(JSON.stringify(resposta))
  })`

/**
 * Publishes packages, each with its version and its program. In the home folder `casa`, npm is told to
 * install from here.
 */
export async function publicarPacotes(casa: string, pacotes: Record<string, string>) {
  const pasta = await mkdtemp(join(tmpdir(), 'mivo-pacotes-'))
  const arquivos = new Map<string, Buffer>()
  const fichas: Record<string, { versions: Record<string, object> }> = {}
  const { url, fechar } = await servir((req, res) => {
    const caminho = decodeURIComponent(req.url!).slice(1)
    const resposta = arquivos.get(caminho) ?? (fichas[caminho] && JSON.stringify(fichas[caminho]))
    res.writeHead(resposta ? 200 : 404).end(resposta)
  })
  for (const [spec, script] of Object.entries(pacotes)) {
    const [, name = '', version = ''] = /^(.+)@(.+)$/.exec(spec)!
    const manifesto = { name, version, bin: 'servidor.cjs' }
    await mkdir(join(pasta, 'package'), { recursive: true })
    await writeFile(join(pasta, 'package/package.json'), JSON.stringify(manifesto))
    await writeFile(join(pasta, 'package/servidor.cjs'), script)
    await promisify(execFile)('tar', ['-czf', 'pacote.tgz', 'package'], { cwd: pasta })
    const arquivo = `${spec}.tgz`
    arquivos.set(arquivo, await readFile(join(pasta, 'pacote.tgz')))
    const ficha = (fichas[name] ??= { versions: {} })
    ficha.versions[version] = { ...manifesto, dist: { tarball: `${url}/${encodeURIComponent(arquivo)}` } }
  }
  await rm(pasta, { recursive: true })
  await mkdir(casa, { recursive: true })
  await writeFile(
    join(casa, '.npmrc'),
    `registry=${url}\ncache=${join(casa, 'npm')}\nupdate-notifier=false\n`,
  )
  return { fechar }
}

/**
 * A connector on a server. Its tool tells which credential it was given. Whoever calls it has to trust
 * `cert`.
 */
export async function conectorRemoto() {
  const { key, cert } = criarCredencial(['localhost'])
  const { porta, fechar } = await subir(
    createServer({ key, cert }, async (req, res) => {
      const resposta =
        req.method === 'POST' && responder(JSON.parse(await text(req)), `${req.headers.authorization}`)
      res.writeHead(resposta ? 200 : req.method === 'POST' ? 202 : 405, {
        'content-type': 'application/json',
      })
      res.end(resposta ? JSON.stringify(resposta) : undefined)
    }),
  )
  return { url: `https://localhost:${porta}/mcp`, cert, fechar }
}
