/*
 * Runs exportarProjeto on real folders and checks both its answer and what lies on disk
 * afterwards. Before each test, a base from pastaDoTeste becomes the application's data folder,
 * with a working copy under "Loja" and a destination outside it that isn't made yet. Since a site
 * remembers where it was exported to, the order of the exports within a test matters.
 */
import { mkdir, readdir, readFile, rm, symlink, truncate, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { escrever, ligar, pastaDoTeste } from '../../../test/apoio/pasta'
import { usarPastaDeDados } from '../../base/disco/dados'
import { exportarProjeto } from './exportar'

let base: string
let realRoot: string
let destino: string
beforeEach(async () => {
  base = await pastaDoTeste()
  usarPastaDeDados(base)
  // The parent "Loja" counts as the site's own too, because ehDeUmSite refuses whatever lies in
  // dirname(realRoot). The destination has to be elsewhere.
  realRoot = join(base, 'Loja', 'Loja - Copy')
  destino = join(base, 'fora', 'site')
  await mkdir(realRoot, { recursive: true })
})

/**
 * Lists folders as well as files, and rejects while the folder doesn't exist.
 */
const conteudo = async (pasta: string) => (await readdir(pasta, { recursive: true })).sort()

test('gives the site out without what belongs to the application or the machine', async () => {
  // Windows allows neither ":" nor "?" in a file name.
  const estranho = process.platform === 'win32' ? 'preço 10%.html' : 'preço: 10?.html'
  await escrever(realRoot, {
    'index.html': 'novo',
    'dist/app.js': 'js',
    'CLAUDE.md': '',
    'vazia/.DS_Store': '',
    [estranho]: '',
    'css/node_modules/x/x.js': '',
    '.git/config': '',
    '.claude/agents/auditor.md': '',
    '.mcp.json': '{}',
  })
  await escrever(base, { 'segredo.txt': 'segredo', 'fora/site/meu.txt': '' })
  // The link leads to the base, which holds the working copy itself, so following it would go
  // round in circles.
  await symlink(base, join(realRoot, 'atalho'), 'junction')
  await ligar(join(base, 'segredo.txt'), join(realRoot, 'segredo.txt'))

  // "index.html" has 4 bytes and "dist/app.js" 2; the other two files are empty. Folders aren't
  // counted, nor is "meu.txt", which the site doesn't have.
  expect(await exportarProjeto(realRoot, destino)).toEqual({ ok: true, arquivos: 4, bytes: 6 })
  expect(await conteudo(destino)).toEqual(
    ['CLAUDE.md', 'css', 'dist', join('dist', 'app.js'), 'index.html', 'meu.txt', estranho, 'vazia'].sort(),
  )
  expect(await readFile(join(destino, 'index.html'), 'utf8')).toBe('novo')
})

test('replaces what an earlier export left, but never a file that was there before', async () => {
  await escrever(realRoot, { 'index.html': 'um', 'sobre.html': 'um' })
  await escrever(destino, { 'sobre.html': 'de outro cliente' })
  expect(await exportarProjeto(realRoot, destino)).toMatchObject({
    ok: false,
    motivo: expect.stringContaining('"sobre.html"'),
  })
  // Not even "index.html", whose place was free, has been copied: the places are checked before
  // the first write.
  expect(await conteudo(destino)).toEqual(['sobre.html'])
  expect(await readFile(join(destino, 'sobre.html'), 'utf8')).toBe('de outro cliente')

  await rm(join(destino, 'sobre.html'))
  // The first round finds an empty folder and records it as a destination. In the second both
  // files are in the way, and only that record lets them be replaced.
  for (const texto of ['um', 'dois']) {
    await escrever(realRoot, { 'index.html': texto })
    expect(await exportarProjeto(realRoot, destino)).toMatchObject({ ok: true, arquivos: 2 })
    expect(await readFile(join(destino, 'index.html'), 'utf8')).toBe(texto)
  }

  await rm(join(realRoot, 'sobre.html'))
  // A known destination doesn't help here, since a folder would have to take the place of a file.
  await escrever(realRoot, { 'index.html': 'tres', 'sobre.html/a.txt': '' })
  expect(await exportarProjeto(realRoot, destino)).toMatchObject({
    ok: false,
    motivo: expect.stringContaining('"sobre.html"'),
  })
  expect(await readFile(join(destino, 'index.html'), 'utf8')).toBe('dois')
})

test('gives out one state of a site that changes meanwhile, or none', async () => {
  const nomes = Array.from({ length: 300 }, (_, i) => `${i}.html`)
  const por = (texto: string) => escrever(realRoot, Object.fromEntries(nomes.map(nome => [nome, texto])))
  // Waits for the first copied file, so that the change falls into a pass that has begun. Until
  // the destination is made, the listing fails and counts as empty.
  const noMeio = () =>
    vi.waitUntil(async () => (await conteudo(destino).catch(() => [])).length, { interval: 1 })
  await por('antes')
  await escrever(realRoot, { 'velha.html': '' })
  const mudar = async () => {
    await noMeio()
    await por('depois')
    await rm(join(realRoot, 'velha.html'))
  }
  const [feito] = await Promise.all([exportarProjeto(realRoot, destino), mudar()])
  expect(feito).toMatchObject({ ok: true, arquivos: 300 })
  // If the first pass copied "velha.html", a later one that no longer meets it has to remove it.
  expect(await conteudo(destino)).toEqual([...nomes].sort())
  for (const nome of nomes) expect(await readFile(join(destino, nome), 'utf8')).toBe('depois')

  let parar = false
  const sempre = async () => {
    // The length runs from 0 to 98 and starts again, so two writes in a row differ in size.
    for (let vez = 0; !parar; vez++) await writeFile(join(realRoot, '0.html'), 'x'.repeat(vez % 99))
  }
  const escrita = sempre()
  const recusado = await exportarProjeto(realRoot, destino)
  parar = true
  // The loop must have ended before the test does, or it would go on writing into the folder.
  await escrita
  expect(recusado).toMatchObject({ ok: false, motivo: expect.stringContaining('o site mudou') })
})

test('refuses a destination among the folders of any site, before making anything', async () => {
  await escrever(realRoot, { 'index.html': '', 'css/a.css': '' })
  await escrever(join(base, 'Loja'), { 'CLAUDE.md': 'a memória', 'Loja/index.html': 'publicado' })
  // With this link "atalho/nova" really lies in the working copy, although "nova" doesn't exist
  // yet and can't be resolved by itself.
  await symlink(realRoot, join(base, 'atalho'), 'junction')
  const antes = await conteudo(base)
  for (const alvo of [
    realRoot,
    join(realRoot, 'css'),
    join(realRoot, 'nova', 'saida'),
    join(base, 'atalho', 'nova'),
    join(base, 'Loja'),
    join(base, 'Loja', 'Loja'),
    join(base, 'Loja', 'mivo essentials', 'saida'),
    join(base, 'projetos', 'Bar', 'Bar - Copy'),
  ])
    expect(await exportarProjeto(realRoot, alvo)).toMatchObject({
      ok: false,
      motivo: expect.stringContaining('faz parte do site'),
    })
  // Neither a folder nor a record of the destination may be left by a refusal.
  expect(await conteudo(base)).toEqual(antes)
  // The path begins with the same letters as the site's folder but isn't inside it.
  expect(await exportarProjeto(realRoot, join(base, 'Loja para o cliente'))).toMatchObject({ ok: true })
})

test('stops after 5,000 files', async () => {
  await Promise.all(Array.from({ length: 5_001 }, (_, i) => writeFile(join(realRoot, `${i}.txt`), '')))
  expect(await exportarProjeto(realRoot, destino)).toEqual({
    ok: false,
    motivo: 'a pasta tem arquivos demais para exportar',
    arquivos: 5_001,
    bytes: 0,
  })
  // The file that goes over the limit is counted but not copied, hence 5,001 above and 5,000 here.
  expect(await readdir(destino)).toHaveLength(5_000)
}, 60_000)

test('says what went wrong with a site too large or a place where nothing can be written', async () => {
  // One byte more than an export may hold.
  const grande = 512 * 1024 * 1024 + 1
  await escrever(realRoot, { 'video.mp4': '' })
  await escrever(base, { arquivo: '' })
  expect(await exportarProjeto(realRoot, join(base, 'arquivo', 'site'))).toMatchObject({
    ok: false,
    motivo: expect.stringContaining('ENOTDIR'),
  })
  // Lengthens the file without having to write half a gigabyte.
  await truncate(join(realRoot, 'video.mp4'), grande)
  expect(await exportarProjeto(realRoot, destino)).toEqual({
    ok: false,
    motivo: 'a pasta é grande demais para exportar',
    arquivos: 1,
    bytes: grande,
  })
  // The folder is made before copying starts, but the size is checked before the file is copied.
  expect(await readdir(destino)).toEqual([])
})
