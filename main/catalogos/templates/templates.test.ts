/*
 * Runs the template catalog through its public functions against a GitHub served by the test
 * itself. Synchronizing fills an index in the data folder, which searches and counts then read
 * back. The tests share one server, whose request log, quota and failures are reset before each of
 * them, while the data folder is new each time, so that no index passes from one test to the next.
 * Pauses and broken connections come about by changing the server's fields in mid-test.
 */
import { rm } from 'node:fs/promises'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import type { ProgressoDosTemplates } from '../../../shared/registros/templates'
import { desviar } from '../../../test/apoio/desviar'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { type Github, type Repo, servirGithub } from '../../../test/dubles/github'
import { emDados, usarPastaDeDados } from '../../base/disco/dados'
import { CURADOS } from './curados'
import { acharTemplate, buscarTemplates, estadoDosTemplates, sincronizarTemplates } from './templates'

/**
 * These are 122 repositories: 120 numbered ones, one under the GPL and one that is also
 * hand-picked. All but the last carry website-template, 121 in all, so that topic needs more than
 * one page of 100.
 */
const REPOS: readonly Repo[] = [
  ...Array.from({ length: 120 }, (_, i) => ({
    repo: `ana/site-${i}`,
    descricao: 'A template for bakeries',
    topicos: ['website-template'],
    licenca: 'MIT',
    estrelas: 900 - i,
  })),
  {
    repo: 'bia/oficina',
    descricao: 'Car repair template',
    topicos: ['website-template', 'html5-template'],
    licenca: 'GPL-3.0',
    estrelas: 40,
    demo: 'https://oficina.example/',
    arquivos: { 'index.html': '<h1>Oficina</h1>' },
  },
  // What was chosen by hand isn't listed twice.
  { repo: CURADOS[0]!.repo, descricao: 'From the search', topicos: ['html-template'], licenca: 'MIT' },
]

let github: Github

beforeAll(async () => {
  github = await servirGithub(REPOS)
  await desviar(github.arquivo)
})
afterAll(() => github.fechar())
beforeEach(async () => {
  usarPastaDeDados(await pastaDoTeste())
  github.pedidos = []
  github.restam = Number.POSITIVE_INFINITY
  github.quebrado = () => false
})

const TUDO = {
  ...({ busca: '', motor: '', soLivres: false, soBaixados: false, soCurados: false } as const),
  ...{ nicho: '', casa: '', pagina: 0, porPagina: 24 },
}
const ids = async (pedido: object) =>
  (await buscarTemplates({ ...TUDO, ...pedido })).itens.map(({ id }) => id)

test('the hand-picked templates are there from the start, and nobody asks the network', async () => {
  expect(await estadoDosTemplates()).toMatchObject({
    temIndice: false,
    guardados: CURADOS.length,
    vistoriados: 0,
  })
  // The page has to hold all the hand-picked ones, or only a part of them would be compared.
  const pagina = await buscarTemplates({ ...TUDO, soCurados: true, porPagina: 96 })
  expect(pagina.itens.map(({ repo }) => repo).toSorted()).toEqual(CURADOS.map(({ repo }) => repo).toSorted())
  expect(github.pedidos).toEqual([])
})

test('the catalog comes when it’s asked for, and is found by words and filters', async () => {
  const progresso: ProgressoDosTemplates[] = []
  const feito = await sincronizarTemplates(cada => progresso.push(cada))
  expect(feito).toMatchObject({ ok: true, estado: { guardados: 122, livres: 121, continuaEm: null } })
  // Two full pages and an empty one, then a page and an empty one for each topic that has any.
  expect(progresso.map(({ feitos }) => feitos)).toEqual([1, 2, 4, 5, 8, 12, 16, 20, 24, 28, 29, 32])
  // The counts run in fours, 32 for eight topics: a topic that runs dry jumps to its last number,
  // as from 2 to 4. The oficina lies under two topics but is counted once, hence 122.
  expect(progresso.at(-1)).toEqual({ topico: 'html5-template', feitos: 32, total: 32, achados: 122 })

  // One less than was found: the hand-picked repository is in the catalog already, and
  // montarCatalogo keeps that entry.
  expect(await estadoDosTemplates()).toMatchObject({
    temIndice: true,
    guardados: CURADOS.length + 121,
    incompleto: false,
  })
  // What there is can be counted also when nothing tells of its download.
  await rm(emDados('estadoDoIndiceDeModelos'))
  expect(await estadoDosTemplates()).toMatchObject({ temIndice: true, guardados: CURADOS.length + 121 })
  expect(await ids({ busca: 'CAR bía/' })).toEqual(['bia--oficina'])
  expect(await ids({ nicho: 'auto', soLivres: true, busca: 'bia/' })).toEqual([])
  expect(await buscarTemplates({ ...TUDO, soLivres: true, busca: 'bia/' })).toMatchObject({
    total: 0,
    semLicenca: 1,
  })
  // Words match anywhere in the text, so site-11 itself and site-110 to site-119 make 11.
  expect(await buscarTemplates({ ...TUDO, soCurados: true, busca: 'site-11' })).toMatchObject({
    total: 0,
    noCatalogo: 11,
  })
  // 120 matches at 24 a page make 5 pages, numbered from 0, so page 50 is brought back to 4.
  expect(await buscarTemplates({ ...TUDO, busca: 'ana/site', pagina: 50 })).toMatchObject({
    pagina: 4,
    paginas: 5,
  })
  expect(await acharTemplate('ana--site-7')).toMatchObject({ repo: 'ana/site-7', nicho: 'outro' })
  expect(await acharTemplate('ana--site-700')).toBeNull()
})

test('when GitHub wants a pause, what was found stays, and the next time goes on there', async () => {
  github.restam = 0
  expect(await sincronizarTemplates(() => {})).toEqual({
    ok: false,
    motivo: 'o GitHub pediu uma pausa — tente de novo daqui a alguns minutos',
  })
  // One answer brings the first 100, and they are kept. continuaEm 1 is the step to begin with
  // next time, which GitHub counts as page 2.
  github.restam = 1
  expect(await sincronizarTemplates(() => {})).toMatchObject({
    ok: true,
    estado: { guardados: 100, continuaEm: 1 },
  })
  expect(await estadoDosTemplates()).toMatchObject({ temIndice: true, incompleto: true })
  github.restam = 100
  github.pedidos = []
  expect(await sincronizarTemplates(() => {})).toMatchObject({
    ok: true,
    estado: { guardados: 122, continuaEm: null },
  })
  expect(github.pedidos[0]).toContain('topic%3Awebsite-template&sort=stars&order=desc&per_page=100&page=2')
})

test.each([
  ['any answer', () => true, 'não consegui falar com o GitHub — verifique a conexão'],
  [
    'most answers',
    (url: string) => !url.includes('website-template'),
    'a maior parte do catálogo não baixou — verifique a conexão',
  ],
])('without %s the catalog stays as it was', async (_, quebrado, motivo) => {
  await sincronizarTemplates(() => {})
  // Set only after a full download, so that there is a catalog to lose. Both refusals come before
  // guardar is asked for: the first because nothing was found, the second because more than 32 / 2
  // = 16 searches failed.
  github.quebrado = quebrado
  expect(await sincronizarTemplates(() => {})).toEqual({ ok: false, motivo })
  expect((await estadoDosTemplates()).guardados).toBe(CURADOS.length + 121)
})
