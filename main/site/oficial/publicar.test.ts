/*
 * Runs publishing and undoing on real folders in a temporary place, and judges them by what the
 * disk holds afterwards. A test fills the working copy and the official folder, calls the
 * functions under test, and compares whole folder contents, the log and the list of snapshots.
 * Failing disks are played by replacing single file operations, and a sudden end by rewriting log
 * and folder by hand. Git comes in only with the last group; elsewhere null is passed, so
 * publications have no checkpoint.
 */
import fs, { mkdir, readdir, readFile, rm, stat, symlink, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { type Arquivos, escrever, ligar, pastaDoTeste } from '../../../test/apoio/pasta'
import { findGit } from '../../aplicativo/maquina/git'
import { andar } from '../../base/disco/arvore'
import { comBarras } from '../../base/disco/caminhos'
import { checkpoint, type GitDeps, initRepo, rollback } from '../../base/git/checkpoints'
import type { ProjectRecord } from '../projetos/projeto'
import { desfazerInterrompidos } from './passo'
import { desfazerPublicacao, estadoDaPublicacao, publicar } from './publicar'

// With `spy` the real operations go on working, yet each export can be given another behaviour
// later. `falhar` depends on this, as the exports of a module can't be replaced directly.
vi.mock('node:fs/promises', { spy: true })

let raiz: string
let realRoot: string
let oficial: string
let site: ProjectRecord

// The two folders are siblings whose names end differently, so a path ending in `Loja/z.html` is
// the official file and one ending in `Copy/z.html` the working copy's. The failure cases tell
// them apart by that.
beforeEach(async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  raiz = await pastaDoTeste()
  realRoot = join(raiz, 'Loja - Copy')
  oficial = join(raiz, 'Loja')
  const lugar = (root: string) => ({ root, realRoot: root })
  site = {
    id: 'a',
    name: 'Loja',
    ...lugar(realRoot),
    fingerprint: { dev: 0, ino: 0 },
    createdAt: '',
    origem: lugar(oficial),
  }
  for (const pasta of [realRoot, oficial]) await mkdir(pasta)
})
// Single tests stop the clock, break file operations or change `HOME`; left in place, these would
// reach the next test.
afterEach(() => {
  vi.useRealTimers()
  vi.resetAllMocks()
  vi.unstubAllEnvs()
})

/** Leaves exactly these files in a folder. */
async function por(pasta: string, arquivos: Arquivos) {
  await rm(pasta, { recursive: true, force: true })
  await mkdir(pasta)
  await escrever(pasta, arquivos)
}

/** Every file with its text, and every empty folder. */
async function ver(pasta: string): Promise<Arquivos> {
  const achados: Arquivos = {}
  // A link is listed as `->` without reading what it points to, and an empty folder gets an entry
  // ending in a slash. So a link left in place or a folder that should have gone makes a
  // comparison fail.
  for await (const { rel, caminho, tipo } of andar(pasta)) {
    if (tipo === 'arquivo') achados[rel] = await readFile(caminho, 'utf8')
    else if (tipo === 'atalho') achados[rel] = '->'
    else if ((await readdir(caminho)).length === 0) achados[`${rel}/`] = ''
  }
  return achados
}

async function situacao() {
  const estado = await estadoDaPublicacao(site, null)
  if (!estado.ok) throw new Error(estado.motivo)
  return estado
}
/**
 * Before the first snapshot the folder doesn't exist, which counts as none.
 */
const instantaneos = () => readdir(join(raiz, 'mivo essentials', 'instantaneos')).catch(() => [])

/**
 * Entries that publishing must leave alone in the official folder: they are missing from the
 * working copy and still have to survive.
 */
const NOSSOS = { '.git/HEAD': 'x', 'sub/CLAUDE.md': 'x', 'mivo-estudos/a': 'x' }

