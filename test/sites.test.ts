/*
 * Brings sites into the real application, from bare folders, single pages and earlier copies, and
 * compares what then lies on the disk. The tests call the application's interface through
 * `window.mivo` in its page and check the results with `arvore` and git. A site has an official
 * folder and a working copy beside it: changes go into the copy, publishing carries them over, and
 * undoing restores the official one. All tests share one application and one list of prepared
 * answers, so they depend on their order; the removal test needs the site made in the first. The
 * last test moves the data folder and starts a new application on it.
 */
import { execFile } from 'node:child_process'
import { cp, mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { dirname, join, relative } from 'node:path'
import { promisify } from 'node:util'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { comBarras } from '../main/base/disco/caminhos'
import { type Aplicacao, abrir, apagar, conectar, pastaNova } from './apoio/aplicacao'

let pasta: string
let app: Aplicacao

/** The person keeps their home folder in git, and a site some folders deep in it. */
beforeAll(async () => {
  pasta = await pastaNova()
  // The whole test folder, including the application's data, lies within this repository. The
  // diary is never added to it, so any commit or staging that reaches the outer repository would
  // show.
  await git(pasta, 'init', '-q')
  await escrever(join(pasta, 'diario.txt'), 'ainda sem commit')
  await escrever(join(pasta, 'entrega/final/site/index.html'), '<title>Padaria</title><h1>Pão quente</h1>')
  await escrever(join(pasta, 'entrega/final/site/Logo.png'), 'png')
  await escrever(join(pasta, 'entrega/final/site/fotos/forno.txt'), 'forno')
  await escrever(join(pasta, 'casa/Downloads/pagina.html'), '<h1>Pão quente</h1>')
  await escrever(join(pasta, 'casa/Downloads/imposto.pdf'), 'imposto')
  const baixados = join(pasta, 'casa/Downloads')
  // One answer for each question about a place, in the order of the tests: the folder for Padaria,
  // the page for Baixada, the downloads folder for Nova, and the folder of the removed Loja. The
  // sites made with 'nova' take none, so a new question in between would shift all that follow.
  const respostas = [join(pasta, 'entrega'), join(baixados, 'pagina.html'), baixados]
  app = await abrir({ pasta, respostas: [...respostas, join(pasta, 'dados/projetos/Loja')] })
  await app.pagina.evaluate(() => window.mivo.secrets.set('anthropic.apiKey', 'chave-de-teste'))
})
afterAll(async () => {
  await app.fechar()
  await apagar(pasta)
})

async function escrever(arquivo: string, texto: string): Promise<void> {
  await mkdir(dirname(arquivo), { recursive: true })
  await writeFile(arquivo, texto)
}

/**
 * The environment holds nothing but the path and a home in the test folder, so the global git
 * settings of whoever runs the tests have no influence.
 */
const git = async (onde: string, ...args: string[]) =>
  (await promisify(execFile)('git', args, { cwd: onde, env: { PATH: process.env.PATH, HOME: pasta } })).stdout

/** Every file below a folder with its content. */
async function arvore(raiz: string): Promise<Record<string, string>> {
  const entradas = await readdir(raiz, { recursive: true, withFileTypes: true })
  const arquivos = entradas.filter(entrada => entrada.isFile()).map(e => join(e.parentPath, e.name))
  const conteudos = await Promise.all(arquivos.map(arquivo => readFile(arquivo, 'utf8')))
  return Object.fromEntries(arquivos.map((arquivo, i) => [comBarras(relative(raiz, arquivo)), conteudos[i]!]))
}

test('two sites of one name get a folder and a history each, and an outer repository stays as it was', async () => {
  const sites = await app.pagina.evaluate(async () => [
    await window.mivo.projects.pickFolder('Loja', undefined, 'nova'),
    await window.mivo.projects.pickFolder('Loja', undefined, 'nova'),
  ])
  // Two different paths are needed for a size of 2. Had both calls failed, there would be one
  // shared undefined and a size of 1.
  expect(new Set(sites.map(site => site?.displayPath)).size).toBe(2)
  const historicos = await app.pagina.evaluate(
    ids => Promise.all(ids.map(id => window.mivo.projects.checkpoints(id))),
    sites.map(site => site!.id),
  )
  // Each history holds just its own beginning. If the two sites shared one, a list would have two
  // points.
  expect(historicos.map(pontos => pontos.map(ponto => ponto.label))).toEqual([
    ['projeto criado'],
    ['projeto criado'],
  ])
  // The question marks mean untracked: making the sites has neither staged nor committed the diary
  // in the repository around them.
  expect(await git(pasta, 'status', '--porcelain', 'diario.txt')).toBe('?? diario.txt\n')
})

test('an imported site runs, is changed, published and brought back byte for byte', async () => {
  const { pagina } = app
  const aberto = await pagina.evaluate(() => window.mivo.projects.abrir('pasta', 'Padaria'))
  if (!aberto.ok) throw new Error(aberto.motivo)
  // The chosen folder is `entrega`, and the page lies in `final/site` below it, two levels down.
  // That inner folder becomes the root, so the outer ones aren't copied along.
  expect(aberto.profundidade).toBe(2)
  expect(aberto.raiz).toBe(join(pasta, 'entrega/final/site'))
  const { id } = aberto.projeto
  // The site needs no build: its pages can go to a host as they are.
  expect(await pagina.evaluate(id => window.mivo.settings.get(id), id)).not.toHaveProperty('semBuild')
  const projeto = join(app.dados, 'projetos/Padaria')
  // The first folder is the official site, the second the copy that is run and edited.
  const [oficial, realRoot] = [join(projeto, 'Padaria'), join(projeto, 'Padaria - Copy')]
  // The state to which the undoing must return, taken before anything is changed.
  const antes = await arvore(oficial)
  expect(Object.keys(antes).sort()).toEqual(['Logo.png', 'fotos/forno.txt', 'index.html'])

  const servidor = await pagina.evaluate(id => window.mivo.dev.start(id, null), id)
  const preview = (await app.vistas()).find(vista => vista.url() === servidor.url)
  const titulo = () => preview!.textContent('h1')
  expect(await titulo()).toBe('Pão quente')

  // One file is changed and one removed, while the logo stays. Publishing must therefore report 1
  // written and 1 removed, and not count the untouched file.
  await writeFile(join(realRoot, 'index.html'), '<title>Padaria</title><h1>Bolo de fubá</h1>')
  await rm(join(realRoot, 'fotos'), { recursive: true })
  await pagina.evaluate(() => window.mivo.preview.reload())
  await expect.poll(titulo).toBe('Bolo de fubá')

  expect(await pagina.evaluate(id => window.mivo.publicar.aplicar(id), id)).toEqual({
    ok: true,
    escritos: 1,
    removidos: 1,
  })
  expect(Object.keys(await arvore(oficial)).sort()).toEqual(['Logo.png', 'index.html'])

  const estado = await pagina.evaluate(id => window.mivo.publicar.estado(id), id)
  if (!estado.ok) throw new Error(estado.motivo)
  // Right after publishing, nothing in the copy is waiting to be carried over.
  expect(estado.pendente).toBe(false)
  const { id: publicacao, instantaneo } = estado.publicacoes[0]!
  const desfazer = () =>
    pagina.evaluate(([id, p]) => window.mivo.publicar.desfazer(id!, p!), [id, publicacao])
  // All three files are restored, not just the two that publishing touched, and the folder equals
  // the tree from before.
  expect(await desfazer()).toEqual({ ok: true, restaurados: 3 })
  expect(await arvore(oficial)).toEqual(antes)

  // Without its snapshot the undoing has to fail and leave the official folder as it is. If it
  // emptied the folder before looking for the snapshot, the last comparison would find files
  // missing.
  await rm(instantaneo, { recursive: true })
  expect(await desfazer()).toEqual({ ok: false, motivo: 'não consegui restaurar o site' })
  expect(await arvore(oficial)).toEqual(antes)
})

test('what else lies in the folder of a page or of a new site stays out of the reach of the agent', async () => {
  const { pagina } = app
  // The page lies among other downloads, and the tax file beside it isn't part of a site. The
  // application refuses and gives a reason instead of copying the folder.
  const pedido = await pagina.evaluate(() => window.mivo.projects.abrir('arquivo', 'Baixada'))
  expect(pedido).toEqual({ ok: false, motivo: expect.stringContaining('numa pasta só deles') })
  // Here the same downloads folder is the answer for a new site. That works, but the search
  // through all project folders shows that the tax file wasn't taken along.
  expect(await pagina.evaluate(() => window.mivo.projects.pickFolder('Nova'))).toMatchObject({ name: 'Nova' })
  const copiados = await readdir(join(app.dados, 'projetos'), { recursive: true })
  expect(copiados.filter(nome => /Baixada|imposto/.test(nome))).toEqual([])
})

test('a site that was removed is itself again when its folder is brought back', async () => {
  const [antes, aberto, pontos] = await app.pagina.evaluate(async () => {
    const { projects } = window.mivo
    // The dot stands for the separator, which is a slash or a backslash depending on the system.
    const antes = (await projects.list()).find(site => /Loja.Loja - Copy$/.test(site.displayPath))!
    await projects.remover(antes.id)
    const aberto = await projects.abrir('pasta', 'Loja nova')
    return [antes, aberto, await projects.checkpoints(antes.id)] as const
  })
  // Everything but the name has to equal the old record, the id included. The history is asked for
  // with the old id and still has its one point.
  expect(aberto).toMatchObject({ ok: true, projeto: { ...antes, name: 'Loja nova' } })
  expect(pontos).toHaveLength(1)
})

test('a data folder that is copied to another computer brings its sites along', async () => {
  const { id } = (await app.pagina.evaluate(() =>
    window.mivo.projects.pickFolder('Loja', undefined, 'nova'),
  ))!
  // The budget serves as a mark: if $7.00 appears after the move, the settings have come along
  // with the site.
  await app.pagina.evaluate(id => window.mivo.settings.set(id, { budgetUsd: 7 }), id)
  await app.fechar()
  const outra = join(pasta, 'outra')
  // Symbolic links are copied with their targets as written. Otherwise relative ones would be
  // resolved to the old folder, which the next step deletes.
  await cp(app.dados, join(outra, 'dados'), { recursive: true, verbatimSymlinks: true })
  // With the old folder gone, a path that still leads there can't work by chance.
  await rm(app.dados, { recursive: true })

  app = await abrir({ pasta: outra })
  await conectar(app)
  // Several sites begin with this name, and the first one listed is opened. It has to be the one
  // made in this test, since the budget was set for that one.
  await app.pagina.getByRole('button', { name: /^Loja/ }).first().click()
  await app.pagina.getByText('$7.00').waitFor()
})
