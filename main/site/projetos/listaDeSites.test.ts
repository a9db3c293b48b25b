/*
 * Runs the site registry against a real folder on disk: registering, verifying, removing, taking
 * up again, and making up for a lost registry. `beforeEach` gives each test a data folder in
 * `pasta` and a loaded registry in `manifest`. The helpers look at these two variables when they
 * are called, so a test that assigns a new value redirects them as well. A restart is played by
 * `aberto`: the new instance has none of the old one's memory and knows only what the disk tells.
 */
import fs from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { comBarras } from '../../base/disco/caminhos'
import { usarPastaDeDados } from '../../base/disco/dados'
import { terminarGravacoes } from '../../base/disco/disco'
import { copiarParaTrabalho } from './copia'
import { ProjectManifest } from './listaDeSites'
import { CopiaAusenteError, ProjectMovedError, type ProjectRecord, UnknownProjectError } from './projeto'

let pasta: string
let manifest: ProjectManifest
// The data folder has to be set before `aberto`: the registry gets its own file path, but looks
// for project folders through `emDados`.
beforeEach(async () => {
  pasta = await pastaDoTeste()
  usarPastaDeDados(pasta)
  manifest = await aberto()
})
afterEach(terminarGravacoes)

const aqui = (...partes: string[]) => join(pasta, ...partes)

/** The registry as a new start of the application reads it. */
async function aberto() {
  // The second argument is the home folder that `list` shortens to `~`. Here it is the data folder
  // itself, hence the expected `~/projetos/Loja/Loja - Copy`.
  const novo = new ProjectManifest(aqui('projects.json'), pasta)
  await novo.load()
  return novo
}

/**
 * The page's text is its own path, such as `projetos/Loja/Loja`, so a copy still tells which
 * folder it came from.
 */
async function pagina(...partes: string[]) {
  await fs.mkdir(aqui(...partes), { recursive: true })
  await fs.writeFile(aqui(...partes, 'index.html'), partes.join('/'))
  return aqui(...partes)
}

const registrar = (origemRoot: string, name = 'Loja') =>
  manifest.registrarComCopia({
    origemRoot,
    name,
    copiar: copiarParaTrabalho,
    extras: { tipo: 'estatico' },
  })

/**
 * Goes past the registry's memory and its checks to the stored file, so it shows what the next
 * start would find.
 */
const guardados = async (): Promise<ProjectRecord[]> =>
  JSON.parse(await fs.readFile(aqui('projects.json'), 'utf8')).projects

