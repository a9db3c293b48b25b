/*
 * Runs the skill catalog from end to end: the index is downloaded and searched, single skills are
 * fetched and stored, and logos are made small and kept. Requests go to one test registry that all
 * tests share, which notes what it was asked and can be told to fail. Each test starts with an
 * empty data folder, so it has to call `sincronizar` itself before it can count on an index.
 */
import sharp from 'sharp'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { parse } from 'yaml'
import { DA_CASA, type ProgressoDoCatalogo } from '../../shared/registros/skills'
import { pastaDoTeste } from '../../test/pasta'
import { Registro } from '../../test/registro'
import { usarPastaDeDados } from '../disco/dados'
import { desviar } from '../rede/desvio'
import { baixarSkill, idDoNome } from '../skills/baixar'
import { corpoDe, listar } from '../skills/biblioteca'
import { logoDe } from './logos'
import { buscarSkills, estado, prateleiras, sincronizar } from './skills'

/**
 * 500 more than the index keeps. The first thirty serve as the small catalog, and two of every
 * three entries are of "design", which fills that shelf beyond its twelve places.
 */
const MUITAS = Array.from({ length: 40_500 }, (_, i) => ({
  name: `skill-${i}`,
  repo: `casa${i % 700}/skills`,
  description: `Does the ${i}th thing that a site needs, with care and a long sentence about how.`,
  tags: i % 40 ? ['web'] : ['seo', 'css'],
  category: i % 3 ? 'design' : 'data',
  stars: i % 5_000,
}))

const SKILL = {
  nome: 'Revisão de SEO!',
  descricao: 'do catálogo',
  repo: 'lowtide/skills',
  caminho: 'skills/seo',
  ramo: 'main',
  autor: 'Lowtide',
  licenca: 'MIT',
  livre: true,
}

let registro: Registro
beforeAll(async () => {
  registro = await Registro.subir()
  await desviar(registro.arquivo)
})
afterAll(() => registro.fechar())
// The list of requests is emptied last but one, after publishing, so that a test counts only its
// own. A registry that the test before had broken answers again.
beforeEach(async () => {
  usarPastaDeDados(await pastaDoTeste())
  registro.publicar(MUITAS.slice(0, 30))
  registro.pedidos.length = 0
  registro.quebrado = () => false
})

test('before the first download there is nothing but the curated skills, and nobody asks the network', async () => {
  expect(await estado()).toMatchObject({ temIndice: false, guardadas: 0, precisaAtualizar: true })
  expect(await prateleiras(false)).toEqual([])
  expect((await buscarSkills({ texto: 'pdf' })).total).toBe(0)
  const curadas = await buscarSkills({ texto: ' ', soLivres: true })
  expect(curadas.total).toBe(12)
  expect(curadas.itens[0]).toMatchObject({
    id: 'anthropics/skills|skills/docx',
    dono: 'anthropics',
    faixa: 1,
    livre: false,
  })
  // This holds for all the calls above together, `estado` included: it says that an update is
  // needed without asking the registry.
  expect(registro.pedidos).toEqual([])
})

test('a download tells how it goes, and the catalog when there is a newer one', async () => {
  const progresso: ProgressoDoCatalogo[] = []
  // Both start before either has ended. Both must succeed, and the first listener must hear of a
  // single run, with no step told twice.
  const [feito, junto] = await Promise.all([sincronizar(cada => progresso.push(cada)), sincronizar(() => {})])
  expect([feito, junto]).toEqual([{ ok: true }, { ok: true }])
  expect(progresso.map(({ fase, feitos }) => `${fase} ${feitos}`)).toEqual([
    ...['resumo 0', 'manifesto 0'],
    ...Array.from({ length: 8 }, (_, i) => `fragmentos ${i + 1}`),
    ...['gravando 8', 'pronto 8'],
  ])
  expect(progresso.at(-1)).toMatchObject({ total: 8, indexadas: 30 })
  expect(await estado()).toMatchObject({
    temIndice: true,
    guardadas: 30,
    livres: 30,
    atualizadoEm: registro.carimbo,
    precisaAtualizar: false,
  })
  // The index was stored with the registry's former stamp, so a later one there is enough to call
  // for an update.
  registro.carimbo = '2027-01-01T00:00:00Z'
  expect((await estado()).precisaAtualizar).toBe(true)
})

