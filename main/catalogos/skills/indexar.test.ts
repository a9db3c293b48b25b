/*
 * Checks the way from a registry entry to the sorted list: indexar cleans one entry or gives
 * undefined, lerFragmento picks the usable ones from what was read, and ordenar drops repeats,
 * sorts and cuts. The cases are mostly ENTRADA with a field or two changed, so it has to stay
 * valid itself, or the refusals would prove nothing.
 */
import { expect, test } from 'vitest'
import { indexar, lerFragmento, ordenar } from './indexar'

const ENTRADA = {
  name: ' css\tlayout ',
  description: 'Layouts\u0000 with  grid.',
  repo: 'gridworks/skills',
  path: 'skills/css/SKILL.md',
  branch: 'main',
  category: 'Design',
  tags: ['CSS', '', 7, 'Grid'],
  stars: 12.9,
  license: 'MIT',
  distribution: 'compatible',
}

test('an entry of the registry becomes a clean record', () => {
  expect(indexar(ENTRADA)).toEqual({
    nome: 'css layout',
    descricao: 'Layouts with grid.',
    repo: 'gridworks/skills',
    caminho: 'skills/css/SKILL.md',
    ramo: 'main',
    categoria: 'design',
    tags: ['css', 'grid'],
    estrelas: 12,
    autor: 'gridworks',
    licenca: 'MIT',
    livre: true,
  })
  // Stars given as text count as 0, and a named author goes before the repository's owner.
  const vazia = { ...ENTRADA, category: '', license: null, stars: '9', tags: null, author: 'Ana' }
  expect(indexar(vazia)).toMatchObject({
    categoria: 'outros',
    licenca: 'não declarada',
    livre: false,
    estrelas: 0,
    tags: [],
    autor: 'Ana',
  })
  expect(indexar({ ...ENTRADA, name: 'x'.repeat(100) })?.nome).toHaveLength(80)
})

test.each([
  ['no record', null],
  ['a name that says nothing', { ...ENTRADA, name: 'SKILL.md' }],
  ['a repository beyond its owner', { ...ENTRADA, repo: 'a/b/c' }],
  ['an owner longer than there are', { ...ENTRADA, repo: `${'a'.repeat(40)}/b` }],
  ['a repository that climbs', { ...ENTRADA, repo: 'a/..' }],
  ['a path that climbs', { ...ENTRADA, path: 'skills/../../x' }],
  ['a path from the root', { ...ENTRADA, path: '/etc/passwd' }],
  ['a path with an odd sign', { ...ENTRADA, path: 'skills/x?y' }],
  ['a branch that climbs', { ...ENTRADA, branch: 'main/..' }],
  ['no branch', { ...ENTRADA, branch: '' }],
])('an entry with %s is left out', (_qual, entrada) => {
  expect(indexar(entrada)).toBeUndefined()
})

test('without a free licence a skill has to be known', () => {
  const restrita = { ...ENTRADA, distribution: 'restricted' }
  // 25 stars is the least a restricted skill needs, so 24 is dropped; a compatible one stays even
  // with 0.
  const entradas = [{ ...ENTRADA, stars: 0 }, ...[24, 25].map(stars => ({ ...restrita, stars }))]
  const estrelas = (lido: unknown) => lerFragmento(lido).map(skill => skill.estrelas)
  expect(estrelas(entradas)).toEqual([0, 25])
  expect(estrelas({ plugins: 3, records: entradas })).toEqual([0, 25])
  expect(estrelas({ outros: entradas })).toEqual([])
})

test('each skill is kept once, the best known first', () => {
  const skill = (nome: string, estrelas: number, livre = false) => ({
    ...indexar(ENTRADA)!,
    caminho: nome,
    nome: `${nome}${estrelas}`,
    estrelas,
    livre,
  })
  // Free skills go first, so c with 25 stars is ahead of b with 70. The path tells repeats apart:
  // a keeps its 40 and loses its 30.
  const todas = [skill('a', 30), skill('b', 70), skill('a', 40), skill('c', 25, true), skill('b', 70)]
  expect(ordenar(todas).map(({ nome }) => nome)).toEqual(['c25', 'b70', 'a40'])
  // Each path is different here, so only the limit of 40,000 can shorten the list.
  const muitas = Array.from({ length: 41_000 }, (_, i) => skill(`s${i}`, i))
  expect(ordenar(muitas)).toHaveLength(40_000)
})