describe('registration', () => {
  test("copies the person's folder into a project folder of its own, and is there at the next start", async () => {
    const site = await registrar(await pagina('meu'))
    expect(site).toMatchObject({
      root: aqui('projetos/Loja/Loja - Copy'),
      origem: { root: aqui('projetos/Loja/Loja') },
      pasta: aqui('projetos/Loja'),
      importadoDe: aqui('meu'),
      tipo: 'estatico',
    })
    expect((await fs.readdir(aqui('projetos/Loja'))).sort()).toEqual([
      'Loja',
      'Loja - Copy',
      'mivo essentials',
    ])
    // The page went from `meu` to `Loja` and from there to `Loja - Copy`, so its text proves both
    // steps.
    expect(await fs.readFile(join(site.realRoot, 'index.html'), 'utf8')).toBe('meu')
    const depois = await aberto()
    expect(await depois.verify(site.id)).toEqual(site)
    expect(await depois.list()).toEqual([
      {
        id: site.id,
        name: 'Loja',
        createdAt: site.createdAt,
        displayPath: join('~', 'projetos', 'Loja', 'Loja - Copy'),
        tipo: 'estatico',
        logo: null,
      },
    ])
  })

  test('takes a folder that is in the place of an official one, but only once', async () => {
    const oficial = await pagina('projetos', 'Loja', 'Loja')
    // Both calls may find the folder free while they wait for the disk, but `tomarPronta` checks
    // `tomadas` and adds to it without a wait in between. One wins, and the other falls back to
    // `pastaLivre`.
    const sites = await Promise.all([registrar(oficial), registrar(oficial)])
    sites.push(await registrar(oficial))
    // Either of the two calls may win, so the results are keyed by folder. A missing `importadoDe`
    // marks the folder that was taken as it stood.
    expect(Object.fromEntries(sites.map(({ pasta, importadoDe }) => [pasta, importadoDe]))).toEqual({
      [aqui('projetos/Loja')]: undefined,
      [aqui('projetos/Loja (2)')]: oficial,
      [aqui('projetos/Loja (3)')]: oficial,
    })
  })

  test('leaves alone the folder of a site that was forgotten, and of one whose files are gone', async () => {
    const oficial = await pagina('projetos', 'Loja', 'Loja')
    const { id } = await registrar(oficial)
    expect([await manifest.remover(id), await manifest.remover(id)]).toEqual([true, false])
    // A new instance has an empty `tomadas`, and the list no longer names the site. Only what lies
    // in `projetos/Loja` can still keep it from being taken.
    manifest = await aberto()
    expect(await registrar(oficial)).toMatchObject({ pasta: aqui('projetos/Loja (2)') })

    // Now the reverse: the list still has the site of `Loja (2)`, but its files are gone.
    // `temDono` goes by the record, so the folder made anew there is only read, and the copy goes
    // to the free `projetos/Loja`.
    await fs.rm(aqui('projetos'), { recursive: true })
    manifest = await aberto()
    expect(await registrar(await pagina('projetos', 'Loja (2)', 'Loja'))).toMatchObject({
      pasta: aqui('projetos/Loja'),
    })
  })

  test('takes a removed site up where it lies, by whichever of its folders, but only once', async () => {
    const { id, root } = await registrar(await pagina('meu'))
    await fs.writeFile(join(root, 'index.html'), 'meu trabalho')
    const retomar = (onde: string) => manifest.retomar(onde, { name: 'Bar' })
    expect(await retomar(root)).toBeNull()
    // `retomar` keeps only the first part of the path below `projetos`, so the working copy, the
    // project folder and a file deep inside all lead to `projetos/Loja`.
    for (const onde of [root, aqui('projetos/Loja'), aqui('projetos/Loja/Loja/index.html')]) {
      await manifest.remover(id)
      manifest = await aberto()
      expect(await retomar(aqui('projetos'))).toBeNull()
      expect(await retomar(aqui('meu'))).toBeNull()
      // The record kept in the site's folder supplies `id`, `root` and `tipo`; the name comes from
      // the call and wins over the stored `Loja`.
      expect(await retomar(onde)).toMatchObject({ id, name: 'Bar', root, tipo: 'estatico' })
      expect(await retomar(onde)).toBeNull()
      expect((await (await aberto()).verify(id)).root).toBe(root)
    }
    expect(await fs.readFile(join(root, 'index.html'), 'utf8')).toBe('meu trabalho')

    await manifest.remover(id)
    const outro = await aberto()
    // Two instances add the same site at once. Each change first filters out the id and then
    // appends the record, so whichever comes second replaces the entry instead of doubling it.
    await Promise.all([retomar(root), outro.retomar(root, { name: 'Bar' })])
    expect((await aberto()).registros()).toHaveLength(1)
  })

  test('takes up the site of a project folder that the person has renamed', async () => {
    const { id, pasta: antes } = await registrar(await pagina('meu'))
    // The list still holds the old path. Because that no longer resolves to the registered
    // `realRoot`, `retomar` goes on and replaces the record instead of answering null.
    await fs.rename(antes!, aqui('projetos/Antiga'))
    expect(await manifest.retomar(aqui('projetos/Antiga'), { name: 'Loja' })).toMatchObject({ id })
    expect((await aberto()).registros()).toMatchObject([{ id, pasta: aqui('projetos/Antiga') }])
    expect((await manifest.verify(id)).pasta).toBe(aqui('projetos/Antiga'))
  })

  test('that finds no room for the second copy leaves neither a site nor the first one', async () => {
    // The copy to the official folder succeeds and only the second one, to the working copy,
    // fails, so there is something to clean up.
    const semLugar = async (de: string, para: string) => {
      if (para.endsWith(' - Copy')) throw new Error('ENOSPC')
      await copiarParaTrabalho(de, para)
    }
    const meu = await pagina('meu')
    const dados = { name: 'Loja', copiar: semLugar }
    await expect(manifest.registrarComCopia({ ...dados, origemRoot: meu })).rejects.toThrow('ENOSPC')
    expect(await fs.readdir(aqui('projetos'))).toEqual([])
    expect(manifest.registros()).toEqual([])

    // This time the official folder is the person's own, taken as it stood. The cleanup that
    // deletes the project folder must be skipped, or their only files would go with it.
    const oficial = await pagina('projetos', 'Bar', 'Bar')
    const pronta = manifest.registrarComCopia({ ...dados, name: 'Bar', origemRoot: oficial })
    await expect(pronta).rejects.toThrow('ENOSPC')
    expect(await fs.readdir(oficial)).toEqual(['index.html'])
  })

  test('that can’t be stored leaves no site, which would be gone at the next start', async () => {
    const meu = await pagina('meu')
    // The registry's path runs through `index.html`, which is a file, so its folder can't be made.
    // The failure comes after both copies are done, and they have to go again.
    manifest = new ProjectManifest(join(meu, 'index.html', 'projects.json'), pasta)
    await expect(registrar(meu)).rejects.toThrow('EEXIST')
    expect(manifest.registros()).toEqual([])
    expect(await fs.readdir(aqui('projetos'))).toEqual([])
  })

  test('many at once lose no site, and the file before the latest change is kept', async () => {
    const meu = await pagina('meu')
    const sites = await Promise.all(Array.from({ length: 10 }, () => registrar(meu)))
    // The ten sites share one name, so they must end up in `Loja`, `Loja (2)` and so on up to
    // `Loja (10)`.
    expect(new Set(sites.map(({ pasta }) => pasta)).size).toBe(10)
    expect((await guardados()).map(({ id }) => id).sort()).toEqual(sites.map(({ id }) => id).sort())
    await manifest.remover(sites[0]!.id)
    // The removal leaves nine sites in `projects.json`, while the copy beside it still has the ten
    // from before.
    expect(JSON.parse(await fs.readFile(aqui('projects.json.bak'), 'utf8')).projects).toHaveLength(10)
  })
})

