/*
 * Checks how skills are scored, filtered, shelved and counted, on a handful of records made in
 * memory, without disk or network. Records go through `procuraveis` first, as the search works on
 * its prepared texts. The expected orders follow from the weights in the search, so changing a
 * weight can turn them around. The last two tests cover the letters drawn for a name and the
 * subject that explains a skill.
 */
import { expect, test } from 'vitest'
import { monograma } from '../comum/monograma'
import { verbeteDeSkill } from './assuntosExplicados'
import { contagensDe } from './contagens'
import type { SkillIndexada } from './indexar'
import { buscar, daPrateleira, palavras, procuraveis, relevancia } from './procurar'

/**
 * The repo comes from the name, so skills with different names have different keys. `livre` stays
 * false in spite of the MIT licence: the search goes by the flag alone.
 */
const skill = (nome: string, mais: Partial<SkillIndexada> = {}): SkillIndexada => ({
  nome,
  descricao: '',
  repo: `casa/${nome}`,
  caminho: nome,
  ramo: 'main',
  categoria: 'outros',
  tags: [],
  estrelas: 0,
  autor: 'casa',
  licenca: 'MIT',
  livre: false,
  ...mais,
})

const nomes = (itens: readonly SkillIndexada[]) => itens.map(({ nome }) => nome)

// Only the best place counts, places aren't added up: "SEO" as a whole name gives 10, not 10 + 7 +
// 5.
test.each([
  ['its whole name', skill('SEO'), 10],
  ['the beginning of its name', skill('seo-audit'), 7],
  ['the middle of its name', skill('local-seo'), 5],
  ['a tag', skill('busca', { tags: ['seo'] }), 4],
  ['a part of a tag', skill('busca', { tags: ['local-seo'] }), 2],
  ['its description', skill('busca', { descricao: 'Para SEO.' }), 1],
  ['nothing', skill('busca'), 0],
])('a word counts by where it stands: %s', (_onde, achada, valor) => {
  expect(relevancia(procuraveis([achada])[0]!, ['seo'])).toBe(valor)
})

test('words are compared as people type them', () => {
  // The lone "a" is dropped, as words need two characters.
  expect(palavras('  Segurança de C++ e next.js, a ')).toEqual(['seguranca', 'de', 'c++', 'next.js'])
})

/**
 * The stars put these in bands 3, 1, 5 and 2. The first and the third have the same name once
 * normalized, so at most one of them is in an answer.
 */
const INDICE = procuraveis([
  skill('pdf', { estrelas: 2_000, licenca: 'Proprietary' }),
  skill('pdf-forms', { descricao: 'Fill forms', livre: true, repo: 'Lowtide/skills', estrelas: 5 }),
  skill('PDF', { repo: 'outra/pdf', estrelas: 90_000, categoria: 'documents' }),
  skill('forms', { tags: ['html'], estrelas: 150, licenca: 'não declarada' }),
])

test.each([
  [{ texto: 'pdf' }, ['PDF', 'pdf-forms']],
  [{ texto: 'PDF fórms' }, ['pdf-forms']],
  [{ texto: 'pdf xyz' }, []],
  [{ texto: 'a' }, ['PDF', 'pdf-forms', 'forms']],
  [{ texto: 'pdf', soLivres: true }, ['pdf-forms']],
  [{ texto: 'pdf', categoria: 'documents' }, ['PDF']],
  [{ estrelasMin: 2, estrelasMax: 3 }, ['pdf', 'forms']],
  [{ autor: 'lowtide' }, ['pdf-forms']],
  [{ licenca: 'proprietary' }, ['pdf']],
  [{ texto: 'pdf', pagina: 1 }, []],
])('%o finds %o', (criterios, achadas) => {
  expect(nomes(buscar(INDICE, criterios).itens)).toEqual(achadas)
})

test('a shelf takes the best answer to any of its words, and leaves out what only sounds alike', () => {
  const prateleira = {
    id: 'x',
    nome: '',
    nota: '',
    categoria: 'data',
    termos: ['token usage', 'sql'],
    excluir: ['wallet'],
  }
  const skills = procuraveis([
    skill('sql'),
    skill('nosql', { categoria: 'data', livre: true }),
    skill('token-usage'),
    skill('token-usage-wallet'),
    skill('mysql', { descricao: 'Token usage of SQL', categoria: 'data' }),
  ])
  // The points are 3 × 12 = 36 for token-usage, 30 for sql, 15 + 1.5 + 4 = 20.5 for nosql and 15 +
  // 4 = 19 for mysql, whose other term would bring only 10.
  expect(nomes(daPrateleira(skills, prateleira, false))).toEqual(['token-usage', 'sql', 'nosql', 'mysql'])
  expect(nomes(daPrateleira(skills, prateleira, true))).toEqual(['nosql'])
})

test('the counts tell what there is most of', () => {
  const contagens = contagensDe(INDICE.map(item => item.skill))
  expect(contagens.faixas.map(({ quantas }) => quantas)).toEqual([1, 1, 1, 0, 1])
  expect(contagens.categorias[0]).toEqual({ categoria: 'outros', quantas: 3 })
  // `autor` is "casa" in all four records: the owners of the repos are counted here.
  expect(contagens.autores).toEqual([
    { autor: 'casa', quantas: 2 },
    { autor: 'Lowtide', quantas: 1 },
    { autor: 'outra', quantas: 1 },
  ])
  // The skill with no declared licence isn't in this list.
  expect(contagens.licencas).toEqual([
    { licenca: 'MIT', quantas: 2 },
    { licenca: 'Proprietary', quantas: 1 },
  ])
})

test.each([
  ['io.github.ana/weather-api', 'WA'],
  ['figma', 'FI'],
  ['ção', 'O'],
  ['日本', '日本'],
  ['', '·'],
])('%s is drawn as %s', (nome, letras) => {
  // The hue comes from a second call, so all that is asked of it is to be the same each time.
  expect(monograma(nome)).toEqual({ letras, matiz: monograma(nome).matiz })
})

test('the first subject that a skill names explains it', () => {
  expect(verbeteDeSkill('web-performance', ['SEO'])?.titulo).toBe('SEO')
  expect(verbeteDeSkill('deploy', ['platform'])?.titulo).toBe('Formulários')
  expect(verbeteDeSkill('pdf')).toBeNull()
})
