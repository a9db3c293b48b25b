import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { prepararPacotes } from './npm'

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