test('publishing makes the site equal to the working copy, and undoing it brings back what was there', async () => {
  const antes = { 'index.html': 'um', 'igual.css': 'a', 'velha/pagina.html': 'velha', ...NOSSOS }
  await por(oficial, antes)
  await por(realRoot, {
    'index.html': 'dois',
    'igual.css': 'a',
    'nova/pagina.html': 'nova',
    'CLAUDE.md': 'meu',
  })
  await symlink(raiz, join(realRoot, 'atalho'), 'junction')
  expect((await situacao()).pendente).toBe(true)

  // Written are `index.html` and `nova/pagina.html`, removed is `velha/pagina.html`. The equal
  // `igual.css`, the working copy's own `CLAUDE.md` and the link count for nothing.
  expect(await publicar(site, null)).toEqual({ ok: true, escritos: 2, removidos: 1 })
  const depois = { 'index.html': 'dois', 'igual.css': 'a', 'nova/pagina.html': 'nova', ...NOSSOS }
  expect(await ver(oficial)).toEqual(depois)
  const { pendente, publicacoes } = await situacao()
  expect(pendente).toBe(false)
  expect(publicacoes).toEqual([
    {
      id: expect.any(String),
      quando: expect.any(String),
      sha: null,
      escritos: 2,
      removidos: 1,
      instantaneo: expect.any(String),
    },
  ])
  expect(await publicar(site, null)).toEqual({ ok: false, motivo: 'não há alteração para publicar' })
  expect(await instantaneos()).toEqual([publicacoes[0]!.id])

  // The second round finds the folder already restored and must still answer 3: the number is that
  // of the files in the snapshot, not of the changes made.
  for (let vez = 0; vez < 2; vez++) {
    expect(await desfazerPublicacao(site, publicacoes[0]!.id)).toEqual({ ok: true, restaurados: 3 })
    expect(await ver(oficial)).toEqual(antes)
  }
  expect((await situacao()).publicacoes).toEqual([{ ...publicacoes[0], desfeita: true }])
  // Ids are timestamps, so sorting puts the publication's snapshot first and the one taken by the
  // first undo second. That one holds the site as it was published.
  const [, desfeito] = (await instantaneos()).sort()
  expect(await ver(join(raiz, 'mivo essentials/instantaneos', desfeito!))).toMatchObject({
    'nova/pagina.html': 'nova',
  })
})

test('a change that neither size nor time tells is published', async () => {
  const antiga = new Date(2020, 0)
  for (const pasta of [realRoot, oficial]) {
    await por(pasta, { 'index.html': 'um' })
    await fs.utimes(join(pasta, 'index.html'), antiga, antiga)
  }
  expect((await situacao()).pendente).toBe(false)
  // `oi` has as many bytes as `um`, and the next line sets the same old time again, so only
  // reading the contents shows the difference.
  await writeFile(join(realRoot, 'index.html'), 'oi')
  await fs.utimes(join(realRoot, 'index.html'), antiga, antiga)
  expect((await situacao()).pendente).toBe(true)
  expect(await publicar(site, null)).toMatchObject({ ok: true, escritos: 1 })
})

test('a look into a folder changes no site, and keeps no folder from going', async () => {
  await por(realRoot, { 'sobre/index.html': 'a' })
  await publicar(site, null)
  for (const rel of ['.DS_Store', 'sobre/.DS_Store'])
    for (const raiz of [realRoot, oficial]) await writeFile(join(raiz, rel), raiz)
  expect((await situacao()).pendente).toBe(false)
  // The folder `sobre` must give way to a file of that name although a `.DS_Store` is still in it.
  // Only `sobre/index.html` counts as removed, and `Thumbs.db` isn't copied.
  await por(realRoot, { sobre: 'b', 'Thumbs.db': '' })
  expect(await publicar(site, null)).toMatchObject({ ok: true, escritos: 1, removidos: 1 })
  expect(await ver(oficial)).toEqual({ '.DS_Store': oficial, sobre: 'b' })
})

