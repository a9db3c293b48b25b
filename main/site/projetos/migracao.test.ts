/*
 * Builds sites on a real disk in two earlier arrangements, opens them through the list of sites,
 * and compares the resulting files with `DEPOIS`. `antigo` and `intermediario` lay the files and
 * answer the record's paths; `aberto` writes these into a list file and loads it. Without a
 * record, `aberto` loads whatever the run before has left, as a later start would. Paths build on
 * `pasta`, which is set anew before each test.
 */
import fs from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { escrever, pastaDoTeste } from '../../../test/apoio/pasta'
import { andar } from '../../base/disco/arvore'
import { usarPastaDeDados } from '../../base/disco/dados'
import { terminarGravacoes } from '../../base/disco/disco'
import { copiarParaTrabalho } from './copia'
import { ProjectManifest } from './listaDeSites'
import type { Copiar, ProjectRecord } from './projeto'

let pasta: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
  usarPastaDeDados(pasta)
})
afterEach(async () => {
  vi.restoreAllMocks()
  await terminarGravacoes()
})

const aqui = (...partes: string[]) => join(pasta, ...partes)

/** The files, without what the list of sites says of the site. */
async function conteudo(raiz: string) {
  const achados: Record<string, string> = {}
  for await (const { rel, caminho, tipo } of andar(raiz, { pular: new Set(['site.json']) }))
    if (tipo === 'arquivo') achados[rel] = await fs.readFile(caminho, 'utf8')
  return achados
}

/**
 * Both paths are the same, which holds as long as no link lies on the way to the test's folder.
 */
const lugar = (nome: string) => ({ root: aqui(nome), realRoot: aqui(nome) })

/** The first arrangement: the agent worked in the person's own folder. */
async function antigo() {
  await escrever(pasta, { 'meu/index.html': 'a', 'meu/.mivo/settings.json': 's' })
  return lugar('meu')
}

/** The second one: a working copy among the others, with the application's files inside. */
async function intermediario() {
  // `trazerEssenciais` takes out `settings.json` and `releases` by name. It doesn't know `outro`,
  // which therefore has to stay in the working copy's `.mivo`.
  await escrever(pasta, {
    'meu/index.html': 'a',
    'copias/Loja/index.html': 'b',
    'copias/Loja/.git/HEAD': 'h',
    'copias/Loja/.mivo/settings.json': 's',
    'copias/Loja/.mivo/releases/1/x': '1',
    'copias/Loja/.mivo/outro': 'o',
  })
  return { ...lugar('copias/Loja'), origem: lugar('meu') }
}

/**
 * With an `origem`, the official folder is copied from there and the working copy is moved: 'a'
 * and 'b'. Without one, both come from the person's folder, so both hold 'a'.
 */
const DEPOIS = {
  antigo: { 'Loja/index.html': 'a', 'Loja - Copy/index.html': 'a', 'mivo essentials/settings.json': 's' },
  intermediario: {
    'Loja/index.html': 'a',
    'Loja - Copy/index.html': 'b',
    'Loja - Copy/.git/HEAD': 'h',
    'Loja - Copy/.mivo/outro': 'o',
    'mivo essentials/settings.json': 's',
    'mivo essentials/releases/1/x': '1',
  },
}

async function aberto(record?: Partial<ProjectRecord>) {
  if (record) {
    const { ino, dev } = await fs.stat(record.realRoot!)
    // The numbers are the folder's real ones, so the record fits the disk. What the test gives
    // comes last and can replace the name.
    const inteiro = { id: 'x', name: 'Loja', createdAt: '2024', fingerprint: { ino, dev }, ...record }
    await escrever(pasta, { 'projects.json': JSON.stringify({ version: 1, projects: [inteiro] }) })
  }
  const manifest = new ProjectManifest(aqui('projects.json'), pasta)
  await manifest.load()
  return { manifest, preparar: (copiar: Copiar) => manifest.garantirCopia('x', copiar) }
}

const CASOS = [
  ['antigo', antigo],
  ['intermediario', intermediario],
] as const

