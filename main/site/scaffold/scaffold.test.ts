/*
 * Checks on the disk what the scaffold leaves in a folder: which files it makes, in which order it
 * reports them, and what it does with those already there. Each test starts from a folder of its
 * own and calls `scaffoldProject` directly, without a browser. One goes further and runs the real
 * Vite build with the scaffold's own configuration, to compare the published pages with those that
 * `acharHtml` lists.
 */
import { execFile } from 'node:child_process'
import { mkdir, readdir, readFile, symlink, writeFile } from 'node:fs/promises'
import { dirname, join, sep } from 'node:path'
import { fileURLToPath } from 'node:url'
import { promisify } from 'node:util'
import { beforeEach, expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { acharHtml } from '../projetos/paginas'
import { scaffoldProject, slugify } from './scaffold'

/**
 * In the order in which the scaffold writes them, as `criados` is compared with this list as it
 * stands.
 */
const NOSSOS = ['CLAUDE.md', '.gitignore']

let raiz: string
beforeEach(async () => {
  raiz = await pastaDoTeste()
})

// A name of which no letter or digit is left falls back to "site", and a long one is cut at 60
// characters.
test.each([
  ['Café & Cia', 'cafe-cia'],
  ['  São João: Pães/Doces ', 'sao-joao-paes-doces'],
  ['🍕', 'site'],
  ['   ', 'site'],
  ['a'.repeat(80), 'a'.repeat(60)],
])('the package of "%s" is called %s', (nome, slug) => {
  expect(slugify(nome)).toBe(slug)
})

test('what is already in the folder stays as it is, whatever it is', async () => {
  const fora = join(raiz, 'fora.txt')
  await writeFile(join(raiz, 'index.html'), 'a página da pessoa')
  await mkdir(join(raiz, 'package.json'))
  // A link to a file that doesn't exist: writing through it would create "fora.txt", which the
  // ENOENT below rules out. The link type matters on Windows alone.
  await symlink(fora, join(raiz, '.gitignore'), 'junction')

  const { criados } = await scaffoldProject(raiz, 'Padaria')
  expect(criados).toEqual([
    'CLAUDE.md',
    'vite.config.js',
    'src/style.css',
    'src/form.js',
    'public/robots.txt',
    'public/favicon.svg',
    'conteudo/README.md',
    'conteudo/inicio.md',
  ])
  expect(await readFile(join(raiz, 'index.html'), 'utf8')).toBe('a página da pessoa')
  await expect(readFile(fora)).rejects.toThrow('ENOENT')

  // The second call finds every path taken, so it reports nothing and CLAUDE.md keeps the first
  // name.
  expect(await scaffoldProject(raiz, 'Outra')).toEqual({ criados: [] })
  expect(await readFile(join(raiz, 'CLAUDE.md'), 'utf8')).toMatch(/^# Padaria\n/)
})

test('every page in the list is published, at its own address', async () => {
  await scaffoldProject(raiz, 'Padaria')
  // The first two must be published, spaces and accents included; the last two lie in folders that
  // vite.config.js leaves out.
  for (const rel of [
    'blog/2026/bolo de fubá.html',
    'rascunhos/natal.html',
    'dist/velha.html',
    '.next/a.html',
  ]) {
    await mkdir(join(raiz, dirname(rel)), { recursive: true })
    await writeFile(
      join(raiz, rel),
      '<!doctype html><title>x</title><link rel="stylesheet" href="/src/style.css">',
    )
  }
  // The site's vite.config.js imports "vite", which Node looks for from the site's folder upwards,
  // so the packages are linked there instead of installed.
  const pacotes = fileURLToPath(new URL('../../../node_modules', import.meta.url))
  await symlink(pacotes, join(raiz, 'node_modules'), 'junction')
  const construir = () =>
    promisify(execFile)(process.execPath, [join(pacotes, 'vite/bin/vite.js'), 'build'], { cwd: raiz })
  await construir()
  await construir() // What the first build has left is no part of the site.

  const paginas = ['index.html', 'rascunhos/natal.html', 'blog/2026/bolo de fubá.html']
  expect(await acharHtml(raiz)).toEqual(paginas)
  expect(await acharHtml(join(raiz, 'deploy'))).toEqual(paginas)
  // The page two folders deep must link its style sheet from the root, or the link would break at
  // its address. The file it names must also exist in "deploy".
  const [, estilo = ''] =
    /href="\/(\S+\.css)"/.exec(await readFile(join(raiz, 'deploy', paginas[2]!), 'utf8')) ?? []
  expect(await readdir(join(raiz, 'deploy', dirname(estilo)))).toContain(estilo.split('/').at(-1))
})

test('a site that brings its own files gets only those of the application', async () => {
  expect(await scaffoldProject(raiz, 'Modelo', true)).toEqual({ criados: NOSSOS })
  const pastas = ['.claude', '.claude/agents', '.claude/skills', '.mivo', 'deploy']
  // The listing includes folders, so parents such as ".claude" count too. Separators are made
  // equal for Windows, and both sides are sorted because the order of a listing is not the matter
  // here.
  const achados = (await readdir(raiz, { recursive: true })).map(nome => nome.replaceAll(sep, '/'))
  expect(achados.sort()).toEqual([...NOSSOS, ...pastas].sort())
})
