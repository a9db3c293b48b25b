/*
 * Drives siteDeTemplate from a downloaded template to a registered site, on real files in a test
 * folder. Each test lays out the download with baixado, answers the picker with escolhe where one
 * opens, and calls pedir. Results are then read from the manifest and the disk. A fresh folder and
 * manifest before each test keep names and registered sites from carrying over.
 */
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { dialog } from 'electron'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { recusa } from '../../shared/registros/resultado'
import type { TemplateDeSite } from '../../shared/registros/templates'
import { pastaDoTeste } from '../../test/apoio/pasta'
import { emDados, usarPastaDeDados } from '../base/disco/dados'
import { terminarGravacoes } from '../base/disco/disco'
import { ProjectManifest } from '../site/projetos/listaDeSites'
import type { HandlerDeps } from './deps'
import { siteDeTemplate } from './siteDeTemplate'

/**
 * The id is also the folder name under modelosBaixados, where baixado puts the files.
 */
const TEMPLATE = {
  id: 'ana--padaria',
  repo: 'Ana/Padaria',
  nome: 'Padaria',
  licenca: 'MIT',
} as TemplateDeSite

let pasta: string
let manifest: ProjectManifest
let pedir: (onde: 'nova' | 'escolher', id?: string) => ReturnType<typeof siteDeTemplate>
beforeEach(async () => {
  pasta = await pastaDoTeste()
  usarPastaDeDados(join(pasta, 'dados'))
  manifest = new ProjectManifest(emDados('sites'), pasta)
  // Any non-empty secret passes the credential check, and a bare object stands for the window
  // because the picker is mocked.
  const deps = { manifest, secrets: { get: () => 'chave' }, git: async () => null, mainWindow: () => ({}) }
  pedir = (onde, id = TEMPLATE.id) =>
    siteDeTemplate(deps as unknown as HandlerDeps, { id, nome: 'Padaria', onde }, async () => TEMPLATE)
  // Vitest runs a function returned from beforeEach as the cleanup after each test.
  return terminarGravacoes
})

async function baixado(arquivos: Record<string, string>) {
  for (const [rel, conteudo] of Object.entries(arquivos)) {
    const arquivo = join(emDados('modelosBaixados'), TEMPLATE.id, rel)
    await mkdir(dirname(arquivo), { recursive: true })
    await writeFile(arquivo, conteudo)
  }
}

/**
 * Called with no path it acts as a cancelled picker.
 */
function escolhe(...filePaths: string[]) {
  const seletor = vi.spyOn(dialog, 'showOpenDialog')
  seletor.mockResolvedValue({ canceled: !filePaths.length, filePaths })
  onTestFinished(() => seletor.mockRestore())
}

test('finished pages become the site, with their licence and without the sources that nobody needs', async () => {
  await baixado({
    ...{ 'package.json': '{"scripts":{"build":"gulp"}}', LICENSE: '', 'src/index.pug': '' },
    'dist/index.html': '<link rel="stylesheet" href="dist/a.css"><h1>Padaria</h1>',
    'dist/dist/a.css': '',
  })
  // The awaits run in turn, so the second request meets a name already in use and must get another
  // folder.
  const [um, outro] = [await pedir('nova'), await pedir('nova')]
  expect(um).toMatchObject({ ok: true, projeto: { name: 'Padaria', tipo: 'estatico' } })
  expect(outro).toMatchObject({ ok: true })
  const [site, segundo] = manifest.registros()
  expect(segundo!.pasta).not.toBe(site!.pasta)
  // The contents of the outer dist become the root, so dist/dist/a.css ends as dist/a.css and the
  // page's link still works. LICENSE comes from beside that folder; package.json and src stay
  // behind.
  const arquivos = ['CREDITOS.md', 'LICENSE', 'dist', 'index.html']
  expect((await readdir(site!.origem!.root)).sort()).toEqual(arquivos)
  expect(await readdir(site!.root)).toEqual(expect.arrayContaining(arquivos))
  expect(await readdir(join(site!.root, 'dist'))).toEqual(['a.css'])
})

test('a template that has to be built brings all that its build may use, which makes no pages of our files', async () => {
  const pacote = { scripts: { build: 'eleventy' }, devDependencies: { '@11ty/eleventy': '3' } }
  await baixado({ 'package.json': JSON.stringify(pacote), 'build/a.js': '', '.eleventyignore': 'rascunhos' })
  expect(await pedir('nova')).toMatchObject({ projeto: { tipo: 'vite' } })
  const { root } = manifest.registros()[0]!
  expect(await readdir(join(root, 'build'))).toEqual(['a.js'])
  // The template's own line has no line break at its end, so the added text must begin with one or
  // the two names would run together.
  expect(await readFile(join(root, '.eleventyignore'), 'utf8')).toMatch(/^rascunhos\n.claude\n/)
})

test('what else lies in the chosen folder is no part of the site', async () => {
  await baixado({ 'index.html': '' })
  await writeFile(join(pasta, 'contrato.pdf'), '')
  escolhe(pasta)
  await pedir('escolher')
  await pedir('escolher')
  // The chosen folder isn't empty, so each site gets a folder of its own inside it. dados is the
  // application's data folder from beforeEach.
  expect((await readdir(pasta)).sort()).toEqual(['Padaria', 'Padaria 2', 'contrato.pdf', 'dados'])
  for (const site of manifest.registros()) expect(await readdir(site.root)).not.toContain('contrato.pdf')
})

test('nothing comes of it without a template or without a folder', async () => {
  // No picker is mocked yet: a missing download is refused before a folder is sought.
  expect(await pedir('nova')).toEqual(recusa('baixe o modelo antes'))
  await baixado({ 'index.html': '' })
  expect(await pedir('nova', 'ana--outra')).toEqual(recusa('baixe o modelo antes'))
  escolhe()
  expect(await pedir('escolher')).toEqual(recusa('cancelado'))
  // None of the three refusals registered a site.
  expect(manifest.registros()).toEqual([])
})
