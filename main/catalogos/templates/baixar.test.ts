/*
 * Downloads a template from a test double of GitHub and checks both the answer and what lies on
 * disk afterwards. The double is started once for all tests, while its repositories, its list of
 * requests and the data folder are set anew before each, so that no test sees another's downloads.
 * Tests change `github.repos` midway to make a later download fail or bring other files.
 */
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { recusa } from '../../../shared/registros/resultado'
import type { TemplateDeSite } from '../../../shared/registros/templates'
import { desviar } from '../../../test/apoio/desviar'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { type Github, servirGithub } from '../../../test/dubles/github'
import { emDados, usarPastaDeDados } from '../../base/disco/dados'
import { baixarTemplate, pastaDoTemplateBaixado, templatesNoDisco } from './baixar'

/**
 * The cast is enough because `baixarTemplate` reads only these three fields.
 */
const PADARIA = { id: 'ana--padaria', repo: 'Ana/Padaria', ramo: 'main' } as TemplateDeSite
const REPOS = [
  { repo: 'Ana/Padaria', arquivos: { 'index.html': '<h1>Pão</h1>', 'img/a.svg': '', 'CLAUDE.md': '' } },
]

let github: Github
beforeAll(async () => {
  github = await servirGithub(REPOS)
  await desviar(github.arquivo)
})
afterAll(() => github.fechar())
beforeEach(async () => {
  usarPastaDeDados(await pastaDoTeste())
  github.repos = REPOS
  github.pedidos = []
})

test('a template is downloaded once, however often it is asked for at a time', async () => {
  // Both calls start before either has ended, so the second joins the first: the very same result
  // object, and one request.
  const [feito, junto] = await Promise.all([baixarTemplate(PADARIA), baixarTemplate(PADARIA)])
  expect(feito).toEqual({
    ok: true,
    arquivos: 2,
    motor: 'estatico',
    pulados: { 'instrucao-de-agente': 1 },
  })
  expect(junto).toBe(feito)
  expect(github.pedidos).toHaveLength(1)
  expect(await templatesNoDisco()).toEqual([PADARIA.id])
  const pasta = await pastaDoTemplateBaixado(PADARIA.id)
  expect(await readFile(join(pasta!, 'index.html'), 'utf8')).toBe('<h1>Pão</h1>')
})

test('a download that comes to nothing leaves what was there, and a newer one takes its place', async () => {
  await baixarTemplate(PADARIA)
  // First there is no archive at all, then one that came but holds nothing usable. The second
  // fails inside `porInteira`, before `apagarTudo` reaches the earlier folder.
  github.repos = []
  expect(await baixarTemplate(PADARIA)).toEqual(recusa('não deu para baixar: resposta 404'))
  github.repos = [{ repo: 'Ana/Padaria', arquivos: { 'instalar.exe': '' } }]
  expect(await baixarTemplate(PADARIA)).toEqual(recusa('nenhum arquivo aproveitável no pacote'))
  expect(await readdir(emDados('modelosBaixados'))).toEqual([PADARIA.id])
  expect(await readdir(join(emDados('modelosBaixados'), PADARIA.id))).toContain('index.html')

  // The new folder replaces the old one and isn't merged into it, so `index.html` must be gone.
  github.repos = [{ repo: 'Ana/Padaria', arquivos: { 'novo.html': '' } }]
  await baixarTemplate(PADARIA)
  expect(await readdir(join(emDados('modelosBaixados'), PADARIA.id))).toEqual(['novo.html'])
})

test('what was never brought to its end, or was emptied, isn’t downloaded', async () => {
  const lugar = emDados('modelosBaixados')
  await mkdir(join(lugar, 'vazio'), { recursive: true })
  // This one does hold a file, so only its name can keep it from being listed.
  await mkdir(join(lugar, `${PADARIA.id}.mivo~`))
  await writeFile(join(lugar, `${PADARIA.id}.mivo~`, 'index.html'), '')
  expect(await templatesNoDisco()).toEqual([])
  expect(await pastaDoTemplateBaixado('vazio')).toBeNull()
  expect(await baixarTemplate(PADARIA)).toMatchObject({ ok: true })
  expect((await readdir(lugar)).sort()).toEqual([PADARIA.id, 'vazio'])
})

// Each row spoils one field of `PADARIA`: the first stops at `idDaComunidade`, the second at
// `ehLugar`.
test.each([
  [{ id: '../fora' }, 'identificador inválido'],
  [{ ramo: '../../outro/repo' }, 'não deu para baixar'],
])('%j is refused before anything is asked for', async (mudanca, motivo) => {
  expect(await baixarTemplate({ ...PADARIA, ...mudanca })).toEqual(recusa(motivo))
  expect(github.pedidos).toEqual([])
})