describe('verification', () => {
  // Changes the first stored record behind the registry's back, drops the others and starts anew.
  // `JSON.stringify` omits undefined values, so `{ origem: undefined }` removes that field.
  // Answers the record as it was before.
  const mudarGuardado = async (mudanca: Partial<ProjectRecord>) => {
    const [record] = await guardados()
    await fs.writeFile(aqui('projects.json'), JSON.stringify({ projects: [{ ...record, ...mudanca }] }))
    manifest = await aberto()
    return record!
  }

  test('accepts a disk that has another number since the last start, and remembers it', async () => {
    const { id, fingerprint } = await registrar(await pagina('meu'))
    await mudarGuardado({ fingerprint: { ...fingerprint, dev: fingerprint.dev + 1 } })
    expect((await manifest.verify(id)).fingerprint).toEqual(fingerprint)
    expect((await guardados())[0]!.fingerprint).toEqual(fingerprint)
  })

  const abrir = (id: string) => manifest.garantirCopia(id, copiarParaTrabalho)

  test.each<[string, (copia: string) => Promise<unknown>]>([
    ['a link', copia => fs.symlink(aqui('outra'), copia, 'junction')],
    ['a file', copia => fs.writeFile(copia, '')],
    ['nothing', async () => {}],
  ])('refuses a working copy that was replaced by %s, and so does an opening', async (_, trocar) => {
    const { id, root } = await registrar(await pagina('meu'))
    await pagina('outra')
    // The registered folder still exists, only elsewhere, so its old path now holds something with
    // another identity.
    await fs.rename(root, aqui('levada'))
    await trocar(root)
    await expect(manifest.verify(id)).rejects.toThrow(ProjectMovedError)
    await expect(abrir(id)).rejects.toThrow(ProjectMovedError)
    // Asked once more because an opening may store a new fingerprint: the refused one must not
    // have made the replacement acceptable.
    await expect(manifest.verify(id)).rejects.toThrow(ProjectMovedError)
  })

  test('knows a folder that came back from a backup when its site is opened, or first asked for in a run', async () => {
    const { id, root } = await registrar(await pagina('meu'))
    // Puts a copy with the same content at the same path, but with another inode. The folder
    // before it is moved away, not deleted, so that its number can't be given out again.
    const restaurar = async () => {
      await fs.cp(root, aqui('backup'), { recursive: true })
      await fs.rename(root, join(await fs.mkdtemp(aqui('levada-')), 'copia'))
      await fs.rename(aqui('backup'), root)
      return (await fs.stat(root)).ino
    }
    let ino = await restaurar()
    // Registering already counts as this run's opening, so `verify` compares with the stored
    // fingerprint and doesn't take the new folder for the site's own.
    await expect(manifest.verify(id)).rejects.toThrow(ProjectMovedError)
    // `abrir` enters its promise in `aberturas` before `verify` looks there, so the request waits
    // for the opening and sees the new fingerprint.
    const [, pedido] = await Promise.all([abrir(id), manifest.verify(id)])
    expect(pedido.fingerprint.ino).toBe(ino)

    ino = await restaurar()
    // With `aberturas` empty again, the first `verify` opens the site itself. The swap after that
    // is refused, as the site is open by then.
    manifest = await aberto()
    expect((await manifest.verify(id)).fingerprint.ino).toBe(ino)
    expect((await guardados())[0]!.fingerprint.ino).toBe(ino)
    await restaurar()
    await expect(manifest.verify(id)).rejects.toThrow(ProjectMovedError)
  })

  test('finds the sites of a data folder that was moved or copied in that folder, but never through a link', async () => {
    const { id } = await registrar(await pagina('meu'))
    const antes = pasta
    for (const nome of ['projetos', 'projects.json'])
      await fs.cp(aqui(nome), aqui('maria', nome), { recursive: true })
    // From here on `aqui` leads into the copied data folder, whose registry still names paths in
    // the old one.
    pasta = aqui('maria')
    usarPastaDeDados(pasta)
    const daqui = {
      realRoot: aqui('projetos/Loja/Loja - Copy'),
      origem: { realRoot: aqui('projetos/Loja/Loja') },
      pasta: aqui('projetos/Loja'),
    }
    manifest = await aberto()
    expect(await manifest.verify(id)).toMatchObject(daqui)
    expect((await aberto()).registros()).toMatchObject([daqui])

    await fs.cp(join(antes, 'projects.json'), aqui('projects.json'))
    await fs.rm(join(antes, 'projetos'), { recursive: true })
    await fs.rename(aqui('projetos/Loja'), aqui('levada'))
    // The path looks right but leads through a link to a folder outside `projetos`, which an
    // opening must not accept as the site's own.
    await fs.symlink(aqui('levada'), aqui('projetos/Loja'), 'junction')
    manifest = await aberto()
    await expect(abrir(id)).rejects.toThrow(ProjectMovedError)
  })

  test.each(['C:/Users/Ana/AppData/Roaming/Mivo', '/Users/ana/Library/Application Support/Mivo'])(
    'finds a site whose registry was written in %s',
    async antes => {
      const { id, realRoot } = await registrar(await pagina('meu'))
      const daqui = await fs.readFile(aqui('projects.json'), 'utf8')
      await fs.writeFile(aqui('projects.json'), daqui.replaceAll(comBarras(pasta), antes))
      manifest = await aberto()
      expect(await manifest.verify(id)).toMatchObject({ realRoot, pasta: aqui('projetos/Loja') })
    },
  )

  test('knows what to say of a site that is unknown, and of one that was never prepared', async () => {
    const { id } = await registrar(await pagina('meu'))
    await mudarGuardado({ origem: undefined })
    await expect(manifest.verify(id)).rejects.toThrow(CopiaAusenteError)
    await expect(manifest.verify('x')).rejects.toThrow(UnknownProjectError)
  })
})