// In several cases the old entry stands where the new one must go, so it has to be cleared first.
// Undoing then makes the same change in the opposite direction.
test.each<[string, Arquivos, Arquivos]>([
  ['a file becomes a folder', { sobre: 'a' }, { 'sobre/index.html': 'b' }],
  ['a folder becomes a file', { 'sobre/a/index.html': 'b' }, { sobre: 'a' }],
  // This case proves something only where the system takes both names for one.
  ['a name changes its letter case', { 'Img/Logo.png': 'a' }, { 'img/logo.png': 'a' }],
  ['the site was empty', {}, { 'index.html': 'a' }],
  ['the site becomes empty', { 'a/index.html': 'a' }, {}],
])('%s, and back', async (_, antes, depois) => {
  await por(oficial, antes)
  await por(realRoot, depois)
  expect(await publicar(site, null)).toMatchObject({ ok: true })
  expect(await ver(oficial)).toEqual(depois)
  const [publicacao] = (await situacao()).publicacoes
  expect(await desfazerPublicacao(site, publicacao!.id)).toMatchObject({ ok: true })
  expect(await ver(oficial)).toEqual(antes)
})

test('a link in the official folder is replaced, never written through', async () => {
  const fora = { 'a.png': 'da pessoa', 'b.html': 'da pessoa' }
  await por(join(raiz, 'fora'), fora)
  await por(realRoot, { 'img/a.png': 'do site', 'img/c.png': 'do site', 'b.html': 'do site' })
  // Written through this link, `img/a.png` would overwrite the person's own file and `img/c.png`
  // would turn up in their folder.
  await symlink(join(raiz, 'fora'), join(oficial, 'img'), 'junction')
  await ligar(join(raiz, 'fora', 'b.html'), join(oficial, 'b.html'))
  expect(await publicar(site, null)).toMatchObject({ ok: true })
  expect(await ver(oficial)).toEqual(await ver(realRoot))
  expect(await ver(join(raiz, 'fora'))).toEqual(fora)

  // If the official folder is itself a link, publishing is refused as a whole, and the folder it
  // leads to stays as it is.
  await rm(oficial, { recursive: true })
  await symlink(join(raiz, 'fora'), oficial, 'junction')
  expect(await publicar(site, null)).toMatchObject({ ok: false })
  expect(await ver(join(raiz, 'fora'))).toEqual(fora)
})

