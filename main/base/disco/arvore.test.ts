/*
 * Checks the walk through a folder tree against real files, with the parts that differ between
 * systems imitated: links as Windows lists them, and names as macOS stores them. `achados` gathers
 * a walk into a record from relative path to type, whose key order is that of the walk. The last
 * test covers the change of separators alone.
 */
import { mkdir, readdir, symlink, writeFile } from 'node:fs/promises'
import { join, win32 } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { comoNo } from '../../../test/apoio/sistema'
import { andar } from './arvore'
import { comBarras } from './caminhos'

// The real functions stay in place but can be replaced, as the first test does with `readdir`.
vi.mock('node:fs/promises', { spy: true })

let pasta: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
})
afterEach(() => void vi.resetAllMocks())

async function achados() {
  const tipos: Record<string, string> = {}
  for await (const { rel, tipo } of andar(pasta)) tipos[rel] = tipo
  return tipos
}

test('what Windows lists as a link is one only if it leads somewhere', async () => {
  await mkdir(join(pasta, 'nuvem'))
  for (const nome of ['foto.png', 'nuvem/a.html']) await writeFile(join(pasta, nome), '')
  // It leads back to the root, so a walk that followed it would go round in circles.
  await symlink(pasta, join(pasta, 'atalho'), 'junction')
  // Taken from the real module, since the replacement would otherwise call itself.
  const real = (await vi.importActual<typeof import('node:fs/promises')>('node:fs/promises')).readdir
  const comoAtalhos = async (raiz: string) =>
    (await real(raiz, { withFileTypes: true })).map(entrada =>
      Object.assign(entrada, { isSymbolicLink: () => true, isFile: () => false, isDirectory: () => false }),
    )
  vi.mocked(readdir).mockImplementation(comoAtalhos as unknown as typeof readdir)
  expect(await achados()).toEqual({
    atalho: 'atalho',
    'foto.png': 'arquivo',
    nuvem: 'pasta',
    'nuvem/a.html': 'arquivo',
  })
})

test('names have the form in which people type them on a Mac, and are left as they are elsewhere', async () => {
  // In this form "ã" is two characters, a letter and its accent.
  const doFinder = 'pão/maçã.png'.normalize('NFD')
  await mkdir(join(pasta, doFinder, '..'))
  await writeFile(join(pasta, doFinder), '')
  // Missing from both results, as such names are skipped on every system.
  await writeFile(join(pasta, '._a.html'), '')
  comoNo('linux')
  expect(Object.keys(await achados())).toEqual(['pão'.normalize('NFD'), doFinder])
  comoNo('darwin')
  expect(Object.keys(await achados())).toEqual(['pão', 'pão/maçã.png'])
})

// Only the system's own separator is changed: where that is "/", a backslash is part of the name.
test.each([
  [win32.relative('C:\\site', 'C:\\site\\img\\a.png'), win32.sep, 'img/a.png'],
  ['a\\b.png', '/', 'a\\b.png'],
])('the path %s with the separator %s is stored as %s', (caminho, separador, guardado) => {
  expect(comBarras(caminho, separador)).toBe(guardado)
})
