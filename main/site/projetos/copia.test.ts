/*
 * Checks on a real disk how folders are copied, both into a working copy and as a template into a
 * folder that may hold files already. Each test builds a small tree in its own folder, runs one of
 * the copy functions on it and compares what lies there afterwards. Where a copy is refused or
 * breaks off, the error alone isn't enough: the disk must also show that nothing was left behind
 * or lost.
 */
import { writeFileSync } from 'node:fs'
import fs from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { comoNo } from '../../../test/apoio/sistema'
import { andar } from '../../base/disco/arvore'
import { copiarTudo } from '../../base/disco/emMassa'
import { ArvoreGrandeDemais, copiarArvore, copiarParaTrabalho, PastaDaPessoa, PastaOcupada } from './copia'

/**
 * Set anew before each test, so paths may be built only while a test runs. A table of `test.each`
 * is read earlier, when this is still undefined.
 */
let pasta: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
})
// The home folder stubbed in one test would otherwise still hold in the next.
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllEnvs()
})

const aqui = (...partes: string[]) => join(pasta, ...partes)

/** Files whose content is their own path; a name that ends in "/" is an empty folder. */
async function por(...nomes: string[]) {
  for (const nome of nomes) {
    await fs.mkdir(nome.endsWith('/') ? aqui(nome) : dirname(aqui(nome)), { recursive: true })
    if (!nome.endsWith('/')) await fs.writeFile(aqui(nome), nome)
  }
}

async function conteudo(nome: string) {
  const achados: string[] = []
  for await (const { rel, tipo } of andar(aqui(nome))) achados.push(tipo === 'pasta' ? `${rel}/` : rel)
  // Sorted, so that the order in which the tree is walked doesn't matter.
  return achados.sort()
}

test.each([
  ['estatico', ['a/', 'a/dist/', 'a/dist/x', 'build/', 'build/x', 'index.html', 'vazia/']],
  ['vite', ['a/', 'index.html', 'vazia/']],
  [undefined, ['a/', 'index.html', 'vazia/']],
] as const)(
  'a copy for the kind %s leaves out what that kind makes anew, and links',
  async (tipo, copiados) => {
    await por(
      'de/index.html',
      'de/a/dist/x',
      'de/build/x',
      'de/a/node_modules/x/x',
      'de/.git/x',
      'de/a/.Git/config',
      'de/vazia/',
      'fora/x',
    )
    // Windows lets a junction be made without special rights; other systems ignore the type. Were
    // the link followed, `atalho/x` would turn up in the copy.
    await fs.symlink(aqui('fora'), aqui('de/atalho'), 'junction')
    await copiarParaTrabalho(aqui('de'), aqui('para'), tipo)
    expect(await conteudo('para')).toEqual(copiados)
  },
)

test.each([0o444, 0o555])('what nobody may write can be worked on in the copy (%o)', async modo => {
  await por('de/a')
  await fs.chmod(aqui('de/a'), modo)
  const { mode: antes } = await fs.stat(aqui('de/a'))
  await copiarParaTrabalho(aqui('de'), aqui('para'))
  // Compares the owner's write and execute bits: 0o444 has to become 0o200, and 0o555 has to
  // become 0o300. The mode is read back before the copy, as not every system keeps all the bits
  // that were set.
  expect((await fs.stat(aqui('para/a'))).mode & 0o300).toBe((antes & 0o100) | 0o200)
})

test('a folder with files that are only in iCloud is refused on a Mac, and the person learns which', async () => {
  await por('de/index.html', 'de/img/.foto.png.icloud')
  comoNo('darwin')
  const recusa = copiarParaTrabalho(aqui('de'), aqui('para'))
  await expect(recusa).rejects.toThrow(PastaDaPessoa)
  await expect(recusa).rejects.toThrow('"foto.png"')
  expect(await fs.readdir(pasta)).toEqual(['de'])
}, 60_000)

test('a folder that holds its own destination is copied without it', async () => {
  await por('index.html', 'mivo/Loja/mivo essentials/', 'mivo/outro/x')
  await copiarParaTrabalho(pasta, aqui('mivo/Loja/Loja'), 'estatico')
  // More than the destination stays out: nothing of `mivo/Loja` is copied, while its neighbour
  // `mivo/outro` is.
  expect(await conteudo('mivo/Loja/Loja')).toEqual(['index.html', 'mivo/', 'mivo/outro/', 'mivo/outro/x'])
})

