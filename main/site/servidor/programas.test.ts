/*
 * Checks which files of a site would run on this machine, as programs or as part of its pages, and
 * which are left to browsers. Each case writes a small site to a folder and then asks `comoRoda`
 * about files that are only proposed, so the answer rests on their name, their text and what the
 * site already holds. Results keep the order in which the files were asked about, which is why the
 * expected lists must have that order too.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { comoRoda } from './programas'

// The real functions go on working; the spy only records their calls, which the test of a large
// site counts.
vi.mock('node:fs/promises', { spy: true })

/** Which of these files, each with what it is to have in it, would run so in a site that has the others. */
async function perguntados(
  site: Record<string, string>,
  novos: Record<string, string>,
  como: Awaited<ReturnType<typeof comoRoda>> = 'programa',
) {
  const pasta = await pastaDoTeste()
  for (const [rel, texto] of Object.entries(site)) {
    await mkdir(dirname(join(pasta, rel)), { recursive: true })
    await writeFile(join(pasta, rel), texto)
  }
  const nomes = Object.keys(novos)
  // Each question knows its own proposed file alone: none sees the others in `novos` unless the
  // site has them.
  const sao = await Promise.all(nomes.map(rel => comoRoda(pasta, rel, novos[rel]!)))
  return nomes.filter((_, i) => sao[i] === como)
}

/**
 * An empty text loads nothing, so such a file can only be a program by its name or because the
 * site leads to it.
 */
const vazios = (...nomes: string[]) => Object.fromEntries(nomes.map(nome => [nome, '']))

// Paths may lack their ending, as "tools/vigia" does for "tools/vigia.ts", or sit in quotes within
// quotes. What a bundler takes in, "src/main.js", stays a page's, and "npm run limpar" names a
// script of the package, not "limpar.js".
test.each([
  ['vite --config=tools/vite.mjs && ./bin/depois', ['tools/vite.mjs', 'bin/depois']],
  ['cross-env A=1 rollup -c "tools/r.js" src/main.js', ['tools/r.js']],
  ['concurrently "nodemon --exec \\"tsx tools/vigia\\"" "esbuild src/main.js"', ['tools/vigia.ts']],
  ['npm run limpar; python tools/gerar.py', ['tools/gerar.py']],
])('a command leads to what it runs, and not to what it makes pages of: %s', async (dev, programas) => {
  const site = { 'package.json': JSON.stringify({ scripts: { dev } }) }
  expect(await perguntados(site, vazios(...programas, 'src/main.js', 'limpar.js'))).toEqual(programas)
})

test('a configuration leads to what it loads, however it spells that', async () => {
  // `node .` leads to `main`, and "./tools/Partida" has to find "tools/partida/index.js": letter
  // case is folded, and a folder stands for its index.
  const pacote = {
    scripts: { start: 'node .' },
    main: './tools/Partida',
    babel: { plugins: ['./tools/babel'] },
    postcss: { plugins: { './tools/post.js': {} } },
    husky: { hooks: { 'pre-commit': 'node tools/gancho.js' } },
    dependencies: { plugin: 'file:local' },
  }
  // The import of `plugin` leads by the package's name to the folder "local", whose
  // "lib/comeco.js" in turn leads to "usado.js". Nothing names the package "interface", so its
  // script remains a page's. The import with a variable in its path reaches whatever script begins
  // with "plugins/", but not "src/menu.js".
  const site = {
    'package.json': JSON.stringify(pacote),
    'local/package.json': JSON.stringify({ name: 'plugin', main: './lib/comeco.js' }),
    'local/lib/comeco.js': "module.exports = require(join(__dirname, '../../usado'))",
    'interface/package.json': JSON.stringify({ name: 'interface', main: 'botao.js' }),
    'vite.config.js': `
      import plugin from 'plugin'
      const outro = './tools/guardado.js'
      const carregar = nome => import(\`./plugins/\${nome}.js\`)
      export default {
        plugins: [plugin(), (await import(outro)).default, carregar('menu')],
        build: { rollupOptions: { input: { a: './src/main.js' } } },
      }`,
    'tools/webpack.config.js':
      "module.exports = { entry: resolve(__dirname, './src/main.js'), module: { loader: './leitor' } }",
    '.parcelrc': '{"transformers": {"*.svg": ["./tools/svg.mjs"]}}',
    'src/estilo.css': '@import "tailwindcss"; @plugin "../tools/tema"; @config(../tools/cores.js);',
  }
  const programas = vazios(
    ...[
      'tools/partida/index.js',
      'tools/babel/index.js',
      'tools/post.js',
      'tools/gancho.js',
      'local/lib/comeco.js',
      'usado.js',
    ],
    ...[
      'tools/guardado.js',
      'plugins/menu.js',
      'tools/leitor.js',
      'tools/svg.mjs',
      'tools/tema.js',
      'tools/cores.js',
    ],
    ...['.babelrc', 'src/.postcssrc.yml', 'Makefile', '.vscode/tasks.json', '.husky/pre-commit'],
    'local/rollup.config.mjs',
  )
  // "src/site.config.js" has the name of a configuration, but "src" has no "package.json", where
  // tools would look for it; "local" has one, so "local/rollup.config.mjs" counts.
  const daPagina = vazios(
    ...['src/main.js', 'src/menu.js', 'interface/botao.js', 'src/site.config.js', '.browserslistrc'],
    ...['tsconfig.json', 'CNAME', 'src/estilo.css'],
  )
  expect(await perguntados(site, { ...programas, ...daPagina })).toEqual(Object.keys(programas))
})

