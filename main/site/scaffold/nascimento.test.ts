/*
 * Tests how a new site comes into being on disk, with real folders and a real list of sites. A
 * test first reserves a folder with `nova`, then `nascer` makes the official folder and the
 * working copy and enters the site in `manifest`. Several tests break this off, run it twice at
 * once or start a second manifest over the same `projects.json`, as another run of the application
 * would. What matters then is which folders stay, which go and which names count as taken.
 */
import fs from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { escrever, pastaDoTeste } from '../../../test/apoio/pasta'
import { findGit } from '../../aplicativo/maquina/git'
import { usarPastaDeDados } from '../../base/disco/dados'
import { terminarGravacoes } from '../../base/disco/disco'
import { listCheckpoints } from '../../base/git/checkpoints'
import { copiarArvore, copiarInteira } from '../projetos/copia'
import { ProjectManifest } from '../projetos/listaDeSites'
import { desmarcar, limparInacabados, marcaDe } from '../projetos/nascendo'
import { nascerProjeto, pastaNovaEmProjetos, pastaSoDoSite } from './nascimento'

let pasta: string
let manifest: ProjectManifest
// The home folder and the application's data both point into the test's folder, so nothing of the
// real user is touched.
beforeEach(async () => {
  pasta = await pastaDoTeste()
  vi.stubEnv('HOME', pasta)
  usarPastaDeDados(pasta)
  manifest = new ProjectManifest(aqui('projects.json'), pasta)
})
// Pending writes are waited for, so that none of them runs into the next test.
afterEach(async () => {
  vi.unstubAllEnvs()
  await terminarGravacoes()
})

const aqui = (...partes: string[]) => join(pasta, ...partes)
/**
 * Creates the folder as well as naming it: the path ends in an inner folder, such as
 * `projetos/Loja 3/Loja`, and the outer one holds all that belongs to the site.
 */
const nova = (nome = 'Loja') => pastaNovaEmProjetos(manifest, nome)
/**
 * The manifest decides which folders have an owner. Passing another one plays a second Mivo that
 * tidies up the same data.
 */
const limpar = (daqui = manifest) => limparInacabados(pasta => daqui.temDono(pasta))
/**
 * Without git no commit is made, which spares the tests that only look at folders.
 */
const nascer = (destino: string, soOMivo = false) =>
  nascerProjeto({ manifest, git: null }, destino, 'Loja', { tipo: 'vite' }, soOMivo)

test('a new site has an empty official folder and a working copy with its first files and commit', async () => {
  const gitPath = await findGit()
  const git = gitPath ? { gitPath } : null
  const site = await nascerProjeto({ manifest, git }, await nova('Pão & Cia'), 'Pão & Cia', { logo: 'a.png' })
  expect(site).toMatchObject({ name: 'Pão & Cia', logo: 'a.png', pasta: aqui('projetos/Pão & Cia') })
  expect(site.importadoDe).toBeUndefined()
  expect(await fs.readdir(site.origem!.root)).toEqual([])
  expect(await fs.readdir(site.root)).toEqual(expect.arrayContaining(['index.html', 'CLAUDE.md', '.claude']))
  expect(await fs.readdir(join(site.root, '.claude/agents'))).not.toEqual([])
  // A machine without git still runs the test; only the first commit goes unchecked.
  if (git) expect(await listCheckpoints(git, site.root)).toHaveLength(1)
})

test('a site from a template keeps the template, in both of its folders', async () => {
  // Build output is a folder that copies like to leave out. In a template it is content and has to
  // arrive in both places.
  await escrever(aqui('modelo'), { 'build/index.js': 'modelo' })
  const destino = await nova()
  await copiarArvore(aqui('modelo'), destino)
  const { root, origem } = await nascer(destino, true)
  expect(origem!.root).toBe(destino)
  for (const onde of [root, destino])
    expect(await fs.readFile(join(onde, 'build/index.js'), 'utf8')).toBe('modelo')
  expect(await fs.readdir(root)).not.toContain('package.json')
})

test('a folder for everything that the person has never becomes a site’s, even while it is empty', async () => {
  // Windows takes the home folder from this variable, other systems from `HOME`.
  vi.stubEnv('USERPROFILE', pasta)
  // The home folder itself is never handed over: the site gets a folder of its own inside it. A
  // folder that is already just for the site is returned unchanged.
  expect(await pastaSoDoSite(pasta, 'Loja')).toBe(aqui('Loja'))
  expect(await pastaSoDoSite(aqui('Loja'), 'Loja')).toBe(aqui('Loja'))
})