test('of a registry that is gone, or half of it, the old index stays', async () => {
  await sincronizar(() => {})
  // Shards 0 to 4 fail, five of the eight, so what arrives is less than half and mustn't replace
  // the index.
  registro.quebrado = url => /shards\/[0-4]\./.test(url)
  expect(await sincronizar(() => {})).toEqual({
    ok: false,
    motivo: 'a maior parte do catálogo não baixou — verifique a conexão',
  })
  registro.quebrado = url => url.includes('summary')
  expect(await sincronizar(() => {})).toMatchObject({ motivo: 'não consegui falar com o registro de skills' })
  expect(await estado()).toMatchObject({ guardadas: 30, precisaAtualizar: false })
})

test('a new download takes the place of the index, of which forty thousand are kept', async () => {
  await sincronizar(() => {})
  // The descriptions say "site" before "care", so the words are found in whatever order they are
  // asked for.
  expect((await buscarSkills({ texto: 'care site' })).total).toBe(30)
  registro.publicar(MUITAS)
  await sincronizar(() => {})
  const { itens, total } = await buscarSkills({ texto: 'care site', pagina: 1 })
  expect({ itens: itens.length, total }).toEqual({ itens: 30, total: 40_000 })
  const [primeira] = await prateleiras(true)
  expect(primeira).toMatchObject({ id: 'design', itens: { length: 12 } })
})

test('a downloaded skill is off, has a place of its own, and its header switches nothing on', async () => {
  // The description is folded over two lines and has a colon followed by a space. It must come out
  // as one line in quotes, while the tools, the model and the hooks are dropped.
  const cabecalho =
    'name: hero\ndescription: >\n  Looks: at\n  titles.\nallowed-tools: Bash(*)\nmodel: opus\nhooks: {}'
  const original = `---\n${cabecalho}\n---\n\n# Titles\n\n---\n\nFirst.\n`
  for (const onde of ['skills', 'outras', 'mais'])
    registro.textos[`/lowtide/skills/main/${onde}/seo/SKILL.md`] = original
  const baixar = async (mais = {}) => {
    const feito = await baixarSkill({ ...SKILL, ...mais })
    return feito.ok ? feito.id : feito.motivo
  }
  expect(await baixar()).toBe('revisao-de-seo')
  // "skills/seo" is already stored and keeps its id; the other two paths need new ones. They run
  // at the same time, so the ids are sorted and not tied to a path.
  const outras = ['outras/seo', 'mais/seo', 'skills/seo'].map(caminho => baixar({ caminho }))
  expect((await Promise.all(outras)).sort()).toEqual([
    'revisao-de-seo',
    'revisao-de-seo-2',
    'revisao-de-seo-lowtide',
  ])
  expect(await corpoDe('revisao-de-seo')).toBe(
    '---\nname: revisao-de-seo\ndescription: "Looks: at titles."\n---\n\n# Titles\n\n---\n\nFirst.\n',
  )
  expect(await listar()).toContainEqual(expect.objectContaining({ ...SKILL, ativa: false }))

  // The three downloads that follow are refused by their path, branch or repository alone, so the
  // count mustn't grow. The path "outra" is well formed and merely absent, which is why it comes
  // after the check.
  const pedidos = registro.pedidos.length
  const sumiu = 'esta skill não está mais no repositório de origem'
  expect(await baixar({ caminho: '../../../etc/passwd' })).toBe(sumiu)
  expect(await baixar({ ramo: '..' })).toBe(sumiu)
  expect(await baixar({ repo: DA_CASA })).toBe(sumiu)
  expect(registro.pedidos).toHaveLength(pedidos)
  expect(await baixar({ caminho: 'outra' })).toBe(sumiu)
  for (const [texto, motivo] of [
    [' \n', 'o arquivo veio vazio'],
    ['# Titles', 'o arquivo não parece um SKILL.md'],
    [`---\nname: x\n---\n${'a'.repeat(300_000)}`, sumiu],
  ] as const) {
    // A path that names a Markdown file is fetched as it stands, where a folder gets "/SKILL.md"
    // added.
    registro.textos['/lowtide/skills/main/README.md'] = texto
    expect(await baixar({ caminho: 'README.md' })).toBe(motivo)
  }
})

