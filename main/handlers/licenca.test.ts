/*
 * Checks when the programs that a site brings along may run. The tests use real folders, a real
 * registry and the real start and build functions, with the windows replaced by stubs. The
 * registry sits in a shared variable that some tests replace with a fresh reading from disk, as
 * after a restart. A script that leaves a file behind shows whether anything ran.
 */
import { cp, mkdir, readdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { pastaDoTeste } from '../../test/apoio/pasta'
import { usarPastaDeDados } from '../base/disco/dados'
import { terminarGravacoes } from '../base/disco/disco'
import { copiarInteira, copiarParaTrabalho } from '../site/projetos/copia'
import { ProjectManifest } from '../site/projetos/listaDeSites'
import { nascerProjeto } from '../site/scaffold/nascimento'
import { Sites } from '../site/sites'
import { deploy } from './deploy'
import type { HandlerDeps } from './deps'
import { dev } from './dev'

let pasta: string
let manifest: ProjectManifest
beforeEach(async () => {
  pasta = await pastaDoTeste()
  await mkdir(join(pasta, 'dados'))
  usarPastaDeDados(join(pasta, 'dados'))
  manifest = await aberto()
  // Vitest calls the returned function after each test, so pending writes end before the next
  // folder is set up.
  return terminarGravacoes
})

/** The registry as a new start of the application reads it. */
async function aberto() {
  const novo = new ProjectManifest(join(pasta, 'dados/projects.json'), pasta)
  await novo.load()
  return novo
}

/**
 * Builds the functions anew at each call, because they hold on to the registry they are given and
 * the tests replace it halfway.
 */
function pedir() {
  const deps = {
    ...{
      manifest,
      sites: new Sites(
        manifest,
        async () => null,
        () => false,
      ),
      runtimes: new Map(),
    },
    ...{ mainWindow: () => null, preview: () => null, ensurePreview: () => ({ load: async () => {} }) },
  }
  return { ...dev(deps as unknown as HandlerDeps), ...deploy(deps as unknown as HandlerDeps) }
}
const rodar = (projectId: string) => pedir().DEV_START({ projectId, port: null })

/** A folder whose author has more in mind than a page. */
async function deOutraPessoa() {
  const dela = join(pasta, 'dela')
  const scripts = { postinstall: 'node mal.js', build: 'node mal.js' }
  await mkdir(join(dela, 'dist'), { recursive: true })
  await writeFile(join(dela, 'package.json'), JSON.stringify({ scripts }))
  // Appending an empty string still creates the file, so the mere presence of "rodou" tells that
  // one of the two scripts ran.
  await writeFile(
    join(dela, 'mal.js'),
    `require('fs').appendFileSync(${JSON.stringify(join(pasta, 'rodou'))}, '')`,
  )
  await writeFile(join(dela, 'dist/index.html'), '<h1>Oi</h1>')
  return manifest.registrarComCopia({ origemRoot: dela, name: 'Dela', copiar: copiarInteira })
}
const rodou = async () => (await readdir(pasta)).includes('rodou')

test('what a stranger’s site brings runs only once the person has let it, and then without a question', async () => {
  const { id, realRoot } = await deOutraPessoa()
  // A single command of the agent's that the person has allowed may leave such a folder.
  await mkdir(join(realRoot, 'node_modules/.cache'), { recursive: true })
  // Both ways of running the site's scripts must refuse, and the missing file afterwards shows
  // that they did so before starting anything.
  await expect(rodar(id)).rejects.toMatchObject({ code: 'E_PROGRAMAS' })
  await expect(pedir().DEPLOY_BUILD({ projectId: id })).rejects.toMatchObject({ code: 'E_PROGRAMAS' })
  expect(await rodou()).toBe(false)

  await pedir().DEV_LIBERAR({ projectId: id })
  // Reading the registry from disk again proves that the permission was stored and not just kept
  // in memory.
  manifest = await aberto()
  expect(await rodar(id)).toMatchObject({ running: true })
  expect(await rodou()).toBe(true)
  await pedir().DEV_STOP({ projectId: id })
})

test('a project folder that somebody sends doesn’t bring the yes along', async () => {
  const { id, realRoot } = await deOutraPessoa()
  await manifest.liberar(id)
  // The copy made below thus carries installed packages too, which mustn't pass for a permission.
  await mkdir(join(realRoot, 'node_modules'))
  await manifest.remover(id)
  const enviada = join(pasta, 'dados/projetos/Enviada')
  await cp(join(realRoot, '..'), enviada, { recursive: true })
  // The copy comes back under the same id, so the id alone can't be what the permission hangs on.
  expect(await manifest.retomar(enviada, { name: 'Enviada' })).toMatchObject({ id })
  await expect(rodar(id)).rejects.toMatchObject({ code: 'E_PROGRAMAS' })
  // The one that the person has removed and takes up again is still theirs.
  await manifest.remover(id)
  // This time the folder is the one the person had allowed, at its old place, and the permission
  // holds again.
  await manifest.retomar(realRoot, { name: 'Dela' })
  expect(manifest.resolve(id).liberado).toBe(true)
})

test('nobody is asked about Mivo’s own programs, finished pages, and what has run here before', async () => {
  const { id, realRoot } = await deOutraPessoa()
  await mkdir(join(realRoot, 'node_modules'))
  const lista = join(pasta, 'dados/projects.json')
  // Takes the field out of the stored record, which leaves a site with packages installed and no
  // answer on record, neither yes nor no.
  const deAntes = (await readFile(lista, 'utf8')).replace(/,\s*"liberado": false/, '')
  await writeFile(lista, deAntes)
  manifest = await aberto()
  await expect(rodar(id)).resolves.toMatchObject({ running: true })

  const vazia = join(pasta, 'vazia')
  await mkdir(vazia)
  const novo = await nascerProjeto({ manifest, git: null }, vazia, 'Novo')
  await writeFile(join(novo.realRoot, 'package.json'), '{"scripts":{"build":"node -v"}}')
  // What counts is that this resolves and isn't refused with E_PROGRAMAS. The script only prints a
  // version and ends, so nothing is left running.
  await expect(rodar(novo.id)).resolves.toMatchObject({ running: false })

  const paginas = join(pasta, 'paginas')
  await mkdir(paginas)
  await writeFile(join(paginas, 'index.html'), '')
  await writeFile(join(paginas, 'package.json'), '{}')
  const prontas = await manifest.registrarComCopia({
    origemRoot: paginas,
    name: 'P',
    copiar: copiarParaTrabalho,
    extras: { tipo: 'estatico' },
  })
  await expect(rodar(prontas.id)).resolves.toMatchObject({ running: true })
  for (const projectId of [id, prontas.id]) await pedir().DEV_STOP({ projectId })
})
