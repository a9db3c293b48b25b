import { readdir } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'

const RAIZ = fileURLToPath(new URL('..', import.meta.url))

// Windows and macOS would take one for the other, and nothing builds there.
test('no two modules differ in letter case alone', async () => {
  const pastas = ['bridge', 'main', 'renderer', 'shared', 'shell', 'test']
  const listas = await Promise.all(
    pastas.map(async pasta =>
      (await readdir(RAIZ + pasta, { recursive: true })).map(arquivo => `${pasta}/${arquivo}`),
    ),
  )
  const modulos = listas.flat().flatMap(arquivo => /(.+)\.tsx?$/.exec(arquivo)?.[1]?.toLowerCase() ?? [])
  expect(modulos.filter((modulo, i) => modulos.indexOf(modulo) < i)).toEqual([])
})
