import { mkdir, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { pastaDoTeste } from '../../test/pasta'
import { examinar } from './exame'

const pacote = (scripts: object, devDependencies = {}) => JSON.stringify({ scripts, devDependencies })
const COM_BUILD = pacote({ start: 'gulp watch', build: 'gulp build' })
const COM_VITE = pacote({ dev: 'vite', build: 'vite build' }, { vite: '7' })
const pagina = (...pecas: string[]) => `<!doctype html>${pecas.join('')}<h1>Padaria</h1>`
const folha = (href: string) => `<link rel="stylesheet" href="${href}">`
const PRONTA = pagina(folha('css/a.css'), folha('https://fonts.example/b.css'), '<script src=a.js></script>')

test.each<[string, Record<string, string>, object]>([
  ['pages alone', { 'index.html': pagina() }, { motor: 'estatico', entrada: 'index.html' }],
  ['pages in a folder', { 'html/home.html': pagina() }, { motor: 'estatico', entrada: 'html/home.html' }],
  [
    "pages beside their author's tools",
    { 'package.json': COM_BUILD, 'index.html': PRONTA, 'css/a.css': '', 'a.js': '' },
    { motor: 'estatico', entrada: 'index.html' },
  ],
  [
    'pages that a build has left, and their sources',
    {
      'package.json': COM_BUILD,
      'src/a.pug': '',
      'dist/index.html': PRONTA,
      'dist/css/a.css': '',
      'dist/a.js': '',
    },
    { motor: 'estatico', raiz: 'dist', entrada: 'index.html' },
  ],
  [
    'pages whose style sheet has yet to be made',
    { 'package.json': COM_BUILD, 'index.html': PRONTA, 'scss/a.scss': '', 'a.js': '' },
    { motor: 'node' },
  ],
  [
    'an application, also when its build is there',
    {
      'package.json': COM_BUILD,
      'build/index.html': `${folha('/a.css')}<div id="root"></div>`,
      'build/a.css': '',
    },
    { motor: 'node' },
  ],
  [
    "a bundler's page",
    {
      'package.json': COM_VITE,
      'index.html': pagina('<script type="module" src="/src/a.js"></script>'),
      'src/a.js': '',
    },
    { motor: 'node' },
  ],
  [
    'something to build, with documentation',
    {
      'package.json': COM_BUILD,
      'src/index.njk': '',
      'docs/index.html': PRONTA,
      'docs/css/a.css': '',
      'docs/a.js': '',
    },
    { motor: 'node' },
  ],
  ['Jekyll', { 'index.html': '---\nlayout: default\n---\n<h1>Padaria</h1>' }, { motor: 'outro' }],
  ['Hugo', { 'layouts/index.html': '{{ define "main" }}<h1>{{ .Title }}</h1>{{ end }}' }, { motor: 'outro' }],
  ['nothing to show', { 'README.md': '' }, { motor: 'outro' }],
])('%s', async (_, arquivos, exame) => {
  const pasta = await pastaDoTeste()
  for (const [rel, conteudo] of Object.entries(arquivos)) {
    await mkdir(dirname(join(pasta, rel)), { recursive: true })
    await writeFile(join(pasta, rel), conteudo)
  }
  const { raiz = '', ...resto } = exame as { raiz?: string }
  expect(await examinar(pasta)).toEqual({ raiz: join(pasta, raiz), ...resto })
})
