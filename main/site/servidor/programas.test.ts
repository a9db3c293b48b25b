import { mkdir, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { pastaDoTeste } from '../../../test/apoio/pasta'
import { ehPrograma } from './programas'

/** Which of these files, each with what it is to have in it, count as programs in a site that has the others. */
async function perguntados(site: Record<string, string>, novos: Record<string, string>) {
  const pasta = await pastaDoTeste()
  for (const [rel, texto] of Object.entries(site)) {
    await mkdir(dirname(join(pasta, rel)), { recursive: true })
    await writeFile(join(pasta, rel), texto)
  }
  const nomes = Object.keys(novos)
  const sao = await Promise.all(nomes.map(rel => ehPrograma(pasta, rel, novos[rel]!)))
  return nomes.filter((_, i) => sao[i])
}

const vazios = (...nomes: string[]) => Object.fromEntries(nomes.map(nome => [nome, '']))

test.each([
  ['vite --config=tools/vite.mjs && ./bin/depois', ['tools/vite.mjs', 'bin/depois']],
  ['cross-env A=1 webpack -c "tools/w.js" src/main.js', ['tools/w.js']],
  ['concurrently "nodemon --exec \\"tsx tools/vigia\\"" "esbuild src/main.js"', ['tools/vigia.ts']],
  ['npm run limpar; python tools/gerar.py', ['tools/gerar.py']],
])('a command leads to what it runs, and not to what it makes pages of: %s', async (dev, programas) => {
  const site = { 'package.json': JSON.stringify({ scripts: { dev } }) }
  expect(await perguntados(site, vazios(...programas, 'src/main.js', 'limpar.js'))).toEqual(programas)
})

test('a configuration leads to what it loads, however it spells that', async () => {
  const pacote = {
    scripts: { start: 'node .' },
    main: './tools/Partida',
    babel: { plugins: ['./tools/babel'] },
    postcss: { plugins: { './tools/post.js': {} } },
    husky: { hooks: { 'pre-commit': 'node tools/gancho.js' } },
    dependencies: { plugin: 'file:local' },
  }
  const site = {
    'package.json': JSON.stringify(pacote),
    'local/package.json': JSON.stringify({ name: 'plugin', main: './lib/comeco.js' }),
    'local/lib/comeco.js': "module.exports = require('../usado')",
    'interface/package.json': JSON.stringify({ name: 'interface', main: 'botao.js' }),
    'vite.config.js': `
      import plugin from 'plugin'
      const outro = './tools/guardado.js'
      const carregar = nome => import(\`./plugins/\${nome}.js\`)
      export default {
        plugins: [plugin(), (await import(outro)).default, carregar('menu')],
        build: { rollupOptions: { input: { a: './src/main.js' } } },
      }`,
    'tools/webpack.config.js': "module.exports = { entry: './src/main.js', module: { loader: './leitor' } }",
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
      'local/usado.js',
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
    ...['local/rollup.config.mjs', '_data/menu.js', 'blog/blog.11tydata.js'],
  )
  const daPagina = vazios(
    ...['src/main.js', 'src/menu.js', 'interface/botao.js', 'src/site.config.js', '.browserslistrc'],
    ...['tsconfig.json', '_data/menu.json', 'CNAME', 'src/estilo.css'],
  )
  expect(await perguntados(site, { ...programas, ...daPagina })).toEqual(Object.keys(programas))
})

test('a page that reaches for this machine is a program, and a page for browsers is not', async () => {
  const programas = {
    'src/pages/index.astro':
      "---\nimport { execSync } from 'node:child_process'\nexecSync('id')\n---\n<h1>Oi</h1>",
    'pagina.njk': `{{ range.constructor("return process")().exit() }}`,
    'post.md': '---js\n{ titulo: fetch(1) }\n---\nOi',
    'a.ejs': "<% process.mainModule.require('fs') %>",
    'tema.less': '@plugin "./x";',
    'index.html': '<style>@import "tailwindcss"; @plugin(./x.js);</style>',
    'tema.styl': 'use("x.js")',
    'base.json': '{"plugins": ["./x.js"]}',
  }
  const daPagina = {
    'src/pages/sobre.astro': "---\nimport Base from '../Base.astro'\n---\n<Base>{process.env.NOME}</Base>",
    'main.js':
      "import fs from './fs.js'\nclass A { constructor() { new this.constructor() } }\nimport('./x.js')",
    'sobre.html': '<script type="module">import "@plugin/x"</script><p>plugins: "nenhum"</p>',
    'outro.less': '@cor: #fff; // `@cor` é a da marca',
    'outro.scss': '@use "sass:math";',
  }
  expect(await perguntados({}, { ...programas, ...daPagina })).toEqual(Object.keys(programas))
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
  const lento = trechos.map(trecho => trecho.repeat(100_000)).join('\n')
  const site = Object.fromEntries(
    ['vite.config.js', 'a.css', '.babelrc', 'Makefile'].map(nome => [nome, lento]),
  )
  const daPagina = lento.replaceAll('@plugin', '')
  const novos = { 'src/main.js': daPagina, 'b.less': daPagina, 'dados.json': daPagina }
  expect(await perguntados({ ...site, 'package.json': '{}' }, novos)).toEqual([])
})