test('what a sudden end has left of a site is removed, and nothing that may be the person’s', async () => {
  const [{ pasta: feito }, removido] = [await nascer(await nova()), await nascer(await nova())]
  await fs.mkdir(aqui('projetos/Minha pasta'))
  const emCurso = await nova('Em curso')
  // The copy takes along whatever marks the folder as unfinished, but it is a different folder on
  // disk, so it must not be removed as a leftover.
  await fs.cp(dirname(emCurso), aqui('projetos/De um backup'), { recursive: true })
  // These were begun by a Mivo that is gone; two got into the list.
  const cortado = dirname(await nova('Cortado'))
  // The mark made by this process is taken away and then written anew by hand, with the folder's
  // inode number, as one that another process has left.
  await desmarcar(cortado)
  for (const site of [cortado, feito!, removido.pasta!])
    await fs.writeFile(marcaDe(site), String((await fs.stat(site)).ino))
  // This site is finished but no longer in the list. Its folder holds the person's work and has to
  // stay although it is marked.
  await manifest.remover(removido.id)
  // The next Mivo may write the path of the same folder in another way.
  await fs.symlink(pasta, aqui('dados'), 'junction')
  usarPastaDeDados(aqui('dados'))
  await limpar()
  // Of the marked folders only `Cortado` is missing: it never got into the list.
  const ficam = ['De um backup', 'Em curso', 'Loja', 'Loja 2', 'Minha pasta']
  expect((await fs.readdir(aqui('projetos'))).sort()).toEqual(ficam)
  for (const site of [feito!, removido.pasta!]) expect(await fs.readdir(site)).toHaveLength(3)
  expect(await fs.readdir(emCurso)).toEqual([])
})

test('a site that another Mivo finishes while this one tidies up stays', async () => {
  const destino = await nova()
  // Not awaited on purpose: the tidying runs while the site is being finished below, with a
  // manifest that was created before the site was listed.
  const limpando = limpar(new ProjectManifest(aqui('projects.json'), pasta))
  const { pasta: feito } = await nascer(destino)
  await limpando
  expect(await fs.readdir(feito!)).toHaveLength(3)
})

test('a first site that was cut off isn’t taken for one that the list has lost', async () => {
  const destino = await nova()
  const semFim = manifest.registrarComCopia({
    origemRoot: destino,
    name: 'Loja',
    copiar: copiarInteira,
    // Fails in the last step, so the registration is cut off when the copying is already behind
    // it.
    completar: () => Promise.reject(new Error('fim')),
  })
  await expect(semFim).rejects.toThrow('fim')
  // With the list gone, loading has to look at what is on disk, and the half-made site must not be
  // brought back from there.
  await fs.rm(aqui('projects.json'), { force: true })
  manifest = new ProjectManifest(aqui('projects.json'), pasta)
  await manifest.load()
  expect(manifest.registros()).toEqual([])
})

test('sites of one name never share a folder: born at once, unpublished, forgotten or gone', async () => {
  const destinos = await Promise.all([nova(), nova()])
  const sites = await Promise.all(destinos.map(destino => nascer(destino)))
  // Which of the two gets the plain name isn't fixed, so the paths are sorted before comparing.
  expect(sites.map(site => site.pasta).sort()).toEqual([aqui('projetos/Loja'), aqui('projetos/Loja 2')])
  await manifest.remover(sites[0]!.id)
  // One site has lost its place in the list but kept its folder, the other the reverse. Both names
  // stay taken, which makes the next one `Loja 3`.
  await fs.rm(sites[1]!.pasta!, { recursive: true })
  manifest = new ProjectManifest(aqui('projects.json'), pasta)
  await manifest.load()
  expect(await nova()).toBe(aqui('projetos/Loja 3/Loja'))
})

test('the folder of an unpublished site is only copied when chosen for another', async () => {
  const primeiro = await nascer(await nova())
  await fs.writeFile(join(primeiro.root, 'index.html'), 'meu trabalho')
  // The chosen folder already belongs to the first site, so the second gets a folder of its own,
  // and the first one's changed page stays as it was.
  const segundo = await nascer(primeiro.origem!.root)
  expect(segundo.pasta).toBe(aqui('projetos/Loja (2)'))
  expect(await fs.readFile(join(primeiro.root, 'index.html'), 'utf8')).toBe('meu trabalho')
})