describe('a registry that can’t be read', () => {
  const nomes = async () => (await aberto()).registros().map(({ name }) => name)

  test.each<[string, (arquivo: string) => Promise<unknown>]>([
    ['cut off', arquivo => fs.truncate(arquivo, 40)],
    ['missing', arquivo => fs.rm(arquivo)],
    ['of another kind', arquivo => fs.writeFile(arquivo, '{"version":2,"projects":{"a":{}}}')],
  ])('because it is %s costs no site, and brings back none that was removed', async (_, estragar) => {
    const meu = await pagina('meu')
    const [velho, fora, novo] = [
      await registrar(meu, 'Velho'),
      await registrar(meu, 'Fora'),
      await registrar(meu, 'Novo'),
    ]
    // The older copy of the registry still lists `Fora`. What keeps it out after the damage is the
    // note in its own folder, which `procurarPerdidos` reads as removed.
    await manifest.remover(fora.id)
    await estragar(aqui('projects.json'))
    manifest = await aberto()
    expect(await manifest.verify(velho.id)).toEqual(velho)
    expect(await manifest.verify(novo.id)).toEqual(novo)
    expect((await guardados()).map(({ name }) => name).sort()).toEqual(['Novo', 'Velho'])

    // Taken up again, it counts as the others do.
    expect(await manifest.retomar(fora.root, { name: 'Fora' })).toMatchObject({ id: fora.id })
    // With the older copy spoilt too, the names can only come from the sites' folders.
    for (const nome of ['projects.json', 'projects.json.bak']) await fs.writeFile(aqui(nome), '{')
    expect((await nomes()).sort()).toEqual(['Fora', 'Novo', 'Velho'])
  })

  test('costs no site that an earlier version has removed and taken up again', async () => {
    const { id, root } = await registrar(await pagina('meu'))
    // The second registration pushes the list with the first site into the older copy. Without
    // `removido` in its note, a site counts as neither removed nor lost, so that copy is what
    // brings it back.
    await registrar(await pagina('meu'))
    const ficha = join(root, '../mivo essentials/site.json')
    const { removido, ...deAntes } = JSON.parse(await fs.readFile(ficha, 'utf8'))
    expect(removido).toBe(false)
    await fs.writeFile(ficha, JSON.stringify(deAntes))
    await fs.truncate(aqui('projects.json'), 40)
    expect((await aberto()).registros().map(site => site.id)).toContain(id)
  })

  test('is made up for by each site once, though the person has copied its folder', async () => {
    const { id, pasta: dela, root } = await registrar(await pagina('meu'))
    const semLista = async () => {
      for (const nome of ['projects.json', 'projects.json.bak']) await fs.rm(aqui(nome))
      return (await aberto()).registros()
    }
    await manifest.remover(id)
    // This copy is made while the site is removed, the later `Backup` while it is listed, and both
    // carry its id. Their names also sort before `Loja`, so taking the first folder by name would
    // give the wrong one.
    await fs.cp(dela!, aqui('projetos/A de antes'), { recursive: true })
    await manifest.retomar(root, { name: 'Loja' })
    await fs.cp(dela!, aqui('projetos/Backup'), { recursive: true })
    expect(await semLista()).toMatchObject([{ id, pasta: dela }])
  })

  test('costs no site of which earlier versions have left nothing but its files', async () => {
    const { root, createdAt } = await registrar(await pagina('meu'))
    await fs.rm(aqui('projetos/Loja/mivo essentials/site.json'))
    // A folder in `projetos` that holds no site; it must not turn up among `outros`.
    await fs.mkdir(aqui('projetos/mivo acervo'))
    for (const nome of ['projects.json', 'projects.json.bak']) await fs.writeFile(aqui(nome), '')
    const [site, ...outros] = (await aberto()).registros()
    expect([site, outros]).toMatchObject([{ name: 'Loja', root, tipo: 'estatico', liberado: false }, []])
    expect(site!.createdAt.slice(0, 10)).toBe(createdAt.slice(0, 10))
  })
})