describe('a failure halfway leaves the published site as it was', () => {
  type Operacao = 'copyFile' | 'readdir' | 'rename' | 'rm'

  /** Makes an operation fail for paths that end like this, as a full disk does, until what it answers is called. */
  async function falhar(operacao: Operacao, fim: string) {
    // The untouched module is needed for paths that don't match: calling the replaced operation
    // from inside its own replacement would go round without end.
    const real = await vi.importActual<typeof fs>('node:fs/promises')
    // Any text argument may match, so for a copy or a rename both source and destination count.
    // Slashes are made alike first, for the endings to fit on Windows too.
    const meio = (...args: unknown[]) =>
      args.some(arg => typeof arg === 'string' && comBarras(arg).endsWith(fim))
        ? Promise.reject(Object.assign(new Error('ENOSPC'), { code: 'ENOSPC' }))
        : (real[operacao] as (...args: unknown[]) => Promise<unknown>)(...args)
    // The default export and the module's named exports are separate objects, and code may use
    // either, so both get the failure.
    const espioes = [fs, await import('node:fs/promises')].map(modulo =>
      vi.mocked(modulo[operacao] as typeof fs.rename).mockImplementation(meio as typeof fs.rename),
    )
    return () => espioes.forEach(espiao => void espiao.mockReset())
  }

  const ANTES = { 'a.html': 'um', 'b/velha.html': 'um', 'z.html': 'um' }
  const DEPOIS = { 'a.html': 'dois', 'b/c/nova.html': 'dois', 'z.html': 'dois' }
  const GUARDAR = 'não consegui guardar o estado atual do site'
  const APLICAR = 'não consegui aplicar as alterações no site'

  // The message tells the phase. An unreadable `Copy/b/c` gives `APLICAR`: the first comparison
  // takes its failure as "not equal", the snapshot succeeds, and only the second comparison lets
  // the error out. The log is written before any file of the site, so its failure also comes under
  // `APLICAR`.
  test.each<[string, Operacao, string, string]>([
    ['a snapshot without room', 'copyFile', 'Loja/z.html', GUARDAR],
    ['a full disk', 'copyFile', 'Copy/z.html', APLICAR],
    ['a file that another program holds', 'rm', 'Loja/b/velha.html', APLICAR],
    ['a file that can’t be put in place', 'rename', 'Loja/z.html', APLICAR],
    ['a folder of the working copy that can’t be read', 'readdir', 'Copy/b/c', APLICAR],
    ['a log that can’t be written', 'rename', 'publicacoes.json', APLICAR],
  ])('publishing: %s', async (_, operacao, fim, motivo) => {
    await por(oficial, ANTES)
    await por(realRoot, DEPOIS)
    const passar = await falhar(operacao, fim)
    expect(await publicar(site, null)).toEqual({ ok: false, motivo })
    passar()
    expect(await ver(oficial)).toEqual(ANTES)
    expect(await situacao()).toMatchObject({ pendente: true, publicacoes: [] })
    // The snapshot taken for a publication that came to nothing must go with it.
    expect(await instantaneos()).toEqual([])
  })

  test('what can’t be put back keeps nothing else from it, and can be undone later', async () => {
    await por(oficial, ANTES)
    await por(realRoot, DEPOIS)
    // The failing rename stops the publication, and the failing removal then hinders the way back.
    // `a.html` and `b/velha.html` must return all the same, with only `nova.html` left over.
    const passar = [await falhar('rename', 'Loja/z.html'), await falhar('rm', 'nova.html')]
    expect(await publicar(site, null)).toEqual({ ok: false, motivo: APLICAR })
    for (const passa of passar) passa()
    expect(await ver(oficial)).toEqual({ ...ANTES, 'b/c/nova.html': 'dois' })
    // The publication is still listed because its step wasn't fully undone; that entry is what
    // makes the later undo possible.
    const [publicacao] = (await situacao()).publicacoes
    expect(await desfazerPublicacao(site, publicacao!.id)).toMatchObject({ ok: true })
    expect(await ver(oficial)).toEqual(ANTES)
  })

  test('undoing: a full disk, and a snapshot that is gone', async () => {
    await por(oficial, ANTES)
    await por(realRoot, DEPOIS)
    await publicar(site, null)
    const [publicacao] = (await situacao()).publicacoes
    const { id, instantaneo } = publicacao!
    const recusa = { ok: false, motivo: 'não consegui restaurar o site' }

    // The id in the path limits the failure to copies that touch this publication's snapshot; the
    // one that the undo takes for itself has another id.
    const passar = await falhar('copyFile', `${id}/z.html`)
    expect(await desfazerPublicacao(site, id)).toEqual(recusa)
    passar()
    expect(await ver(oficial)).toEqual(DEPOIS)

    // A missing snapshot must be an error. Taken for an empty folder, it would have the whole site
    // removed.
    await rm(instantaneo, { recursive: true })
    expect(await desfazerPublicacao(site, id)).toEqual(recusa)
    expect(await ver(oficial)).toEqual(DEPOIS)
    expect((await situacao()).publicacoes).toEqual([publicacao])
  })
})

