/*
 * Downloads skills from a test double of the server and reads them back through the library, text
 * and record alike. `registro.textos` holds the files by path, `PASTAS` the folder listings. The
 * double keeps its texts from test to test, while the data folder is new for each.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { parse } from 'yaml'
import { DA_CASA } from '../../../shared/registros/skills'
import { desviar } from '../../../test/apoio/desviar'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { Registro } from '../../../test/dubles/registroDeSkills'
import { usarPastaDeDados } from '../../base/disco/dados'
import { baixarSkill, idDoNome } from './baixar'
import { corpoDe, listar } from './biblioteca'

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

/** What GitHub lists beside the texts. */
const PASTAS: Record<string, { name: string; type: string }[]> = {}

let registro: Registro
beforeAll(async () => {
  registro = await Registro.subir([], PASTAS)
  await desviar(registro.arquivo)
})
afterAll(() => registro.fechar())
// The listings are set anew because a later test changes or deletes them. With an empty one no
// notice is added to the body, which the exact comparisons below rely on.
beforeEach(async () => {
  usarPastaDeDados(await pastaDoTeste())
  for (const onde of ['skills', 'outras', 'mais']) PASTAS[`/lowtide/skills/${onde}/seo`] = []
})

test('a downloaded skill is off, has a place of its own, and its header switches nothing on', async () => {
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
  // The last of these is here already and gets its old id back. The other two want the same name
  // at once: the first in the queue gets the author's suffix, the second "-2". Which comes first
  // is open, hence the sorting.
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

  // The next three are refused before anything goes out, so the count of requests stays. The path
  // "outra" passes that check and fails because the double has no such text.
  const pedidos = registro.pedidos.length
  const sumiu = 'esta skill não está mais no repositório de origem'
  expect(await baixar({ caminho: '../../../etc/passwd' })).toBe(sumiu)
  expect(await baixar({ ramo: '..' })).toBe(sumiu)
  expect(await baixar({ repo: DA_CASA })).toBe(sumiu)
  expect(registro.pedidos).toHaveLength(pedidos)
  expect(await baixar({ caminho: 'outra' })).toBe(sumiu)
  // The last text is over the limit of 262,144 bytes, so the download itself fails and the reason
  // is the general one.
  for (const [texto, motivo] of [
    [' \n', 'o arquivo veio vazio'],
    ['# Titles', 'o arquivo não parece um SKILL.md'],
    [`---\nname: x\n---\n${'a'.repeat(300_000)}`, sumiu],
  ] as const) {
    registro.textos['/lowtide/skills/main/README.md'] = texto
    expect(await baixar({ caminho: 'README.md' })).toBe(motivo)
  }
})

// The 9,000 brackets are below the 16,384 characters up to which the parser is tried, but they are
// no scalar, so they count as written and are cut to 1,024. An empty header falls back to the
// catalogue's description.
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
  const corpo = '    <h1>\n\nname: y\n\n---\n\nLast.\n'
  registro.textos['/lowtide/skills/main/skills/seo/SKILL.md'] = `---\n${cabecalho}---\n\n${corpo}`
  await baixarSkill(SKILL)
  // As the agent's program reads it: the header ends at the next "---", even in the middle of a line.
  const [, lido = '', ...resto] = (await corpoDe('revisao-de-seo'))!.split('---')
  expect(parse(lido)).toEqual({ name: 'revisao-de-seo', description })
  expect(resto.join('---')).toBe(`\n\n${corpo}`)
})

test.each([
  [
    'some of its files',
    [
      { name: 'SKILL.md', type: 'file' },
      { name: 'LICENSE.txt', type: 'file' },
      { name: 'forms.md', type: 'file' },
      { name: 'scripts', type: 'dir' },
      { name: 'core', type: 'dir' },
      { name: 'notes', type: 'dir' },
    ],
    true,
    /Não estão aqui: forms\.md, scripts\/, core\/\..*faça sem eles\.\n$/,
  ],
  ['files that nobody lists', undefined, false, /Se ele citar arquivos seus, faça sem eles\.\n$/],
])('the agent and the person hear that a text came without %s', async (_, vizinhos, incompleta, fim) => {
  // "FORMS.md" is found in spite of its case, and "core" through the import. "LICENSE.txt" stands
  // in the header alone and "notes" is a mere word here, so neither is reported.
  const corpo = 'See FORMS.md, run `python scripts/fill.py`, `from core.gif import Gif`. Take notes.\n'
  registro.textos['/lowtide/skills/main/skills/seo/SKILL.md'] =
    `---\nname: x\nlicense: LICENSE.txt\n---\n${corpo}`
  if (vizinhos) PASTAS['/lowtide/skills/skills/seo'] = vizinhos
  else delete PASTAS['/lowtide/skills/skills/seo']
  await baixarSkill(SKILL)
  expect(await corpoDe('revisao-de-seo')).toMatch(fim)
  expect(await listar()).toMatchObject([{ incompleta }])
})

// The suffix "-2" leaves room for 38 of the 60 letters, 40 in all. A name without letters gets an
// id from the clock.
test.each([
  ['Ação & Reação', '', 'acao-reacao'],
  ['a'.repeat(60), '-2', `${'a'.repeat(38)}-2`],
  ['***', '', expect.stringMatching(/^skill-[a-z\d]{8}$/)],
])('"%s" is stored as its plain letters', (nome, sufixo, id) => {
  expect(idDoNome(nome, sufixo)).toEqual(id)
})