test('two runs of the application keep the sites of both, and what one forgets stays forgotten', async () => {
  const meu = await pagina('meu')
  const [velho, daqui] = [await registrar(meu, 'Velho'), await registrar(meu, 'Daqui')]
  const outro = await aberto()
  const este = manifest
  manifest = outro
  const dela = await registrar(meu, 'Dela')
  await outro.remover(velho.id)
  // Swapping the folder for a copy gives `este` a new fingerprint to store. Its memory still has
  // `Velho` and lacks `Dela` at that point, and storing must neither bring back the one nor lose
  // the other.
  await fs.rename(daqui.root, aqui('backup'))
  await fs.cp(aqui('backup'), daqui.root, { recursive: true })
  await este.garantirCopia(daqui.id, copiarParaTrabalho)
  for (const run of [este, outro, await aberto()])
    expect((await run.list()).map(({ id }) => id)).toEqual([dela.id, daqui.id])
  expect(await este.verify(dela.id)).toEqual(dela)
})

test('entries that make no sense are left out, the others are listed newest first', async () => {
  const certo = { name: 'a', root: 'r', realRoot: 'r', fingerprint: {}, createdAt: '2024' }
  // The first two entries are valid and stand oldest first, so the expected order has to come from
  // `createdAt`. Each later object spoils a single field.
  const projects = [
    { ...certo, id: 'velho' },
    { ...certo, id: 'novo', createdAt: '2025' },
    { ...certo, id: 'x', tipo: 'outro' },
    { ...certo, id: 'x', fingerprint: null },
    { ...certo, id: 'x', origem: { root: 'r' } },
    { ...certo, id: 'x', logo: 1 },
    { ...certo, id: 1 },
    null,
  ]
  await fs.writeFile(aqui('projects.json'), JSON.stringify({ projects }))
  const sites = await (await aberto()).list()
  expect(sites.map(({ id }) => id)).toEqual(['novo', 'velho'])
})