test('nothing is copied from the home folder, from one around it or from another that holds all sorts of things', async () => {
  await por(
    'casa/index.html',
    'casa/.ssh/id_rsa',
    'casa/Downloads/imposto.pdf',
    'casa/Downloads/site/index.html',
  )
  // Node finds the home folder by `HOME` on POSIX systems and by `USERPROFILE` on Windows.
  for (const nome of ['HOME', 'USERPROFILE']) vi.stubEnv(nome, aqui('casa'))
  vi.stubEnv('XDG_CONFIG_HOME', '')
  for (const de of ['casa', '.', 'casa/Downloads'])
    await expect(copiarParaTrabalho(aqui(de), aqui('para'))).rejects.toThrow(PastaDaPessoa)
  expect(await fs.readdir(pasta)).toEqual(['casa'])
  // The refusal holds for Downloads itself, not for a site's folder inside it.
  await copiarParaTrabalho(aqui('casa/Downloads/site'), aqui('para'))
  expect(await fs.readdir(aqui('para'))).toEqual(['index.html'])
})

test('a working copy that is there already is never replaced, and one cut short is started over', async () => {
  await por('de/x', 'para/trabalho.html', 'nova.mivo~/metade')
  await expect(copiarParaTrabalho(aqui('de'), aqui('para'))).rejects.toThrow()
  await copiarParaTrabalho(aqui('de'), aqui('nova'))
  // `metade` is neither in `nova` nor beside it: the leftover `nova.mivo~` is gone as well.
  expect(await conteudo('.')).toEqual(['de/', 'de/x', 'nova/', 'nova/x', 'para/', 'para/trabalho.html'])
})

test.each<[string, () => Promise<unknown>]>([
  ['2 GiB', () => fs.truncate(aqui('de/a/x'), 2 * 1024 ** 3 + 1)],
  [
    '20,000 files',
    // Written one after the other, which takes half as long as all at once.
    async () => {
      for (let i = 0; i < 20_000; i++) writeFileSync(aqui(`de/a/${i}`), '')
    },
  ],
])('a tree of more than %s is refused and leaves nothing', async (_, encher) => {
  // Has to come first: `truncate` needs the file, which it extends to one byte over the limit. In
  // the other case `x` is the file that makes 20,001.
  await por('de/a/x')
  await encher()
  await expect(copiarParaTrabalho(aqui('de'), aqui('para'))).rejects.toThrow(ArvoreGrandeDemais)
  expect(await fs.readdir(pasta)).toEqual(['de'])
})

test('a template joins the files of a folder, with all that its pages may need', async () => {
  await por(
    'modelo/index.html',
    'modelo/dist/a.css',
    'modelo/node_modules/x',
    'meu/notas.txt',
    'meu/dist/b.css',
  )
  // Each file holds its own path, so its size is the length of that: 17 + 17 = 34 bytes.
  const bytes = 'modelo/index.html'.length + 'modelo/dist/a.css'.length
  expect(await copiarArvore(aqui('modelo'), aqui('meu'))).toEqual({ arquivos: 2, bytes, atalhosIgnorados: 0 })
  expect(await conteudo('meu')).toEqual(['dist/', 'dist/a.css', 'dist/b.css', 'index.html', 'notas.txt'])
})

test.each([
  ['a file of the same path', 'meu/img/a.png', 'meu', /"img\/a.png"/],
  ['a file where a folder has to go', 'meu/img', 'meu', /"img"/],
  ["another site's official folder", 'Loja/Loja - Copy/x', 'Loja/Loja', /outro site/],
  ['all of another site', 'Loja/Loja - Copy/x', 'Loja', /outro site/],
])('a template never goes where there is %s', async (_, existente, para, motivo) => {
  await por('modelo/a.html', 'modelo/img/a.png', 'Loja/Loja/', 'Loja/mivo essentials/', existente)
  const antes = await conteudo('.')
  const recusa = copiarArvore(aqui('modelo'), aqui(para))
  await expect(recusa).rejects.toThrow(PastaOcupada)
  await expect(recusa).rejects.toThrow(motivo)
  // Also `a.html`, which nothing stands in the way of, must not have been copied.
  expect(await conteudo('.')).toEqual(antes)
})

test('a copy that stops halfway takes its own files back and leaves the others', async () => {
  await por('modelo/a/1', 'modelo/a/2', 'meu/notas.txt')
  // `a/sumiu` doesn't exist in the template, so copying it fails with ENOENT between two files
  // that do exist. The folder `a` has to go again too.
  const entradas = [
    { rel: 'a', tipo: 'pasta', modo: 0 },
    { rel: 'a/1', tipo: 'arquivo', modo: 0 },
    { rel: 'a/sumiu', tipo: 'arquivo', modo: 0 },
    { rel: 'a/2', tipo: 'arquivo', modo: 0 },
  ] as const
  await expect(copiarTudo(aqui('modelo'), aqui('meu'), entradas)).rejects.toMatchObject({ code: 'ENOENT' })
  expect(await conteudo('meu')).toEqual(['notas.txt'])
})