test.each(CASOS)(
  'a site of the arrangement "%s" is brought into its project folder, once',
  async (qual, fazer) => {
    const { manifest, preparar } = await aberto(await fazer())
    const meu = await conteudo(aqui('meu'))
    const copiar = vi.fn(copiarParaTrabalho)
    // The second call begins before the first has ended. It must get the same record and not make
    // a second project folder beside "Loja".
    const [site, segunda] = await Promise.all([preparar(copiar), preparar(copiar)])
    expect(segunda).toEqual(site)
    expect(site).toMatchObject({
      ...lugar('projetos/Loja/Loja - Copy'),
      origem: lugar('projetos/Loja/Loja'),
      importadoDe: aqui('meu'),
      pasta: aqui('projetos/Loja'),
    })
    expect(await manifest.verify('x')).toEqual(site)
    expect(await fs.readdir(aqui('projetos'))).toEqual(['Loja'])
    expect(await conteudo(aqui('projetos/Loja'))).toEqual(DEPOIS[qual])
    expect(await conteudo(aqui('meu'))).toEqual(meu)

    // From here on the site is in order: opening it again may neither copy anything nor write the
    // list, which its time would show.
    const { mtimeMs } = await fs.stat(aqui('projects.json'))
    copiar.mockClear()
    expect(await (await aberto()).preparar(copiar)).toEqual(site)
    expect((await fs.stat(aqui('projects.json'))).mtimeMs).toBe(mtimeMs)
    expect(copiar).not.toHaveBeenCalled()
  },
)

/** Nothing on the disk changes any more after so many steps, as when the machine stops. */
function pararApos(passos: number) {
  // One count for all seven functions: with 2, the first two calls work, and the third and all
  // later ones fail before they touch the disk.
  let restam = passos
  for (const nome of ['mkdir', 'copyFile', 'writeFile', 'rename', 'rm', 'rmdir', 'unlink'] as const) {
    const real = fs[nome] as (...args: unknown[]) => Promise<unknown>
    vi.spyOn(fs, nome as 'rm').mockImplementation(async (...args) => {
      if (restam-- <= 0) throw new Error('parou')
      await real(...args)
    })
  }
}

test.each(CASOS)(
  'a move of the arrangement "%s" that stops anywhere is finished later',
  async (qual, fazer) => {
    // Each round starts from nothing and lets one more step through, until a round gets to its
    // end. So every stopping point before that has its turn.
    let passos = 0
    for (let inteira = false; !inteira; passos++) {
      for (const nome of await fs.readdir(pasta)) await fs.rm(aqui(nome), { recursive: true })
      const { preparar } = await aberto(await fazer())
      const meu = await conteudo(aqui('meu'))
      pararApos(passos)
      inteira = await preparar(copiarParaTrabalho).then(
        () => true,
        () => false,
      )
      // The next opening needs a disk that works, and the next round must wrap the real functions,
      // not this round's mocks.
      vi.restoreAllMocks()
      const { pasta: onde } = await (await aberto()).preparar(copiarParaTrabalho)
      expect(await conteudo(onde!)).toEqual(DEPOIS[qual])
      expect(await conteudo(aqui('meu'))).toEqual(meu)
    }
    // If the mocks caught nothing, the first round would already succeed and leave 1 here.
    expect(passos).toBeGreaterThan(10)
  },
)

test('a site keeps the folder that it got when other names would still do', async () => {
  await escrever(pasta, {
    'projetos/loja.app/loja.app/index.html': 'a',
    'projetos/loja.app/loja.app - Copy/index.html': 'b',
  })
  // The record lacks `pasta`, so `estaArrumado` denies it, although the folders already lie where
  // they belong.
  const { preparar } = await aberto({
    name: 'loja.app',
    ...lugar('projetos/loja.app/loja.app - Copy'),
    origem: lugar('projetos/loja.app/loja.app'),
  })
  expect(await preparar(copiarParaTrabalho)).toMatchObject({
    ...lugar('projetos/loja.app/loja.app - Copy'),
    origem: lugar('projetos/loja.app/loja.app'),
  })
  expect(await fs.readdir(aqui('projetos'))).toEqual(['loja.app'])
  // The two folders from before and the essentials; a second copy under another name would make it
  // four.
  expect(await fs.readdir(aqui('projetos/loja.app'))).toHaveLength(3)
})

test('a working copy that comes from another disk is copied with its history, and the old one stays', async () => {
  const { preparar } = await aberto(await intermediario())
  const rename = fs.rename
  vi.spyOn(fs, 'rename').mockImplementation(async (de, para) => {
    // Only the move of the whole working copy fails. `levar` copies for this code alone and passes
    // on any other error.
    if (de === aqui('copias/Loja')) throw Object.assign(new Error('EXDEV'), { code: 'EXDEV' })
    await rename(de, para)
  })
  const { pasta: onde, realRoot } = await preparar(copiarParaTrabalho)
  expect([realRoot, await conteudo(onde!)]).toEqual([aqui('projetos/Loja/Loja - Copy'), DEPOIS.intermediario])
  expect(await conteudo(aqui('copias/Loja'))).toMatchObject({ 'index.html': 'b', '.git/HEAD': 'h' })
})
