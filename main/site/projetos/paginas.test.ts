/*
 * Checks how a site's pages are found, ordered, titled and named, on real files in a temporary
 * folder. Names given with `nomear` are read back with `lerNomes`, whose answer `listarPaginas`
 * takes to label the pages. The site is a subfolder of `pasta` because the names are kept beside
 * it, in the essentials folder.
 */
import { mkdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { escrever, ligar, pastaDoTeste } from '../../../test/apoio/pasta'
import { acharHtml, ehPagina, lerNomes, listarPaginas, nomear } from './paginas'
import { tituloDe } from './titulo'

let pasta: string
let realRoot: string
beforeEach(async () => {
  pasta = await pastaDoTeste()
  realRoot = join(pasta, 'Loja - Copy')
})

test('lists the pages of the site with the entry in front, then the shallow ones', async () => {
  // The title in `index.html` begins after the 4096 bytes that are read, so none is found. Eight
  // folders deep is still listed, nine is not. By plain character codes "água" would come after
  // "sobre"; the Portuguese order puts it first.
  await escrever(realRoot, {
    'sobre.html': '<title>Sobre nós</title>',
    'index.html': `${' '.repeat(4_096)}<title>Tarde demais</title>`,
    'água.HTML': '',
    'blog/post.html': '',
    '1/2/3/4/5/6/7/8/fundo.html': '',
    '1/2/3/4/5/6/7/8/9/fundo-demais.html': '',
    'antiga.htm': '',
    'dist/index.html': '',
    'blog/node_modules/x/index.html': '',
  })
  const ordem = async (entrada?: string) => (await listarPaginas(realRoot, entrada)).map(({ rel }) => rel)
  expect(await listarPaginas(realRoot, undefined, { 'sobre.html': 'Quem somos' })).toEqual([
    { rel: 'index.html', numero: 1, entrada: true },
    { rel: 'água.HTML', numero: 2, entrada: false },
    { rel: 'sobre.html', numero: 3, entrada: false, nome: 'Quem somos', titulo: 'Sobre nós' },
    { rel: 'blog/post.html', numero: 4, entrada: false },
    { rel: '1/2/3/4/5/6/7/8/fundo.html', numero: 5, entrada: false },
  ])
  expect((await ordem('blog/post.html')).slice(0, 2)).toEqual(['blog/post.html', 'água.HTML'])
  // An entry page that doesn't exist is not made up: no page is marked.
  expect((await listarPaginas(realRoot, 'sumiu.html')).some(({ entrada }) => entrada)).toBe(false)
})

test('a page counts as the site’s also when the site has too many to list them all', async () => {
  // With `index.html` that makes 451 pages, over the limit of 400 at which `acharHtml` stops
  // walking. `ehPagina` looks at the path itself, so it has no such limit.
  const muitas = Array.from({ length: 450 }, (_, i) => [`blog/${i}.html`, ''])
  await escrever(
    realRoot,
    Object.fromEntries([...muitas, ['index.html', ''], ['dist/index.html', ''], ['a.txt', '']]),
  )
  await ligar(join(realRoot, 'index.html'), join(realRoot, 'atalho.html'))
  expect(await acharHtml(realRoot)).toHaveLength(400)
  const rels = [...muitas.map(([rel]) => rel!), 'index.html']
  const contam = async (candidatas: string[]) =>
    (await Promise.all(candidatas.map(rel => ehPagina(realRoot, rel)))).filter(Boolean).length
  expect(await contam(rels)).toBe(451)
  // In turn: a folder left out, another ending, no file, a folder, and two other ways to
  // `index.html`, which counts only under its own path.
  expect(
    await contam(['dist/index.html', 'a.txt', 'nada.html', 'blog', 'blog/../index.html', 'atalho.html']),
  ).toBe(0)
})

// Entities are decoded once, so `&amp;lt;` becomes `&lt;` and not `<`. A title of 201 characters
// is dropped, and the drawing's title after it doesn't take its place.
test.each([
  ['<TITLE lang="pt">\n  Padaria\n  Aurora </TITLE>', 'Padaria Aurora'],
  [
    '<title>P&atilde;o &amp; Caf&#233;&nbsp;&#x2014; &amp;lt; &euro; &nada;</title>',
    'Pão & Café — &lt; € &nada;',
  ],
  [`<title>${'a'.repeat(201)}</title><svg><title>logo</title></svg>`, ''],
  ['<titles>x</titles>', ''],
])('reads the title of %s', (html, titulo) => {
  expect(tituloDe(html)).toBe(titulo)
})

test('keeps names given at the same moment, cut to size, until they are blank', async () => {
  // Each call rewrites the whole file, so changes that didn't wait for each other would lose
  // names. The emoji takes two units, 40 and 41: a cut at 40 would halve it, so it goes entirely.
  await Promise.all([
    nomear(realRoot, 'a.html', ` ${'a'.repeat(60)}`),
    nomear(realRoot, 'b.html', 'Loja'),
    nomear(realRoot, 'c.html', `${'c'.repeat(39)}🍞`),
  ])
  expect(await lerNomes(realRoot)).toEqual({
    'a.html': 'a'.repeat(40),
    'b.html': 'Loja',
    'c.html': 'c'.repeat(39),
  })
  await nomear(realRoot, 'b.html', '  ')
  expect(Object.keys(await lerNomes(realRoot))).toEqual(['a.html', 'c.html'])
})

test('a page keeps its name where the disk writes "ã" in another way', async () => {
  // The second form writes "ã" as "a" and a separate tilde. Names are kept under the composed
  // form, while `rel` stays as the disk has it.
  const [um, outro] = ['pão.html', 'pão.html'.normalize('NFD')] as [string, string]
  await nomear(realRoot, outro, 'Pães')
  for (const rel of [um, outro]) {
    await escrever(realRoot, { [rel]: '' })
    expect(await listarPaginas(realRoot, rel, await lerNomes(realRoot))).toMatchObject([
      { rel, nome: 'Pães' },
    ])
    // Otherwise the next round could list two pages.
    await rm(join(realRoot, rel))
  }
  await nomear(realRoot, um, '')
  expect(await lerNomes(realRoot)).toEqual({})
})

// Broken JSON, no object, a list, and an object whose values are a number and a blank.
test.each(['{', 'null', '["Loja"]', '{"a.html":1,"b.html":" "}'])(
  'reads no names from %s',
  async conteudo => {
    await mkdir(join(pasta, 'mivo essentials'))
    await writeFile(join(pasta, 'mivo essentials', 'paginas.json'), conteudo)
    expect(await lerNomes(realRoot)).toEqual({})
  },
)