test.each<[string, object, string[], string[]]>([
  ['Astro', { dependencies: { astro: '5' } }, ['index.astro', 'menu.ts', 'post.md'], ['a.css', '_headers']],
  ['Eleventy', { scripts: { a: 'npx @11ty/eleventy' } }, ['i.njk', '_data/a.js', 'a.json'], ['robots.txt']],
  ['a server of its own', { scripts: { a: 'vite build --ssr s.js' } }, ['src/App.vue'], ['src/a.css']],
  ['Pug', { devDependencies: { 'gulp-pug': '5' } }, ['index.pug'], ['main.js']],
  ['webpack', { devDependencies: { webpack: '5' } }, ['src/a.js', 'index.html'], ['a.css']],
  ['Vite', { devDependencies: { vite: '7', 'next-themes': '1' } }, [], ['index.html', 'App.jsx', 'App.vue']],
])(
  'whatever holds code in a site made with %s runs here, or nothing does',
  async (_, pacote, rodam, outros) => {
    const site = { 'package.json': JSON.stringify(pacote) }
    // The two questions together show that the files in `rodam` are parts of pages and not
    // programs, and that those in `outros` are neither. For Vite alone the first list is empty:
    // even "App.vue" is left to browsers, though it runs here once a script builds for a server.
    expect(await perguntados(site, vazios(...rodam, ...outros), 'pagina')).toEqual(rodam)
    expect(await perguntados(site, vazios(...rodam, ...outros))).toEqual([])
  },
)

test('a page for browsers is asked about once it has a part that a tool would run', async () => {
  // A lone percent sign is no template, and neither is a template's text within a script's string.
  const novos = { 'a.html': '<%= require("fs") %>', 'b.html': '<p>100%</p>', 'c.js': 'modelo("<%= nome %>")' }
  expect(await perguntados({ 'package.json': '{}' }, novos, 'pagina')).toEqual(['a.html'])
  // Without a "package.json" no tool would run the template, so the text isn't even looked at.
  expect(await perguntados({}, novos, 'pagina')).toEqual([])
})

test('what newly loads a program is one, in a style sheet of any page and in settings', async () => {
  const site = { 'package.json': '{}', 'antes.css': '@plugin "daisyui"; a { color: red }' }
  const programas = {
    'tema.less': '@plugin "./x";',
    'index.html': '<style>@import "tailwindcss"; @plugin(./x.js);</style>',
    'tema.styl': 'use("x.js")',
    'base.json': '{"plugins": ["./x.js"]}',
  }
  // "antes.css" already loads the same plugin and changes only a colour, so nothing in it is new.
  // Imports in a page's script, and "plugins:" in its prose, load nothing on this machine.
  const daPagina = {
    'antes.css': '@plugin "daisyui"; a { color: blue }',
    'main.js': "import fs from './fs.js'\napp.use('x')\nimport('./x.js')",
    'sobre.html': '<script type="module">import "@plugin/x"</script><p>plugins: "nenhum"</p>',
    'outro.scss': '@use "sass:math";',
  }
  expect(await perguntados(site, { ...programas, ...daPagina })).toEqual(Object.keys(programas))
  expect(await perguntados({}, programas)).toEqual([])
})

test('of a large site few files are read', async () => {
  const paginas = Array.from({ length: 1_000 }, (_, i) => `src/${i}.${i % 2 ? 'js' : 'html'}`)
  const site = { ...vazios(...paginas), 'package.json': '{}', 'vite.config.js': 'import "./a"', 'a.js': '' }
  // Calls from the tests before this one would count as well.
  vi.mocked(readFile).mockClear()
  expect(await perguntados(site, vazios('src/1.js', 'a.js'))).toEqual(['a.js'])
  // "src/1.js" takes five reads and "a.js" four, with "package.json" read twice for each: nine in
  // all, where reading the pages would take over a thousand.
  expect(vi.mocked(readFile).mock.calls.length).toBeLessThan(12)
})

test('a text that is made to be slow to read holds nobody up', async () => {
  const trechos = [
    'to:[',
    'src(',
    '@plugin (',
    '"',
    "'",
    'import("',
    'from ',
    'a:',
    '\n',
    ' ',
    '{',
    'node ',
    '`${',
  ]
  // Each piece, 100,000 times over, invites a pattern to start again at every repetition. Together
  // they make about 4.5 million characters, enough for a search whose time grows with the square
  // of the length to hang.
  const lento = trechos.map(trecho => trecho.repeat(100_000)).join('\n')
  // Tools begin with these four names, so the question about "src/main.js" has to search all of
  // them to the end before the answer can be no.
  const site = Object.fromEntries(
    ['vite.config.js', 'a.css', '.babelrc', 'Makefile'].map(nome => [nome, lento]),
  )
  const daPagina = lento.replaceAll('@plugin', '')
  const novos = { 'src/main.js': daPagina, 'b.less': daPagina, 'dados.json': daPagina }
  expect(await perguntados({ ...site, 'package.json': '{}' }, novos)).toEqual([])
})
