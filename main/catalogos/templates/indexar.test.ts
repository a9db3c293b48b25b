/*
 * Pins down how `indexar` turns one raw search result into a template, and which templates `vale`
 * then keeps. The cases start from `BASE`, a result that passes, and lay a few changed fields over
 * it, so a failure points at the field that was changed. Topics, names, licences and trades are
 * judged through `indexar` alone, because the helpers behind it aren't called here. The cases for
 * `vale` feed it what `indexar` answers, so their changes must leave a result that `indexar`
 * accepts.
 */
import { expect, test } from 'vitest'
import { indexar, vale } from './indexar'

/**
 * Its name loses "template" and its description has no such word, so it passes as a site only
 * because nothing in it speaks of parts.
 */
const BASE = {
  full_name: 'Ana/html-padaria-template',
  default_branch: 'main',
  archived: false,
  topics: ['html-template'],
  description: 'A bakery website',
  language: 'HTML',
  license: { spdx_id: 'MIT' },
  homepage: 'https://ana.github.io/padaria/',
  owner: { login: 'Ana', avatar_url: 'https://avatars.githubusercontent.com/u/7?v=4' },
  stargazers_count: 12,
  size: 900,
  pushed_at: '2026-05-01T10:00:00Z',
}

test('a result of the search becomes a template', () => {
  expect(indexar(BASE)).toEqual({
    id: 'ana--html-padaria-template',
    repo: 'Ana/html-padaria-template',
    autor: 'Ana',
    foto: 'https://avatars.githubusercontent.com/u/7?v=4',
    nome: 'Padaria',
    resumo: 'A bakery website',
    estrelas: 12,
    linguagem: 'HTML',
    licenca: 'MIT',
    livre: true,
    ramo: 'main',
    demo: 'https://ana.github.io/padaria/',
    motor: 'estatico',
    nicho: 'restaurante',
    tags: ['html-template'],
    kb: 900,
    atualizadoEm: '2026-05-01T10:00:00Z',
  })
})

// The first four fall to the check of place, branch and archive, the others to the words of
// `ehSiteReal`.
test.each<[string, object]>([
  ['archived', { archived: true }],
  ['a repository that leads elsewhere', { full_name: 'ana/../etc' }],
  ['a branch that leads elsewhere', { default_branch: '../main' }],
  ['without a branch', { default_branch: null }],
  ['a list, whatever it lists', { description: 'An awesome list of website templates' }],
  ['a tool that makes sites', { description: 'Generate a beautiful landing page from a prompt' }],
  ['parts of sites', { full_name: 'ana/pecas', description: 'React components for sites' }],
])('%s is no template of a site', (_, mudado) => {
  expect(indexar({ ...BASE, ...mudado })).toBeUndefined()
})

// The spread is shallow: an `owner` given here replaces the whole owner, which is why the author
// must then come from `full_name`.
test.each<[object, object]>([
  [{ topics: ['tailwind', 'hugo'] }, { motor: 'node' }],
  [{ topics: ['hugo', 'tailwind'] }, { motor: 'outro' }],
  [
    { topics: null, language: 'Astro' },
    { motor: 'node', tags: [] },
  ],
  [{ language: null }, { motor: 'outro', linguagem: '' }],
  [{ homepage: 'http://padaria.example' }, { demo: '' }],
  [{ homepage: 'https://padaria.example/"onload=' }, { demo: '' }],
  [{ license: { spdx_id: 'NOASSERTION' } }, { licenca: 'não declarada', livre: false }],
  [{ license: null }, { licenca: 'não declarada', livre: false }],
  [{ license: { spdx_id: 'CC-BY-4.0' } }, { livre: true }],
  [{ owner: { avatar_url: 'https://fora.example/u/7' } }, { autor: 'Ana', foto: '' }],
  [{ description: 'Admin dashboard for clinics' }, { nicho: 'painel' }],
  [{ full_name: 'ana/carro', description: 'Business template for car repair' }, { nicho: 'auto' }],
  [{ full_name: 'ana/my.site' }, { nome: 'My Site', id: 'ana--my.site' }],
  [{ full_name: 'ana/theme-template' }, { nome: 'Template' }],
  [{ full_name: 'ana/portfolio-website' }, { nome: 'Portfolio' }],
  [{ full_name: 'StartBootstrap/startbootstrap-agency' }, { nome: 'Agency' }],
])('%j gives %j', (mudado, esperado) => {
  expect(indexar({ ...BASE, ...mudado })).toMatchObject(esperado)
})

// Size is checked whatever the licence; stars count only without a free one.
test.each([
  [{ size: 120_001 }, false],
  [{ license: null, stargazers_count: 2 }, false],
  [{ license: null, stargazers_count: 3 }, true],
  [{ stargazers_count: 0 }, true],
])('whether a template with %j is kept: %s', (mudado, fica) => {
  expect(vale(indexar({ ...BASE, ...mudado })!)).toBe(fica)
})