describe('a step that a sudden end cut off is undone', () => {
  const ANTES = { 'a.html': 'um', 'b.html': 'um', 'velha.html': 'um' }
  const DEPOIS = { 'a.html': 'dois', 'b.html': 'dois', 'nova.html': 'dois' }
  const arquivoDoLog = () => join(raiz, 'mivo essentials', 'publicacoes.json')

  /** Leaves log and folder as a kill in the middle of the latest step would. */
  async function cortar(id: string): Promise<void> {
    const log = JSON.parse(await readFile(arquivoDoLog(), 'utf8'))
    // The newest snapshot belongs to the latest step: after publishing it is the publication's
    // own, after undoing the one taken just before the undo.
    const [volta] = (await instantaneos()).sort().reverse()
    for (const publicacao of log)
      if (publicacao.id === id) Object.assign(publicacao, { emCurso: { volta }, desfeita: undefined })
    await writeFile(arquivoDoLog(), JSON.stringify(log))
    // Neither the old state nor the new: `a.html` is old, `b.html` and `nova.html` are new, and
    // `velha.html` is gone.
    await por(oficial, { 'a.html': 'um', 'b.html': 'dois', 'nova.html': 'dois' })
  }

  test('publishing', async () => {
    await por(oficial, ANTES)
    await por(realRoot, DEPOIS)
    await publicar(site, null)
    // Here `volta` equals the publication's id, so the entry leaves the log altogether.
    await cortar((await situacao()).publicacoes[0]!.id)
    await desfazerInterrompidos([site])
    expect(await ver(oficial)).toEqual(ANTES)
    expect((await situacao()).publicacoes).toEqual([])
    expect(await instantaneos()).toEqual([])
  })

  test('undoing a publication', async () => {
    await por(oficial, ANTES)
    await por(realRoot, DEPOIS)
    await publicar(site, null)
    const { publicacoes } = await situacao()
    await desfazerPublicacao(site, publicacoes[0]!.id)
    // Here `volta` differs from the publication's id, so the entry stays, only without its step,
    // and the site returns to its published state.
    await cortar(publicacoes[0]!.id)
    await desfazerInterrompidos([site])
    expect(await ver(oficial)).toEqual(DEPOIS)
    expect(await situacao()).toMatchObject({ pendente: false, publicacoes })
  })
})

test('of two Mivos that publish at once the second finds nothing to do, and the snapshot is whole', async () => {
  const todas = (texto: string) =>
    Object.fromEntries(Array.from({ length: 60 }, (_, i) => [`${i}.html`, texto]))
  await por(oficial, todas('um'))
  await por(realRoot, todas('dois'))
  // The second call must compare only after the first is done. Otherwise it could publish again,
  // or take a snapshot of a folder with `um` and `dois` mixed, which the undo below would show.
  const feitas = await Promise.all([1, 2].map(() => publicar(site, null)))
  expect(feitas).toContainEqual({ ok: true, escritos: 60, removidos: 0 })
  expect(feitas).toContainEqual({ ok: false, motivo: 'não há alteração para publicar' })
  const [publicacao] = (await situacao()).publicacoes
  expect(await desfazerPublicacao(site, publicacao!.id)).toMatchObject({ ok: true })
  expect(await ver(oficial)).toEqual(todas('um'))
})

test('what a sudden end left of a snapshot neither stays nor gets into the next one', async () => {
  await por(oficial, { 'index.html': 'um' })
  await por(realRoot, { 'index.html': 'dois' })
  const essenciais = join(raiz, 'mivo essentials')
  await mkdir(essenciais)
  // Stands for a snapshot cut off while it was being made. Its `velha.html` must not show up in
  // the next one.
  await por(join(essenciais, 'instantaneos.mivo~'), { 'velha.html': 'pela metade' })
  await publicar(site, null)
  expect((await readdir(essenciais)).sort()).toEqual(['instantaneos', 'publicacoes.json'])
  const [publicacao] = (await situacao()).publicacoes
  expect(await ver(publicacao!.instantaneo)).toEqual({ 'index.html': 'um' })
})

test('what stays as it is takes up room in one snapshot only', async () => {
  for (const texto of ['um', 'dois', 'tres', 'quatro']) {
    await por(realRoot, { 'index.html': texto, 'node_modules/grande.js': 'igual' })
    await publicar(site, null)
  }
  const numeros = async (rel: string) => {
    // The oldest of the four publications is left out: its snapshot is of the empty site and has
    // neither file. The other three hold `um`, `dois` and `tres`, hence three inodes for
    // `index.html` but a single shared one for the file that stayed equal.
    const pastas = (await situacao()).publicacoes.slice(0, 3).map(({ instantaneo }) => instantaneo)
    const inos = await Promise.all(pastas.map(async pasta => (await stat(join(pasta, rel))).ino))
    return new Set(inos).size
  }
  expect([await numeros('node_modules/grande.js'), await numeros('index.html')]).toEqual([1, 3])
})

