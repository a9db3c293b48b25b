import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { prepararPacotes, tentarNpm } from './npm'

test('while the packages are being installed nobody else installs them, and who gives up needn’t wait', async () => {
  const realRoot = await pastaDoTeste()
  const npmCliPath = join(realRoot, 'npm.mjs')
  const vezes = () => readFile(join(realRoot, 'vezes'), 'utf8')
  await writeFile(join(realRoot, 'package.json'), '{}')
  await writeFile(
    npmCliPath,
    `import fs from 'node:fs'
     fs.appendFileSync('vezes', '1')
     const relogio = setInterval(() => fs.existsSync('pronto') && clearInterval(relogio), 20)`,
  )
  const instalar = (superado?: AbortSignal) =>
    prepararPacotes({ realRoot, node: { nodePath: process.execPath, npmCliPath }, log: () => {}, superado })

  const primeiro = instalar()
  await vi.waitFor(vezes)
  const segundo = instalar()
  const parado = new AbortController()
  const desistente = instalar(parado.signal)
  parado.abort(new Error('parado'))
  await expect(desistente).rejects.toThrow('parado')

  await writeFile(join(realRoot, 'pronto'), '')
  expect(await Promise.all([primeiro, segundo])).toEqual([null, null])
  expect(await vezes()).toBe('1')
})

test.each([
  ['code EAI_AGAIN', 'sem internet: conecte e rode de novo', false],
  ['Error: connect ECONNREFUSED 127.0.0.1:5432', 'as dependências não instalaram', true],
])('an install that fails with "%s" is told as "%s"', async (erro, motivo, mostraErro) => {
  const realRoot = await pastaDoTeste()
  const npmCliPath = join(realRoot, 'npm.mjs')
  await writeFile(join(realRoot, 'package.json'), '{}')
  await writeFile(npmCliPath, `console.error('npm error ${erro}'); process.exit(1)`)
  const node = { nodePath: process.execPath, npmCliPath }
  let log = ''
  expect(await prepararPacotes({ realRoot, node, log: texto => (log += texto) })).toBe(motivo)
  expect(log.includes(erro)).toBe(mostraErro)
})

test('npm gets out through a company’s proxy to install, and what a site runs never learns its password', async () => {
  const realRoot = await pastaDoTeste()
  const npmCliPath = join(realRoot, 'npm.mjs')
  await writeFile(join(realRoot, 'package.json'), '{}')
  await writeFile(
    npmCliPath,
    "import fs from 'node:fs'\nfs.writeFileSync(process.argv[2], JSON.stringify(process.env))",
  )
  const daFirma = { HTTPS_PROXY: 'http://ana:s3nha@proxy.firma:8080', NODE_EXTRA_CA_CERTS: '/firma.pem' }
  for (const [nome, valor] of Object.entries({ ...daFirma, NO_PROXY: 'intranet' })) vi.stubEnv(nome, valor)
  vi.stubEnv('no_proxy', '')
  const oficina = { realRoot, node: { nodePath: process.execPath, npmCliPath }, log: () => {} }
  await prepararPacotes(oficina)
  await tentarNpm(oficina, ['run', 'build'], 60_000, 'falhou')
  vi.unstubAllEnvs()

  const visto = (comando: string) => readFile(join(realRoot, comando), 'utf8')
  const instalando = JSON.parse(await visto('install'))
  expect(instalando).toMatchObject({ ...daFirma, NODE_USE_SYSTEM_CA: '1' })
  expect(instalando.NO_PROXY.split(',')).toEqual(
    expect.arrayContaining(['intranet', '127.0.0.1', 'localhost']),
  )
  expect(await visto('run')).not.toMatch(/s3nha|proxy/i)
})
