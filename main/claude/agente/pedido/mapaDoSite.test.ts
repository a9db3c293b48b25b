/*
 * Builds small site folders on disk and checks the text that lerMapa makes of them. Each test gets
 * a fresh realRoot, fills it with empty files and reads the map line by line, since only paths and
 * counts matter.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { pastaDoTeste } from '../../../../test/apoio/pasta'
import { lerMapa } from './mapaDoSite'

let realRoot: string
beforeEach(async () => {
  realRoot = await pastaDoTeste()
})

const criar = (...arquivos: string[]) =>
  Promise.all(
    arquivos.map(async arquivo => {
      await mkdir(dirname(join(realRoot, arquivo)), { recursive: true })
      await writeFile(join(realRoot, arquivo), '')
    }),
  )

test('a small site is told file by file, without what tools make and what lies too deep', async () => {
  // The file g.txt lies in the sixth folder down, the last that is opened; the folder g beside it
  // would be the seventh.
  await criar('index.html', '.gitignore', '.env', 'src/style.css', 'a/b/c/d/e/f/g.txt', 'a/b/c/d/e/f/g/h.txt')
  await criar('node_modules/x/index.js', '.git/HEAD', '.vscode/settings.json', 'deploy/index.html', 'build')
  expect((await lerMapa(realRoot)).split('\n')).toEqual([
    '.gitignore',
    'a/b/c/d/e/f/g.txt',
    'build',
    'index.html',
    'src/style.css',
  ])
})

test('of a large site the root is told, whatever comes before it, and the folders are counted', async () => {
  // With 50 files in each of 30 folders, reading passes its ceiling of 1,440 at the 29th, so the
  // count told is 1,450 and not 1,500.
  await criar(...Array.from({ length: 1_500 }, (_, i) => `assets/${i % 30}/${i}.png`))
  await criar('zebra.html', 'src/style.css')
  const mapa = (await lerMapa(realRoot)).split('\n')
  expect(mapa[0]).toBe('zebra.html')
  expect(mapa[1]).toMatch(/^assets\/ \(1\d{3} arquivos\)$/)
})