test('publications of the same moment have a snapshot each', async () => {
  // Only `Date` stands still, while timers and the disk go on. Ids that would be the same move on
  // by a millisecond, from `000` to `002`.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-01-31T12:30:00Z') })
  for (const texto of ['um', 'dois', 'tres']) {
    await por(realRoot, { 'index.html': texto })
    await publicar(site, null)
  }
  const { publicacoes } = await situacao()
  expect(publicacoes.map(({ id }) => id).sort()).toEqual(
    ['000', '001', '002'].map(ms => `2026-01-31T12-30-00-${ms}Z`),
  )
  // The log is newest first: entry 0 published `tres` over `dois`, and entry 1 published `dois`
  // over `um`.
  for (const [i, antes] of ['dois', 'um'].entries()) {
    await desfazerPublicacao(site, publicacoes[i]!.id)
    expect(await ver(oficial)).toEqual({ 'index.html': antes })
  }
})

test('the log may come from anywhere: only snapshots of this site are restored', async () => {
  await por(realRoot, { 'index.html': 'um' })
  await publicar(site, null)
  const arquivo = join(raiz, 'mivo essentials', 'publicacoes.json')
  const [publicacao] = JSON.parse(await readFile(arquivo, 'utf8'))
  await por(join(raiz, 'fora'), { 'segredo.txt': 'x' })
  const fora = { ...publicacao, instantaneo: join(raiz, 'fora') }
  // The `null` and the entry whose id is a path are dropped on reading; joined to the snapshots
  // folder, `../../fora` would lead to `fora`. The last has a good id but a foreign path, which is
  // ignored, so the empty site returns and not `segredo.txt`.
  await writeFile(arquivo, JSON.stringify([null, { ...fora, id: '../../fora' }, fora]))

  expect(await desfazerPublicacao(site, '../../fora')).toEqual({
    ok: false,
    motivo: 'publicação desconhecida',
  })
  expect(await desfazerPublicacao(site, publicacao.id)).toMatchObject({ ok: true })
  expect(await ver(oficial)).toEqual({})
})

describe('with git', () => {
  let git: GitDeps
  beforeEach(async () => {
    // Git looks for the user's settings in `HOME`, so those of the machine don't affect the
    // result.
    vi.stubEnv('HOME', raiz)
    git = { gitPath: (await findGit())! }
    await initRepo(git, realRoot)
  })

  const mudar = async (texto: string) => {
    await writeFile(join(realRoot, 'index.html'), texto)
    return checkpoint(git, realRoot, texto)
  }
  const marcados = async () => {
    const estado = await estadoDaPublicacao(site, git)
    return estado.ok && estado.pontos.filter(({ publicado }) => publicado).map(({ label }) => label)
  }

  test('the published checkpoint and all before it are marked, by the latest publication not undone', async () => {
    await mudar('um')
    await publicar(site, git)
    await mudar('dois')
    expect(await marcados()).toEqual(['um', 'projeto criado'])
    await publicar(site, git)
    await mudar('tres')
    // As git does by itself once a repository is large.
    await writeFile(join(realRoot, '.git/config'), '[core]\nabbrev = 12\n')
    // The listing now has hashes of 12 digits, so finding the published checkpoint can't rest on
    // the logged text being equal to the listed one.
    expect(await marcados()).toEqual(['dois', 'um', 'projeto criado'])
    await desfazerPublicacao(site, (await situacao()).publicacoes[0]!.id)
    expect(await marcados()).toEqual(['um', 'projeto criado'])
  })

  test('a site that came in without a mark gets it as long as nothing has changed', async () => {
    // This first look is also what sets the mark, since both folders are still without pages.
    // Later, `um` is a pending change and the mark stays where it was.
    expect(await marcados()).toEqual(['projeto criado'])
    await mudar('um')
    expect(await marcados()).toEqual(['projeto criado'])
  })

  test('who returns to a checkpoint from before the published one still sees what of it is published', async () => {
    const um = await mudar('um')
    await mudar('dois')
    await publicar(site, git)
    // The published `dois` is no longer in the current history. The latest point in common with it
    // is `um`, and remains so once `outro` is built on top.
    await rollback(git, realRoot, um!)
    expect(await marcados()).toEqual(['um', 'projeto criado'])
    await mudar('outro')
    expect(await marcados()).toEqual(['um', 'projeto criado'])
  })
})
