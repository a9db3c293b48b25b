/*
 * Each test puts pages, and often a sheet, into a fresh folder on disk, has `estiloNoArquivo`
 * style an element found by its path, and compares the files byte for byte with what they should
 * hold. `raiz` and `site` are made anew before each test, so no file carries over. The page must
 * be written before `estilizar` is called, as that reads it from disk first.
 */
import { mkdir, readdir, readFile, stat, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { beforeEach, describe, expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import type { ProjectRecord } from '../projetos/projeto'
import { MUDOU, type Retrato, retratar } from './arquivoDaPagina'
import { estiloNoArquivo, noDaPagina } from './estiloDoNo'

const FOLHA = 'mivo-estilos.css'
const LINK = '<link rel="stylesheet" href="mivo-estilos.css" />'

let raiz: string
let site: ProjectRecord
beforeEach(async () => {
  raiz = join(await pastaDoTeste(), 'site')
  await mkdir(raiz)
  // The cast leaves out the rest of the record: the styling takes only `realRoot` from it and
  // hands it on whole to `enderecoDe`.
  site = { realRoot: raiz } as ProjectRecord
})

const ler = (rel: string) => readFile(join(raiz, rel), 'utf8')
async function escrever(rel: string, texto: string) {
  await mkdir(dirname(join(raiz, rel)), { recursive: true })
  await writeFile(join(raiz, rel), texto)
}
/**
 * Taken anew for each `estilizar`, so that a second change starts from the page as the first one
 * left it.
 */
async function retrato(pagina = 'index.html'): Promise<Retrato> {
  const lida = await retratar(raiz, pagina)
  if (!lida.ok) throw new Error(lida.motivo)
  return lida.retrato
}
/**
 * `caminho` counts child elements from the section down: `[1]` is the second child of the page's
 * first section.
 */
const estilizar = async (caminho: number[], props: Record<string, string>, pagina?: string) =>
  estiloNoArquivo(site, await retrato(pagina), { secao: 0, caminho }, props)
const regra = (marca: string, ...linhas: string[]) =>
  `[data-mivo="${marca}"] {\n${linhas.map(linha => `  ${linha}\n`).join('')}}\n`

test('an element gets a mark, a rule in the sheet and back its old look', async () => {
  await escrever('index.html', '<head>\n</head>\n<section><h1>Oi</h1><img src=/a/></section>')
  await estilizar([0], { color: 'red', 'font-size': ' 20px ' })
  await estilizar([1], { opacity: '.5' })
  // In `src=/a/>` the last slash belongs to the unquoted value, so the mark has to come after it,
  // behind a space.
  expect(await ler('index.html')).toBe(
    `<head>\n  ${LINK}\n</head>\n<section><h1 data-mivo="s0-0">Oi</h1><img src=/a/ data-mivo="s0-1"></section>`,
  )
  const [cabecalho, ...regras] = (await ler(FOLHA)).split('\n\n')
  expect(cabecalho).toMatch(/^\/\* Estilos escritos pelo editor visual do Mivo\.(\n.*){4} \*\/$/)
  expect(regras.join('\n\n')).toBe(
    `${regra('s0-0', 'color: red !important;', 'font-size: 20px !important;')}\n${regra('s0-1', 'opacity: .5 !important;')}`,
  )

  // Taking the looks away removes the emptied rules but leaves mark and link on the page. So there
  // is nothing to write there, and the inode shows that the file was not replaced.
  const { ino } = await stat(join(raiz, 'index.html'))
  await estilizar([0], { color: '', 'font-size': '' })
  await estilizar([1], { opacity: '' })
  expect(await ler(FOLHA)).toBe(`${cabecalho}\n`)
  expect((await stat(join(raiz, 'index.html'))).ino).toBe(ino)
})

test('whatever else somebody wrote into the sheet stays, byte for byte', async () => {
  // The BOM, CRLF, tabs and single quotes must all survive. Of the rules that name the mark, only
  // the one with the mark alone as its selector is the element's own; `dentro` are the lines that
  // change in it.
  const folha = (...dentro: string[]) =>
    [
      '\uFEFF/* <!-- à mão --> */',
      '@media print{[data-mivo="s0-0"]{color:#000}}',
      '[data-mivo="s0-0"]:hover , .x{ color :blue}',
      "[data-mivo='s0-0'] {",
      ...['transition: color 1s; /* devagar */', ...dentro].map(linha => `\t${linha}`),
      '}\r\n\r\n.y [data-mivo="s0-0"] { content: "</style>"; }\r\n\r\n',
    ].join('\r\n')
  await escrever('index.html', '<section><p data-mivo="s0-0">')
  await escrever(FOLHA, folha('color: red'))
  // `color` changes in its place and `gap` is added after it. `transition` is not among the
  // properties in `PROPS`, so its value stays as it was written by hand.
  await estilizar([0], { color: 'green', gap: '2px', transition: 'none' })
  expect(await ler(FOLHA)).toBe(folha('color: green !important;', 'gap: 2px !important;'))
  await estilizar([0], { color: '', gap: '' })
  expect(await ler(FOLHA)).toBe(folha())
})

test('an element is told with the look that its own rule gives it', async () => {
  const html = '<section><p data-mivo="a">a</p><p>b'
  const estiloDe = async (indice: number) =>
    (await noDaPagina(raiz, html, { secao: 0, caminho: [indice] }))?.estilo
  expect(await estiloDe(0)).toEqual({})
  await escrever(
    FOLHA,
    `[data-mivo="a"] { color: red !important; gap: 0; gap: 1px; color: blue }
     [data-mivo="a"]:hover, .b [data-mivo="a"] { opacity: 1 }`,
  )
  // Important declarations are sorted behind the others and the last of a name wins: `gap` goes
  // from 0 to 1px, and `color` from blue to red, although blue stands later in the rule.
  expect([await estiloDe(0), await estiloDe(1), await estiloDe(2)]).toEqual([
    { color: 'red', gap: '1px' },
    {},
    undefined,
  ])
})

// Only the bad value is dropped: the change still succeeds and `opacity` is written. Since the
// text is not blank, it doesn't count as a wish to remove the property either.
test.each(['red; top: 0', 'red} body {', 'rgb(0, 0', '"a', 'url(', '/*', 'red\\', '!important'])(
  'the value %s would not end where it should, and is left out',
  async valor => {
    await escrever('index.html', '<section><p>')
    expect(await estilizar([0], { color: valor, opacity: '1' })).toEqual({ ok: true })
    expect(await ler(FOLHA)).toMatch(/\{\n {2}opacity: 1 !important;\n\}\n$/)
  },
)

describe('styling one element never changes another', () => {
  test.each([
    ['on the page', { 'index.html': '<section><p>a</p><p data-mivo="s0-0">b' }],
    ['in the sheet', { [FOLHA]: '@media print { .a [data-mivo="s0-0"] { color: red } }' }],
    ['on another page, even without a rule', { 'blog/a.html': '<p data-mivo="s0-0">' }],
  ])('when its mark is taken %s', async (_, arquivos: Record<string, string>) => {
    // A case with an `index.html` of its own replaces the default one here. In all of them `s0-0`
    // is taken, so the element gets `s0-0-2`.
    for (const [rel, texto] of Object.entries({ 'index.html': '<section><p>a', ...arquivos }))
      await escrever(rel, texto)
    await estilizar([0], { color: 'red' })
    expect(await ler('index.html')).toContain('<p data-mivo="s0-0-2">a')
    expect(await ler(FOLHA)).toContain('[data-mivo="s0-0-2"] {')
  })

  test.each([
    ['beside it', '<p data-mivo="a">a</p><p data-mivo="a">b</p>', 'index.html'],
    ['on the page that this one was copied from', '<p data-mivo="a">a</p>', 'copia.html'],
  ])('when it has the mark of its twin %s', async (_, html, pagina) => {
    for (const rel of ['index.html', pagina]) await escrever(rel, `<section>${html}</section>`)
    await escrever(FOLHA, regra('a', 'color: red;', 'transition: none;'))
    // The new rule starts as a copy of the shared one, which is why `transition` comes along
    // although the editor can't set it. Only the property that changes becomes important.
    await estilizar([0], { color: 'blue' }, pagina)
    expect(await ler(pagina)).toContain('<p data-mivo="s0-0">a')
    expect(await ler(FOLHA)).toBe(
      `${regra('a', 'color: red;', 'transition: none;')}\n${regra('s0-0', 'color: blue !important;', 'transition: none;')}`,
    )
  })

  // The empty copy leaves `a` to this element alone, so the first change keeps it. The second has
  // to look into the other pages again: a list of their names would show no difference.
  test('when its page is copied between two changes', async () => {
    const html = '<section><p data-mivo="a">a</p></section>'
    await escrever('index.html', html)
    await escrever('copia.html', '')
    await estilizar([0], { color: 'red' })
    expect(await ler('index.html')).toContain('data-mivo="a"')
    await escrever('copia.html', html)
    await estilizar([0], { color: 'blue' })
    expect(await ler('index.html')).toContain('data-mivo="s0-0"')
  })
})

// `|` is where the section goes and `LINK` is the link element. In the first case the link lands
// behind the two spaces that indent `</HEAD>`, which with its own two makes four, and the indent
// is then repeated for the end tag.
test.each([
  [
    'last in the head',
    '<HEAD><!-- </head> -->\r\n  </HEAD>|',
    '<HEAD><!-- </head> -->\r\n    LINK\r\n  </HEAD>|',
  ],
  ['where the head has no end', '<head><title>a</title><body>|', '<head><title>a</title><body>\n  LINK\n|'],
  // In front of the `<!doctype>`, the link would change how the browser lays out the page.
  [
    'where there is no head',
    '<!doctype html><title>a</title>\n|',
    '<!doctype html><title>a</title>\n  LINK\n|',
  ],
  ['where there is nothing else', '|', '  LINK\n|'],
  [
    'only once',
    '<link href="../mivo-estilos.css?2" rel="stylesheet">|',
    '<link href="../mivo-estilos.css?2" rel="stylesheet">|',
  ],
])('the sheet is linked %s', async (_, antes, depois) => {
  // The paragraph has its mark already, so only the link can differ. Its text names the sheet,
  // which must not pass for a link to it.
  const pagina = (html: string) =>
    html
      .replace('LINK', LINK.replace('mivo', '../mivo'))
      .replace('|', '<section><p data-mivo="s0-0">mivo-estilos.css')
  await escrever('blog/a.html', pagina(antes))
  await estilizar([0], { color: 'red' }, 'blog/a.html')
  expect(await ler('blog/a.html')).toBe(pagina(depois))
})

describe('neither page nor sheet changes', () => {
  const PAGINA = '<section><p>a'

  // A sheet that exists but can't be read as UTF-8 must not be taken for a missing one, or a new
  // sheet would be written over it.
  test.each([
    ['with an error', '/* */\n.a { color: red', /^há um erro na linha 2 de mivo-estilos\.css/],
    ['in an older encoding', Buffer.from('/* p\xe3o */', 'latin1'), /^não consegui ler mivo-estilos\.css/],
  ])('for a sheet %s', async (_, folha, motivo) => {
    await escrever('index.html', PAGINA)
    await writeFile(join(raiz, FOLHA), folha)
    expect(await estilizar([0], { color: 'red' })).toEqual({
      ok: false,
      motivo: expect.stringMatching(motivo),
    })
    expect(await ler('index.html')).toBe(PAGINA)
    expect(await readFile(join(raiz, FOLHA))).toEqual(Buffer.from(folha))
  })

  // The sheet is written before the page turns out to have changed, so it has to be taken back:
  // deleted if there was none, or else restored to its old text.
  test.each([undefined, regra('a', 'color: red;')])(
    'when the element has just been written anew',
    async folha => {
      await escrever('index.html', PAGINA)
      if (folha) await escrever(FOLHA, folha)
      const visto = await retrato()
      await escrever('index.html', '<section><p class="b">a')
      const feita = await estiloNoArquivo(site, visto, { secao: 0, caminho: [0] }, { color: 'red' })
      expect(feita).toEqual({ ok: false, motivo: MUDOU })
      expect(await readdir(raiz)).toEqual(folha ? ['index.html', FOLHA] : ['index.html'])
      if (folha) expect(await ler(FOLHA)).toBe(folha)
    },
  )
})
