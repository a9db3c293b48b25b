/*
 * Checks which folder acharSite takes for the site's root, and which references refsDeFora reads
 * from a page. The table's cases write small trees and search from "c"; files beside "c" matter
 * because the root may move above the chosen folder. The later tests cover the limits of that
 * climb in the person's own folders and pages that lie in iCloud alone.
 */
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { escrever, pastaDoTeste } from '../../../test/apoio/pasta'
import { comoNo } from '../../../test/apoio/sistema'
import { PastaDaPessoa } from './copia'
import { acharSite, refsDeFora } from './importacao'

let base: string
beforeEach(async () => {
  base = await pastaDoTeste()
})
// The home folder set by one test would otherwise still hold in the next.
afterEach(() => void vi.unstubAllEnvs())

/**
 * Two references, so a folder scores 0 to 2 as the root. Only a higher score moves the root up;
 * with 1 in "c" and 1 above it, "c" stays.
 */
const DA_RAIZ = '<link href="/css/a.css"><script src="/js/a.js"></script>'

/** Files with their texts; the folder chosen is "c"; the root expected is relative to its parent. */
test.each<[string, Record<string, string>, [raiz: string, pagina: string, profundidade: number] | null]>([
  ['itself', { 'c/Index.HTML': '', 'c/dist/index.html': '' }, ['c', 'Index.HTML', 0]],
  ['the first page without an index', { 'c/b.htm': '', 'c/a.html': '', 'c/0.txt': '' }, ['c', 'a.html', 0]],
  ['the built one', { 'c/src/index.html': '', 'c/dist/index.html': '' }, ['c/dist', 'index.html', 1]],
  ['the shallow one', { 'c/a/dist/index.html': '', 'c/z/a.html': '' }, ['c/z', 'a.html', 1]],
  ['one with an index', { 'c/a/a.html': '', 'c/b/index.html': '' }, ['c/b', 'index.html', 1]],
  [
    'the working copy in a whole project folder',
    { 'c/Loja/index.html': '', 'c/Loja - Copy/index.html': '', 'c/mivo essentials/site.json': '' },
    ['c/Loja - Copy', 'index.html', 0],
  ],
  ['nothing too far down', { 'c/1/2/3/4/index.html': '' }, null],
  ['nothing of others', { 'c/node_modules/index.html': '', 'c/.x/index.html': '' }, null],
  [
    'the folder above the pages that has their files',
    { 'c/pt/loja/index.html': DA_RAIZ, 'c/css/a.css': '', 'c/js/a.js': '' },
    ['c', 'pt/loja/index.html', 0],
  ],
  [
    'the folder above the chosen one that has their files',
    { 'c/index.html': DA_RAIZ, 'css/a.css': '', 'js/a.js': '' },
    ['', 'c/index.html', -1],
  ],
  [
    'the folder that has the files a page climbs to, but not for the sake of other pages',
    {
      'c/paginas/index.html': '<link href="../css/a.css"><a href="../../outro/index.html">',
      'c/css/a.css': '',
      'outro/index.html': '',
    },
    ['c', 'paginas/index.html', 0],
  ],
  [
    'the lower of two that have as many',
    { 'c/index.html': DA_RAIZ, 'c/css/a.css': '', 'js/a.js': '' },
    ['c', 'index.html', 0],
  ],
  [
    'no folder from which files are found only by climbing out of it',
    { 'c/p/index.html': '<img src="/../a.png"><img src="/%2e%2e/b.png">', 'a.png': '', 'b.png': '' },
    ['c/p', 'index.html', 1],
  ],
  [
    'the right folder in spite of a malformed escape',
    { 'c/p/index.html': `<img src="/100%.png">${DA_RAIZ}`, 'c/css/a.css': '' },
    ['c', 'p/index.html', 0],
  ],
])('finds %s', async (_, arquivos, esperado) => {
  await escrever(base, arquivos)
  // A null case leaves these unset, and the expected value below is then null itself.
  const [raiz = '', pagina, profundidade] = esperado ?? []
  // For "c/pt/loja" the score is 0, for "c/pt" still 0 and for "c" 2, so the climb goes past a
  // folder that gains nothing and the depth falls from 2 to 0.
  expect(await acharSite(join(base, 'c'))).toEqual(
    esperado && { raiz: join(base, raiz), pagina, profundidade },
  )
})

test.each(['.', 'Documents'])(
  'never takes the person’s folder "%s" for a site, whatever a page finds there',
  async nome => {
    // Node takes the home folder from HOME, on Windows from USERPROFILE.
    for (const casa of ['HOME', 'USERPROFILE']) vi.stubEnv(casa, base)
    vi.stubEnv('XDG_CONFIG_HOME', '')
    const dela = join(base, nome)
    const site = { raiz: join(dela, 'c'), pagina: 'index.html' }
    // As a root, the person's folder would find both files and "c" neither, so the references
    // alone would move the root up.
    await escrever(base, {
      [`${nome}/c/index.html`]: DA_RAIZ,
      [`${nome}/css/a.css`]: '',
      [`${nome}/js/a.js`]: '',
    })
    expect(await acharSite(site.raiz)).toEqual({ ...site, profundidade: 0 })
    expect(await acharSite(dela)).toEqual({ ...site, profundidade: 1 })
    // Now the chosen folder has a page of its own, and the site below may not be taken in its
    // place.
    await escrever(base, { [`${nome}/nota.html`]: '' })
    await expect(acharSite(dela)).rejects.toThrow(PastaDaPessoa)
  },
)

test('a page that is only in iCloud counts, and what a Mac keeps beside a page does not', async () => {
  // If "._a.html" counted, it would sort before "inicio.html" and be the entry page.
  await escrever(base, { 'c/._a.html': '', 'c/.inicio.html.icloud': '' })
  comoNo('darwin')
  // Reading "inicio.html" fails, as only its placeholder exists, and acharSite then keeps the
  // folder it had found.
  expect(await acharSite(join(base, 'c'))).toMatchObject({ pagina: 'inicio.html' })
})

test('reads the references to files from elsewhere, each once', () => {
  const html = `
    <link HREF = "/css/a%20b.css?v=2"> <img src="/css/a%20b.css#x"> <a href="/"> <a href="/sobre">
    <script src="//cdn.exemplo.com/a.js"> <img data-src="/tarde.png"> <img src="perto.png"> <img src="/foto.jpeg">
    <img src="../acima.png">`
  // The two spellings of "a b.css" become one once the query, the fragment and the escape are
  // gone. "/" and "/sobre" have no file extension, "//" leads to another server, and data-src
  // isn't src.
  expect(refsDeFora(html)).toEqual(['/css/a b.css', '/foto.jpeg', '../acima.png'])
})
