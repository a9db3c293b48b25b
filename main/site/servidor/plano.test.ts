/*
 * Derives plans, page addresses and output folders from real files in one temporary folder. The
 * cases share it and each writes its own "package.json" over the last one's, so they must run one
 * after another. The last test also needs that none before it has left an output folder there.
 */
import { mkdir, mkdtemp, realpath, rm, symlink, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { ProjectRecord } from '../projetos/projeto'
import { acharSaida, comoRodar, enderecoDe } from './plano'

let pasta: string
beforeAll(async () => {
  // The system's temporary folder may itself lie behind a link, as on macOS, and `acharSaida`
  // answers with real paths.
  pasta = await realpath(await mkdtemp(join(tmpdir(), 'plano-')))
})
afterAll(() => rm(pasta, { recursive: true, force: true }))

test.each([
  [
    { scripts: { start: '', dev: 'tsc && vite --open' }, devDependencies: { vite: '7' } },
    { modo: 'script', script: 'dev', vite: true },
  ],
  [
    { scripts: { build: '', serve: 'remix vite:dev' }, dependencies: { vite: '7' } },
    { modo: 'script', script: 'serve', vite: false },
  ],
  [
    { scripts: { serve: 'vite preview' }, dependencies: { vite: '7' } },
    { modo: 'script', script: 'serve', vite: false },
  ],
  [{ scripts: { dev: '', build: '' } }, { modo: 'build-e-servir' }],
  [{ scripts: { dev: '' }, devDependencies: ['vite'] }, { modo: 'estatico' }],
  [{ scripts: 'build' }, { modo: 'estatico' }],
  [null, { modo: 'estatico' }],
])('%j', async (pacote, plano) => {
  await writeFile(join(pasta, 'package.json'), JSON.stringify(pacote))
  expect(await comoRodar(pasta)).toEqual(plano)
})

test.each([
  ['vite', 'blog/a.html', '/img/a.webp'],
  ['estatico', 'index.html', 'public/img/a.webp'],
  ['estatico', 'blog/2026/a.html', '../../public/img/a.webp'],
  ['estatico', '404.html', '/public/img/a.webp'],
] as const)('in a site of the kind %s, %s finds a picture at %s', async (tipo, pagina, endereco) => {
  // With a build script the kind "vite" counts from the root and drops "public/"; "estatico" is
  // settled before this file is read.
  await writeFile(join(pasta, 'package.json'), JSON.stringify({ scripts: { build: '' } }))
  const site = { realRoot: pasta, tipo } as ProjectRecord
  expect(await enderecoDe(site, pagina, 'public/img/a.webp')).toBe(endereco)
})

test('the output is the first folder with an index, never one outside the site', async () => {
  expect(await acharSaida(pasta)).toBeNull()
  const site = join(pasta, 'site')
  for (const rel of ['fora/index.html', 'site/build/outra.html', 'site/docs/INDEX.HTM']) {
    await mkdir(join(pasta, rel, '..'), { recursive: true })
    await writeFile(join(pasta, rel), '')
  }
  // "dist" comes first and has an index behind the link, so only the check for leaving the site
  // rules it out; "build" then lacks one.
  await symlink(join(pasta, 'fora'), join(site, 'dist'), 'junction')
  expect(await acharSaida(site)).toBe(join(site, 'docs'))
})
