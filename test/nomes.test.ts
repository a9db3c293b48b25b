import { readdir } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'

const RAIZ = fileURLToPath(new URL('..', import.meta.url))

// Windows and macOS would take one for the other, and nothing builds there. Imports name modules without their ending.
test('no two files, folders or modules differ in letter case alone', async () => {
  const pastas = ['bridge', 'main', 'renderer', 'resources', 'scripts', 'shared', 'shell', 'test']
  const listas = await Promise.all(
    pastas.map(async pasta =>
      (await readdir(RAIZ + pasta, { recursive: true })).map(nome => `${pasta}/${nome}`),
    ),
  )
  const nomes = new Set(listas.flat().map(nome => nome.replace(/\.tsx?$/, '')))
  const semCaixa = Array.from(nomes, nome => nome.toLowerCase())
  expect(semCaixa.filter((nome, i) => semCaixa.indexOf(nome) < i)).toEqual([])
})