test.each([
  ['a colon', 'name: x\ndescription: Use when: asked\nmodel: opus\n', 'Use when: asked'],
  [
    'another line that is no YAML',
    'name: x\ndescription: >\n  Finds\n  titles.\nargument-hint: [page] [depth]\n',
    'Finds titles.',
  ],
  ['dashes', 'name: x\ndescription: Finds ---- and mends\n', 'Finds ---- and mends'],
  ['thousands of lists', `name: x\ndescription: ${'['.repeat(9_000)}\n`, '['.repeat(1_024)],
  ['nothing', '', SKILL.descricao],
])('a header with %s costs neither the description nor the body', async (_, cabecalho, description) => {
  // The body opens with an indent and holds a line like a header's and a "---" of its own. None of
  // these may be trimmed, or taken for part of the header.
  const corpo = '    <h1>\n\nname: y\n\n---\n\nLast.\n'
  registro.textos['/lowtide/skills/main/skills/seo/SKILL.md'] = `---\n${cabecalho}---\n\n${corpo}`
  await baixarSkill(SKILL)
  // As the agent's program reads it: the header ends at the next "---", even in the middle of a line.
  const [, lido = '', ...resto] = (await corpoDe('revisao-de-seo'))!.split('---')
  expect(parse(lido)).toEqual({ name: 'revisao-de-seo', description })
  expect(resto.join('---')).toBe(`\n\n${corpo}`)
})

// Id and suffix share 40 letters: of sixty, 38 stay beside "-2". A name with no letter or digit
// gets a random id.
test.each([
  ['Ação & Reação', '', 'acao-reacao'],
  ['a'.repeat(60), '-2', `${'a'.repeat(38)}-2`],
  ['***', '', expect.stringMatching(/^skill-[a-z\d]{8}$/)],
])('"%s" is stored as its plain letters', (nome, sufixo, id) => {
  expect(idDoNome(nome, sufixo)).toEqual(id)
})

test('a logo is fetched once, made small and kept; one from elsewhere isn’t asked for', async () => {
  const avatar = 'https://avatars.githubusercontent.com/lowtide'
  // The second call finds the first in `emCurso` and waits for the same promise. The later one
  // reads the kept file, so three calls make one request.
  const [um, outro] = await Promise.all([logoDe(avatar, null), logoDe(avatar, null)])
  expect(outro).toBe(um)
  const { format, width, height } = await sharp(Buffer.from(um!.split(',')[1]!, 'base64')).metadata()
  // The longer side is brought to 96 and the shape is kept, so this picture, twice as wide as
  // high, ends at 48.
  expect({ format, width, height }).toEqual({ format: 'webp', width: 96, height: 48 })
  const avatares = () => registro.pedidos.filter(pedido => pedido === '/lowtide').length
  expect(await logoDe(avatar, null)).toBe(um)
  expect(avatares()).toBe(1)

  expect(await logoDe('http://avatars.githubusercontent.com/lowtide', null)).toBeNull()
  // "com.outra" stands for outra.com, which isn't this host's domain, while "example.padaria"
  // stands for padaria.example, which is. A refusal isn't noted in `falhas`, so the same address
  // can succeed right after.
  expect(await logoDe('https://logos.padaria.example/a.png', 'com.outra/agenda')).toBeNull()
  expect(await logoDe('https://logos.padaria.example/a.png', 'example.padaria/agenda')).toMatch(
    /^data:image\/webp/,
  )
})
